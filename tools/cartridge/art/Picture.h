// A picture in four shades, as the sources in pictures/ and tilesets/ draw it.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace cartridge {

constexpr int TILE_PIXELS = 8;
constexpr int CELL_PIXELS = 16;

struct Picture {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> shades;  // row by row, from 0 (white) to 3 (black)

  uint8_t at(int x, int y) const { return shades[y * width + x]; }
  Picture part(int x, int y, int partWidth, int partHeight) const;
  bool operator==(const Picture&) const = default;
};

// By the name of the file that an import makes of each, without its ending: "battle/front/kindlet", "sprites/oxa".
using Pictures = std::map<std::string, Picture>;

}  // namespace cartridge
