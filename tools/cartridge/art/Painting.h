// What the pictures of both generations' maps are painted with.
#pragma once
#include "Tileset.h"
#include "host/graphics/PixelData.h"

namespace kirvane::cartridge {

using Shades = std::array<Pixel, 4>;

inline constexpr Pixel WARP_FRAME{255, 0, 0}, SIGN_FRAME{0, 60, 255}, HIDDEN_FRAME{255, 220, 0};

Pixel pixelOf(const Line& row, size_t word);
Shades shadesOf(const Line& row);  // the four colours behind its name

void frameCell(PixelData& canvas, int x, int y, Pixel color);
void paint(PixelData& canvas, const Picture& picture, int left, int top, const Shades& shades);
// Fills the canvas, row by row. The shades are by tile.
void paintBlocks(PixelData& canvas, const Tileset& tileset, const std::vector<uint8_t>& blocks,
                 const std::vector<Shades>& shades);
// On a cell, looking "UP", "LEFT" or "RIGHT", and down for any other word.
void paintPerson(PixelData& canvas, const Picture& sheet, int x, int y, std::string_view facing, const Shades& shades,
                 bool pale);

}  // namespace kirvane::cartridge
