/*
 * Draws a picture whole, by single cells, or as the frame of a box. The frame is built from single
 * cells, so a cell number that the picture lacks leaves just its own place empty.
 */
#include "ui/widgets/Sheet.h"

#include "host/graphics/Graphics.h"
#include "render/PictureCache.h"

namespace kirvane {

Sheet::Sheet(const std::string& path, Size cell) : cell_(cell) {
  static PictureCache sheets;
  if (!path.empty()) image_ = sheets.optionalFile(path);
}

void Sheet::draw(Point at) const {
  Graphics::setColor(WHITE);
  if (image_) Graphics::draw(image_, {at.x, at.y});
}

void Sheet::drawCell(int number, Point at) const {
  Graphics::setColor(WHITE);
  const int columns = image_ ? image_.width() / cell_.width : 0;
  // Cells that fit only in part don't count: 20 by 16 pixels in cells of 8 give 2 columns and 2
  // rows, so 0 to 3 are valid.
  if (columns < 1 || number < 0 || number >= columns * (image_.height() / cell_.height)) return;
  Rect part = Rect::of(cell_);
  part.x = number % columns * cell_.width;
  part.y = number / columns * cell_.height;
  Graphics::draw(image_, part, {at.x, at.y});
}

void Sheet::drawFrame(const Frame& frame, const Rect& around) const {
  const double left = around.x, top = around.y;
  const double right = around.right() - cell_.width, bottom = around.bottom() - cell_.height;
  for (double x = left + cell_.width; x < right; x += cell_.width) {
    drawCell(frame.top, {x, top});
    drawCell(frame.bottom, {x, bottom});
  }
  for (double y = top + cell_.height; y < bottom; y += cell_.height) {
    drawCell(frame.left, {left, y});
    drawCell(frame.right, {right, y});
  }
  // Corners come last, to cover a side's overlap: in a box 20 wide, the top cell at 8 runs under
  // the corner at 12.
  drawCell(frame.topLeft, {left, top});
  drawCell(frame.topRight, {right, top});
  drawCell(frame.bottomLeft, {left, bottom});
  drawCell(frame.bottomRight, {right, bottom});
}

}  // namespace kirvane
