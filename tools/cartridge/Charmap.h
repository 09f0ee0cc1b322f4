#pragma once
#include "Cartridge.h"
#include "Source.h"

namespace kirvane::cartridge {

// The cartridge's character set, from charmap.txt: which byte stands for which glyph.
class Charmap {
 public:
  static constexpr uint8_t END = 0x50;
  static constexpr uint8_t NEXT_LINE = 0x4F, SCROLL = 0x55, NEW_PAGE = 0x51;
  static constexpr uint8_t PLAYER = 0x52, RIVAL = 0x53, TARGET = 0x59, USER = 0x5A;
  static constexpr uint8_t SPACE = 0x7F;

  explicit Charmap(const std::vector<Section>& source);

  // One byte for each column of the screen. A character without a glyph is blamed on the line.
  Bytes encode(std::string_view text, const Line& user) const;
  // A word of the line with END behind it.
  Bytes name(const Line& user, size_t word, size_t longest) const;

  Table byByte() const;    // the manifest's `charmap`
  Table fontRows() const;  // and its `fontCharmap`

 private:
  std::vector<std::pair<std::string, uint8_t>> glyphs_;
};

}  // namespace kirvane::cartridge
