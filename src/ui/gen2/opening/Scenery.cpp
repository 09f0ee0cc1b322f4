/*
 * Builds a map of cells from an act's tables and draws the part of it under the screen. Both
 * builders fill the same row-by-row list, 32 cells to a row, which drawCells reads with wrapping.
 * A caller draws the scenery, then its objects, then drawFront, which lays the covering cells over
 * them again.
 */
#include "ui/gen2/opening/Scenery.h"

#include <algorithm>

#include "base/Numbers.h"

namespace kirvane::gen2 {

namespace {

constexpr int SCENERY_ACROSS = 32, MOST_BLOCK_ROWS = 32;
// Bits 0 to 2 of an attribute choose the palette and bit 7 puts the cell in front: 0x85 is palette
// 5, in front.
constexpr uint8_t PALETTE_BITS = 0x07, IN_FRONT = 0x80;
constexpr int FLIP_SHIFT = 5;

}  // namespace

Scenery Scenery::ofBlocks(const Table& act) {
  Scenery scenery(act);
  const Table grid = act.table("tilemap"_n), blocks = act.table("meta"_n);
  const int rows = 2 * std::clamp(act.get("tilemapRows"_n).integer(), 0, MOST_BLOCK_ROWS);
  for (int y = 0; y < rows; y++) {
    for (int x = 0; x < SCENERY_ACROSS; x++) {
      // A row has 16 blocks of four tiles. Cell x 5, y 3 lies in grid entry 16 + 2 + 1 = 19, and
      // takes tile entry 4 * block + 4, its lower right.
      const uint8_t block = grid.get(y / 2 * SCENERY_ACROSS / 2 + x / 2 + 1).integer();
      scenery.cells_.push_back({static_cast<uint8_t>(blocks.get(4 * block + y % 2 * 2 + x % 2 + 1).integer())});
    }
  }
  return scenery;
}

Scenery Scenery::ofLayers(const Table& act) {
  Scenery scenery(act);
  const Table tiles = act.table("tilemap"_n), attributes = act.table("attrmap"_n);
  for (int at = 1; at <= SCENERY_ACROSS * SCENERY_ACROSS; at++)
    scenery.cells_.push_back(
        {static_cast<uint8_t>(tiles.get(at).integer()), static_cast<uint8_t>(attributes.get(at).integer())});
  return scenery;
}

void Scenery::draw(const std::vector<ShadePalette>& palettes, const View& view) const {
  Chrome::fill(Chrome::SCREEN.pixels(), paletteAt(palettes, 0), view.skyShade);
  drawCells(palettes, view, false);
}

void Scenery::drawFront(const std::vector<ShadePalette>& palettes, const View& view) const {
  drawCells(palettes, view, true);
}

// A sheet's lightest shade is see-through, so each cell is laid on the first colour of its palette.
void Scenery::drawCells(const std::vector<ShadePalette>& palettes, const View& view, bool front) const {
  struct Laid {
    Cell cell;
    double tx, ty;
  };
  constexpr int SIDE = TileBox::SIDE;
  const int rows = cells_.size() / SCENERY_ACROSS, top = std::floor(view.corner.y);
  // Without rows there is nothing to wrap around, and the remainder below would divide by zero.
  if (rows == 0) return;
  std::array<std::vector<Laid>, PALETTE_BITS + 1> byPalette;
  // Starts at or just above the screen's edge, so that top + y is a multiple of 8. With top 13, y
  // begins at -5, which is row 1.
  for (int y = -flooredMod(top, SIDE); y < Chrome::SCREEN.th * SIDE; y += SIDE) {
    const int row = flooredMod((top + y) / SIDE, rows);
    const int left = std::floor(view.corner.x) + (view.shift ? view.shift(row) : 0);
    for (int x = -flooredMod(left, SIDE); x < Chrome::SCREEN.tw * SIDE; x += SIDE) {
      const Cell cell = cells_[row * SCENERY_ACROSS + flooredMod((left + x) / SIDE, SCENERY_ACROSS)];
      if (!front || cell.attributes & IN_FRONT)
        byPalette[cell.attributes & PALETTE_BITS].push_back({cell, 1. * x / SIDE, 1. * y / SIDE});
    }
  }
  for (int number = 0; number < std::min<int>(view.palettesShown, byPalette.size()); number++) {
    const ShadePalette& colors = paletteAt(palettes, number);
    const Color ground = drawColor(GbcPalette::color(colors, 0));
    // The front pass lays no ground, so objects still show through the lightest shade.
    for (const Laid& laid : byPalette[number])
      if (!front) Graphics::fill({laid.tx * SIDE, laid.ty * SIDE, SIDE, SIDE}, ground);
    const Chrome::Colors bound(colors);
    for (const auto& [cell, tx, ty] : byPalette[number])
      sheet_.draw(cell.tile, tx, ty, TileSheet::Flip(cell.attributes >> FLIP_SHIFT & TileSheet::turnedRound));
  }
}

}  // namespace kirvane::gen2
