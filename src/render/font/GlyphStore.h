#pragma once
#include <array>
#include <map>
#include <vector>

#include "base/Value.h"
#include "render/font/GlyphSheet.h"
#include "render/font/TrueTypeGlyphs.h"

namespace kirvane {

// A sheet's glyphs under codes that follow one another.
struct GlyphPage {
  GlyphSheet sheet;
  int base = 0;
  double advance = GlyphSheet::CELL;
  int first = 0;  // the sheet's glyph that has the first code
};

struct CharmapRow {
  std::string seq;
  std::optional<int> code;
};

// What Font makes of the dataset's `font` record: its pages, its character map and its TrueType font.
class GlyphStore {
 public:
  explicit GlyphStore(const Table& font = {});
  Table record() const { return record_; }

  // The page that answers a code, which may lie beyond its last glyph; null when there is none.
  const GlyphPage* pageOf(int code, int frameStyle, bool battleSheet) const;
  // The longest row that the text begins with, or null.
  const CharmapRow* match(std::string_view text) const;
  bool hasRowsFor(char first) const { return !charmap_[static_cast<uint8_t>(first)].empty(); }
  std::optional<TrueTypeGlyphs> trueType;

 private:
  void loadPages(const std::map<std::string, Table>& records);
  void loadFrames();
  void addRows(const Table& rows);

  Table record_;
  std::vector<GlyphPage> pages_;  // highest base first
  std::optional<GlyphPage> battlePage_;
  std::vector<GlyphPage> frames_;
  std::array<std::vector<CharmapRow>, 256> charmap_;  // by first byte, longest first
};

// The record that the font was loaded from last; absent before that.
Table loadedFontRecord();

}  // namespace kirvane
