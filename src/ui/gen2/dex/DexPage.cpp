/*
 * Supplies the catalogue's pages with their colors, tiles and common parts. The constructor reads
 * both palettes and the tile sheet from the art once, and the drawing helpers work from those. A
 * page draws its case first, since that covers the whole screen, then the windows, and the words
 * last.
 */
#include "ui/gen2/dex/DexPage.h"

#include "kirvane/gen2/Glyphid.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

DexPage::DexPage(Game& game, const Table& options)
    : Page(game, options),
      colors_(Chrome::palette(art().get("palette"_n))),
      barColors_(Chrome::palette(art().get("cursorPalette"_n))),
      tiles_(art().get("tiles"_n)) {}

MonPicture DexPage::pictureOf(const std::string& species) const {
  // Only the letter species asks the save for a letter; with any other the picture gets none.
  const auto letter = species == Glyphid::SPECIES ? Glyphid::index(Glyphid::dex(save()).get(1)) : std::nullopt;
  return MonPicture::ofSpecies(game().data(), species, "dex", {.letter = letter});
}

// True means that `onClose` has been told, so the caller should return at once.
bool DexPage::closes() {
  if (!pressed(Button::b)) return false;
  beep();
  tell("onClose"_n);
  return true;
}

void DexPage::drawSurround(double width, double height, const Fit&) {
  fillSurround(width, height, drawColor(GbcPalette::color(colors_, 2)));
}

void DexPage::drawCase() const {
  Chrome::fill(Chrome::SCREEN.pixels(), colors_, 1);
  drawTiles(CASE, Chrome::SCREEN);
}

void DexPage::drawTile(int tile, double tx, double ty) const {
  const Chrome::Colors bound(colors_);
  tiles_.draw(tile, tx, ty);
}

void DexPage::drawTiles(int tile, const TileBox& area) const {
  const Chrome::Colors bound(colors_);
  tiles_.fill(tile, area);
}

// Its eight tiles go row by row, around the middle.
void DexPage::drawWindow(const TileBox& inside) const {
  // Three columns by three rows give nine parts, with the edges one tile outside `inside`. The
  // middle is skipped without using up a tile, so the frame takes tiles 1 to 8 and CAUGHT follows
  // at 9.
  const std::pair<int, int> across[] = {{inside.tx - 1, 1}, {inside.tx, inside.tw}, {inside.tx + inside.tw, 1}};
  const std::pair<int, int> down[] = {{inside.ty - 1, 1}, {inside.ty, inside.th}, {inside.ty + inside.th, 1}};
  int tile = FRAME;
  for (const auto& [ty, th] : down)
    for (const auto& [tx, tw] : across)
      if (const TileBox part{tx, ty, tw, th}; part != inside) drawTiles(tile++, part);
  Chrome::fill(inside.pixels(), colors_);
}

void DexPage::drawChoice(const std::string& label, double tx, double ty, int tw, bool chosen) const {
  if (chosen) {
    const Rect bar{tx * TileBox::SIDE - 1, ty * TileBox::SIDE - 2, tw * TileBox::SIDE + 1., 11};
    // The outline is a larger bar drawn first, of which one pixel stays visible on each side.
    Chrome::fill({bar.x - 1, bar.y - 1, bar.width + 2, bar.height + 2}, barColors_, 3);
    Chrome::fill(bar, barColors_);
  }
  // The label is cut to the bar's width in columns, so a long one cannot run past it.
  Chrome::print(cutToColumns(label, tw), tx, ty, colors_);
}

void DexPage::drawFooter(const std::string& words) const {
  Chrome::fill({0, 134, Fit::WIDTH, 10}, colors_, 1);
  Chrome::printCentered(words, 10, 16.875, colors_);
}

}  // namespace kirvane::gen2
