/*
 * Paints tiles, people and frames onto a canvas, turning shades into colours through tables of
 * four. paintBlocks cuts each tile from the tileset's sheet and hands it to paint, which covers
 * every pixel, while paintPerson leaves gaps for the ground. People and frames therefore have to
 * be painted after the blocks.
 */
#include "Painting.h"

namespace kirvane::cartridge {

// Six hexadecimal digits, red first: FF8000 gives 255, 128, 0.
Pixel pixelOf(const Line& row, size_t word) {
  const int value = row.numberIn("$" + row.word(word), 0, 0xFFFFFF);
  return {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

Shades shadesOf(const Line& row) {
  return {pixelOf(row, 1), pixelOf(row, 2), pixelOf(row, 3), pixelOf(row, 4)};
}

void frameCell(PixelData& canvas, int x, int y, Pixel color) {
  for (int along = 0; along < CELL_PIXELS; along++) {
    for (int side : {0, CELL_PIXELS - 1}) {
      canvas.set(x * CELL_PIXELS + along, y * CELL_PIXELS + side, color);
      canvas.set(x * CELL_PIXELS + side, y * CELL_PIXELS + along, color);
    }
  }
}

void paint(PixelData& canvas, const Picture& picture, int left, int top, const Shades& shades) {
  for (int y = 0; y < picture.height; y++) {
    for (int x = 0; x < picture.width; x++) canvas.set(left + x, top + y, shades[picture.at(x, y)]);
  }
}

void paintBlocks(PixelData& canvas, const Tileset& tileset, const std::vector<uint8_t>& blocks,
                 const std::vector<Shades>& shades) {
  const int columns = tileset.sheet.width / TILE_PIXELS, across = canvas.width() / TILE_PIXELS;
  for (int y = 0; y < canvas.height() / TILE_PIXELS; y++) {
    for (int x = 0; x < across; x++) {
      // On a canvas 8 tiles across, tile x = 5, y = 6 lies in block 1 * 2 + 1 = 3, and there at 2
      // * 4 + 1 = 9.
      const int tile = tileset.blocks[blocks[y / 4 * (across / 4) + x / 4]][y % 4 * 4 + x % 4];
      paint(canvas,
            tileset.sheet.part(tile % columns * TILE_PIXELS, tile / columns * TILE_PIXELS, TILE_PIXELS, TILE_PIXELS),
            x * TILE_PIXELS, y * TILE_PIXELS, shades[tile]);
    }
  }
}

// A sheet's frames look down, up and left; the last is mirrored for the right.
void paintPerson(PixelData& canvas, const Picture& sheet, int x, int y, std::string_view facing, const Shades& shades,
                 bool pale) {
  const bool right = facing == "RIGHT";
  const int frame = facing == "UP" ? 1 : right || facing == "LEFT" ? 2 : 0;
  // A sheet too short for the wanted frame shows its first one.
  const int top = frame * CELL_PIXELS < sheet.height ? frame * CELL_PIXELS : 0;
  for (int row = 0; row < CELL_PIXELS; row++) {
    for (int column = 0; column < CELL_PIXELS; column++) {
      const int shade = sheet.at(right ? CELL_PIXELS - 1 - column : column, top + row);
      // Shade 0 lets the ground show through. A pale person also loses every second pixel, like
      // the squares of a chessboard.
      if (shade > 0 && !(pale && (column + row) % 2))
        canvas.set(x * CELL_PIXELS + column, y * CELL_PIXELS + row, shades[shade]);
    }
  }
}

}  // namespace kirvane::cartridge
