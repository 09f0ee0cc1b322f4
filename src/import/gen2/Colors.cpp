/*
 * Turns the cartridge's colour words into lists of channels, and builds palettes and palette sets
 * from them. The functions stack up: a set is made of palettes, a palette of colours, a colour of
 * one word.
 */
#include "import/gen2/Colors.h"

namespace kirvane::gen2::stages {

Pixel color(const RomExtractorGen2& in, RomPlace at) {
  // Red is in the lowest five bits, then green, then blue: 0x03E0 is pure green, {0, 255, 0}.
  const int stored = in.rom().word(at);
  return {scale5(stored & 31), scale5(stored >> 5 & 31), scale5(stored >> 10 & 31)};
}

Table colors(const RomExtractorGen2& in, RomPlace at, int count) {
  Table list = Table::make();
  for (int i = 0; i < count; i++) {
    const Pixel one = color(in, at + 2 * i);
    list.append(Table::list({one.red, one.green, one.blue}));
  }
  return list;
}

Table palette(const RomExtractorGen2& in, const std::string& label) {
  return colors(in, in.symbol(label), PALETTE_COLORS);
}

Table palettes(const RomExtractorGen2& in, RomPlace at, int count) {
  Table list = Table::make();
  for (int i = 0; i < count; i++) list.append(colors(in, at + i * PALETTE_BYTES, PALETTE_COLORS));
  return list;
}

// Sixteen palettes lie in a row, so the objects' begin 64 bytes after the background's.
Table paletteSet(const RomExtractorGen2& in, const std::string& label) {
  const RomPlace at = in.symbol(label);
  return Table::make({{"bg"_n, palettes(in, at, 8)}, {"obj"_n, palettes(in, at + 8 * PALETTE_BYTES, 8)}});
}

Table predefPal(const RomExtractorGen2& in, int number) {
  return colors(in, in.symbol("PredefPals") + number * PALETTE_BYTES, PALETTE_COLORS);
}

Table readPalMap(ByteView stored) {
  Table slots = Table::make();
  // The fourth bit of each half tells a bank of tiles, not a colour.
  for (const uint8_t pair : stored)
    for (const int shift : {0, 4}) slots.append((pair >> shift & 7) + 1);
  return slots;
}

}  // namespace kirvane::gen2::stages
