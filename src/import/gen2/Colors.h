#pragma once
#include "import/gen2/Stages.h"

// The cartridge's colours are words of five bits a channel. Records have them as {red, green, blue}, each up to 255.
namespace kirvane::gen2::stages {

inline constexpr int PALETTE_COLORS = 4, PALETTE_BYTES = 8;

constexpr uint8_t scale5(int channel) {
  return static_cast<uint8_t>((2 * channel * 255 + 31) / 62);
}
Pixel color(const RomExtractorGen2& in, RomPlace at);
Table colors(const RomExtractorGen2& in, RomPlace at, int count);
Table palette(const RomExtractorGen2& in, const std::string& label);
Table palettes(const RomExtractorGen2& in, RomPlace at, int count);
// Eight for the background, `bg`, and eight for objects, `obj`.
Table paletteSet(const RomExtractorGen2& in, const std::string& label);
Table predefPal(const RomExtractorGen2& in, int number);  // of the pool that all screens share
// Which palette each tile takes, counted from 1. A byte tells it for two.
Table readPalMap(ByteView stored);

}  // namespace kirvane::gen2::stages
