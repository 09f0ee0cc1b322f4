#pragma once
#include "Cartridge.h"
#include "art/Picture.h"

// The three ways in which a cartridge stores pixels.
namespace kirvane::cartridge {

constexpr size_t TILE_BYTES = 16;  // with two bits a pixel

enum class TileOrder { rows, columns };

Bytes twoBitTiles(const Picture& picture, TileOrder order = TileOrder::rows);
Bytes oneBitTiles(const Picture& picture);  // the two darker shades are ink

// RRGGBB, brought down to 5 bits a channel with red lowest.
int colorWord(const Line& row, size_t at);

// One of the six ways to compress the same picture.
struct PictureCoding {
  bool highPlaneFirst = false;
  int mode = 0;  // 0: each plane by itself; 1: the second as its difference from the first; 2: that, filtered as well
};

// For squares of 1 to 15 tiles. Without a coding, the one that gives the fewest bytes.
Bytes compressPicture(const Picture& picture, PictureCoding coding);
Bytes compressPicture(const Picture& picture);

}  // namespace kirvane::cartridge
