/*
 * Turns a picture into a grid of cells and draws single cells out of it; the picture's pixel size
 * fixes the number of rows, so glyphs can be counted without a window.
 */
#include "render/font/GlyphSheet.h"

#include <algorithm>

#include "base/Logger.h"
#include "core/Assets.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

template <class Picture>
GlyphSheet cut(const Picture& picture, Image image, int perRow) {
  const int across = perRow > 0 ? std::min(perRow, PixelData::LARGEST_SIDE) : picture.width() / GlyphSheet::CELL;
  return {std::move(image), across, picture.height() / GlyphSheet::CELL};
}

}  // namespace

std::optional<GlyphSheet> GlyphSheet::load(const std::string& path, int perRow) {
  try {
    if (!Graphics::ready()) return cut(Assets::imageData(path), {}, perRow);
    const Image image = Assets::image(path);
    return cut(image, image, perRow);
  } catch (const std::exception& error) {
    Logger::debug("%s", error.what());
    return std::nullopt;
  }
}

void GlyphSheet::draw(int glyph, double x, double y) const {
  // With 16 glyphs to a row, glyph 17 is cut at 8, 8. A sheet loaded without a window has no
  // image, and returns here before it touches the graphics.
  if (glyph < 0 || glyph >= count() || !image) return;
  Graphics::draw(image, {double{CELL} * (glyph % perRow), double{CELL} * (glyph / perRow), CELL, CELL}, {x, y});
}

}  // namespace kirvane
