/*
 * Turns tile numbers into cells of a sheet and draws them, singly or over an area. The area
 * methods differ only in how they number a place, and all end in draw, which passes over numbers
 * outside the sheet.
 */
#include "ui/gen2/TileSheet.h"

#include "host/graphics/Graphics.h"
#include "ui/widgets/Sheet.h"

namespace kirvane::gen2 {

namespace {

template <class TileAt>
void layTiles(const TileSheet& sheet, const TileBox& area, TileAt tileAt) {
  // An area with no width or height has no places, so the division by its width is never reached.
  for (int place = 0; place < area.tw * area.th; place++)
    sheet.draw(tileAt(place), area.tx + place % area.tw, area.ty + place / area.tw);
}

}  // namespace

TileSheet::TileSheet(const Value& path, int firstTile) : image_(Sheet(path.text()).image()), firstTile_(firstTile) {}

void TileSheet::draw(int tile, double tx, double ty, Flip flip) const {
  constexpr double SIDE = TileBox::SIDE;
  const int columns = image_ ? image_.width() / TileBox::SIDE : 0;
  // With a first tile of 96 and 16 columns, tile 113 is cell 17: column 1, row 1. The wider type
  // keeps the subtraction from overflowing.
  const int64_t cell = int64_t{tile} - firstTile_;
  if (columns < 1 || cell < 0 || cell >= columns * (image_.height() / TileBox::SIDE)) return;
  // A flipped tile is drawn backwards from its far edge, so its origin moves on by one tile.
  const bool across = flip & mirrored, down = flip & upsideDown;
  Graphics::draw(image_, {SIDE * (cell % columns), SIDE * (cell / columns), SIDE, SIDE},
                 {(tx + across) * SIDE, (ty + down) * SIDE, across ? -1. : 1., down ? -1. : 1.});
}

void TileSheet::drawWhole(double tx, double ty) const {
  if (image_) Graphics::draw(image_, {tx * TileBox::SIDE, ty * TileBox::SIDE});
}

void TileSheet::fill(int tile, const TileBox& area) const {
  layTiles(*this, area, [tile](int) { return tile; });
}

void TileSheet::drawRun(int firstTile, const TileBox& area) const {
  layTiles(*this, area, [firstTile](int place) { return firstTile + place; });
}

void TileSheet::drawMap(const Table& tiles, const TileBox& area) const {
  // Lists count from 1. A missing entry becomes -1, which draw skips as long as the first tile is
  // not negative.
  layTiles(*this, area, [&](int place) { return tiles.get(place + 1).integer(-1); });
}

}  // namespace kirvane::gen2
