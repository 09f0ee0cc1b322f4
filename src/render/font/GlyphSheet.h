#pragma once
#include <optional>
#include <string>

#include "host/graphics/Image.h"

namespace kirvane {

// A picture cut into glyphs of 8 by 8 pixels, which are counted from 0, row by row.
struct GlyphSheet {
  static constexpr int CELL = 8;
  Image image;  // none without a window, where glyphs are only measured
  int perRow = 0, rows = 0;

  // None when the picture cannot be read. Without a number of glyphs to a row, as many as fit.
  static std::optional<GlyphSheet> load(const std::string& path, int perRow = 0);
  int count() const { return perRow * rows; }
  void draw(int glyph, double x, double y) const;  // nothing for one that it lacks
};

}  // namespace kirvane
