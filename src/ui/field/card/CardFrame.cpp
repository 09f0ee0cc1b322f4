/*
 * Draws the frame and the headings of the card from tile sheets, with a plain box where the
 * frame's sheet is missing.
 */
#include "ui/field/card/CardFrame.h"

#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/Sheet.h"

namespace kirvane {

void drawCardFrame(const TileBox& box) {
  constexpr Sheet::Frame FRAME{
      .topLeft = 2, .top = 3, .topRight = 4, .left = 5, .right = 1, .bottomLeft = 6, .bottom = 0, .bottomRight = 7};
  const Sheet tiles("assets/generated/trainer_card/trainer_info.png");
  if (!tiles) return box.draw();
  Graphics::fill(box.pixels(), WHITE);
  tiles.drawFrame(FRAME, box.pixels());
  Graphics::setColor(BLACK);
}

void drawCardHeading(const std::string& text, Point at) {
  const Sheet rosette("assets/generated/trainer_card/circle_tile.png");
  // `at` is where the text begins; the rosettes stand outside it, the left one a tile's side
  // before.
  rosette.draw({at.x - TileBox::SIDE, at.y});
  rosette.draw({at.x + Font::width(text), at.y});
  Graphics::setColor(BLACK);
  Font::draw(text, at.x, at.y);
}

}  // namespace kirvane
