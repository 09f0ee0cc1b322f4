// A picture in four shades, as the sources in pictures/ and tilesets/ draw it.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "Source.h"

namespace kirvane::cartridge {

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

// The pixel rows of a section, in the shades ". : + #". Frames that stand side by side end up below one another, and
// each line "frames", which names those under it, begins a further band of them. Other lines must begin with one of the
// keys.
Picture readPicture(const Section& section, std::vector<std::string> otherKeys = {});

// By the name of the file that an import makes of each, without its ending: "battle/front/kindlet", "sprites/oxa".
using Pictures = std::map<std::string, Picture>;

}  // namespace kirvane::cartridge
