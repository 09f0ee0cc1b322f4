/*
 * Decides once, when built, between plain boxes and boxes drawn through a palette; palette_
 * records the choice, and box and blank follow it. The destructor sets the colour to white,
 * whatever it was before.
 */
#include "ui/widgets/BoxPen.h"

#include "core/Game.h"
#include "render/color/Shades.h"

namespace kirvane {

using gen2::Chrome;

BoxPen::BoxPen(const Game& game) : BoxPen(game.save(), readRgb(game.face().call("textboxPaper"_n, {})[0])) {}

BoxPen::BoxPen(const Table& save, const std::optional<Rgb>& paper) {
  if (save.get("generation"_n).integer() == 2 || save.get("version"_n).is("orvo")) {
    palette_ = paper ? Chrome::onPaper(*paper) : Chrome::DEFAULT_BOX_PALETTE;
    ink_.emplace(*palette_);
  } else {
    Graphics::setColor(BLACK);
  }
}

BoxPen::~BoxPen() {
  Graphics::setColor(WHITE);
}

void BoxPen::box(const TileBox& box) const {
  if (!palette_) return box.draw();
  // The colour is put back after Chrome has drawn, so that later drawing keeps its own.
  const Color ink = Graphics::color();
  Chrome::box(box, *palette_);
  Graphics::setColor(ink);
}

void BoxPen::blank(const TileBox& area) const {
  if (!palette_) return Graphics::fill(area.pixels(), WHITE);
  const Color ink = Graphics::color();
  Chrome::fill(area.pixels(), *palette_);
  Graphics::setColor(ink);
}

}  // namespace kirvane
