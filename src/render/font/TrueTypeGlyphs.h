#pragma once
#include <optional>
#include <set>
#include <string>
#include <unordered_map>

#include "base/Value.h"
#include "host/graphics/TrueTypeFont.h"

namespace kirvane {

// Single characters from a TrueType font in place of the cartridge's tiles, as translations need them.
class TrueTypeGlyphs {
 public:
  // From the font record's `ttf`. None, and a warning, when its file is no font.
  static std::optional<TrueTypeGlyphs> load(const Table& record);
  bool keepsTile(std::string_view text) const { return tiles_.contains(text); }
  double advanceOf(char32_t character);
  void draw(char32_t character, double x, double y) const;

 private:
  TrueTypeFont font_;
  double spacing_ = 0, yOffset_ = 0;
  bool bold_ = false;
  std::set<std::string, std::less<>> tiles_;
  std::unordered_map<char32_t, double> advances_;
};

}  // namespace kirvane
