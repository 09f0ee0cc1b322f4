/*
 * Turns cartridge tiles into pictures and writes them as PNG files. Tile bytes may first be put in
 * row order by `columnsToRows` or `deinterleave`, then they are decoded to pixels. The functions
 * after that copy, mirror or recolour whole pictures, and `save` encodes the result into the
 * cache. Wrong sizes and short data raise Error rather than giving a partial picture.
 */
#include "import/ImageWriter.h"

#include "base/text/Format.h"

namespace kirvane {

namespace {

PixelData decode(ByteView tiles, int bits, int width, int height, ImageWriter::Backdrop backdrop) {
  if (width % 8 != 0 || height % 8 != 0)
    throw Error(formatText("%dbpp dimensions must be tile-aligned: %dx%d", bits, width, height));
  // A picture of 16 by 8 pixels at 2 bits needs 128 / 8 * 2 = 32 bytes, two tiles of 16. The
  // 64-bit product keeps large sizes from overflowing.
  const int64_t expected = int64_t{width} * height / 8 * bits;
  if (std::ssize(tiles) != expected)
    throw Error(formatText("%dbpp payload is %d bytes, expected %d", bits, tiles.size(), expected));
  PixelData image(width, height, backdrop == ImageWriter::Backdrop::opaque ? ImageWriter::WHITE : ImageWriter::CLEAR);
  // `line` counts the 8-pixel lines of all tiles, one tile after the other.
  for (int line = 0; line < std::ssize(tiles) / bits; line++) {
    const int tile = line / 8, left = tile % (width / 8) * 8, y = tile / (width / 8) * 8 + line % 8;
    const int low = tiles[line * bits], high = tiles[line * bits + bits - 1];  // a single plane counts for both
    for (int x = 0; x < 8; x++) {
      // The leftmost pixel is the highest bit. High 1 and low 0 give shade 2; with a single plane
      // both bits are equal, so only 0 and 3 occur.
      const int shade = (high >> (7 - x) & 1) * 2 + (low >> (7 - x) & 1);
      // Shade 0 is not drawn, which leaves the backdrop, white or clear, in its place.
      if (shade != 0) image.set(left + x, y, ImageWriter::SHADES[shade]);
    }
  }
  return image;
}

// Subtracts from the picture's size instead of adding to `x`, so that a huge width cannot overflow
// into a match.
bool holds(const PixelData& image, int x, int y, int width, int height) {
  return x >= 0 && y >= 0 && width <= image.width() - x && height <= image.height() - y;
}

// `sourceOf` says for each place in the result which source tile belongs there. Every tile is
// checked before it is copied, as the order may reach beyond a short sheet.
template <class SourceOf>
Bytes reordered(ByteView tiles, int count, int bytesPerTile, SourceOf sourceOf) {
  Bytes result;
  for (int tile = 0; tile < count; tile++) {
    const size_t from = static_cast<size_t>(sourceOf(tile)) * bytesPerTile;
    if (from + bytesPerTile > tiles.size()) throw Error("tile sheet is incomplete");
    result.insert(result.end(), tiles.begin() + from, tiles.begin() + from + bytesPerTile);
  }
  return result;
}

}  // namespace

PixelData ImageWriter::decode2bpp(ByteView tiles, int width, int height, Backdrop backdrop) {
  return decode(tiles, 2, width, height, backdrop);
}

PixelData ImageWriter::decode1bpp(ByteView tiles, int width, int height, Backdrop backdrop) {
  return decode(tiles, 1, width, height, backdrop);
}

// Both areas are checked before the first pixel is written, so a refused call leaves the target
// unchanged. Clear pixels are copied too and erase what was there.
void ImageWriter::blit(PixelData& target, const PixelData& source, int x, int y, Area from, Mirror mirror) {
  if (!holds(source, from.x, from.y, from.width, from.height) || !holds(target, x, y, from.width, from.height))
    throw Error("pixel position is outside the image");
  for (int row = 0; row < from.height; row++)
    for (int column = 0; column < from.width; column++) {
      // Mirrored within the area, not the whole source: of 8 columns, column 0 takes number 7.
      const int sourceColumn = mirror == Mirror::yes ? from.width - 1 - column : column;
      target.set(x + column, y + row, source.at(from.x + sourceColumn, from.y + row));
    }
}

void ImageWriter::blit(PixelData& target, const PixelData& source, int x, int y, Mirror mirror) {
  blit(target, source, x, y, {0, 0, source.width(), source.height()}, mirror);
}

// Unlike `blit`, leaves the target as it is wherever the source pixel has an alpha of 0.
void ImageWriter::stamp(PixelData& target, const PixelData& source, int x, int y, Mirror mirror) {
  for (int row = 0; row < source.height(); row++)
    for (int column = 0; column < source.width(); column++) {
      const Pixel pixel = source.at(mirror == Mirror::yes ? source.width() - 1 - column : column, row);
      if (pixel.alpha != 0) target.set(x + column, y + row, pixel);
    }
}

// Clears the white that is connected to the border, and keeps white that is enclosed by other
// colours, such as the inside of a figure. Connection runs sideways and up or down, so white that
// touches only at a corner is not reached.
PixelData ImageWriter::matteColor0(PixelData image) {
  std::vector<std::pair<int, int>> cleared;  // whose neighbours are still to be looked at
  const auto clear = [&](int x, int y) {
    // A pixel cleared before is no longer WHITE, so none is queued twice and the search comes to
    // an end.
    if (image.at(x, y) != WHITE) return;
    image.set(x, y, CLEAR);
    cleared.emplace_back(x, y);
  };
  for (int x = 0; x < image.width(); x++)
    for (int y : {0, image.height() - 1}) clear(x, y);
  for (int y = 0; y < image.height(); y++)
    for (int x : {0, image.width() - 1}) clear(x, y);
  while (!cleared.empty()) {
    const auto [x, y] = cleared.back();
    cleared.pop_back();
    for (int step : {-1, 1}) {
      clear(x + step, y);
      clear(x, y + step);
    }
  }
  return image;
}

// Red alone decides: 127 becomes BLACK, 128 fully transparent. The old alpha plays no part.
PixelData ImageWriter::inked(PixelData image) {
  for (Pixel& pixel : image.pixels()) pixel = pixel.red < 128 ? BLACK : Pixel{0, 0, 0, 0};
  return image;
}

// Turns the two middle shades white and keeps the other colours and clear pixels. Red may be off
// by up to 5 from the shade and still match.
PixelData ImageWriter::applyTitleObp0(PixelData image) {
  constexpr int NEAR = 5;
  for (Pixel& pixel : image.pixels()) {
    const bool grey = std::abs(pixel.red - SHADES[1].red) <= NEAR || std::abs(pixel.red - SHADES[2].red) <= NEAR;
    if (grey && pixel.alpha != 0) pixel = WHITE;
  }
  return image;
}

// For tiles stored column by column. With 2 columns of 3 tiles, place 1 (second column, top row)
// takes source tile 1 * 3 + 0 = 3, and place 2 (first column, second row) takes tile 1.
Bytes ImageWriter::columnsToRows(ByteView tiles, int tilesWide, int tilesHigh, int bytesPerTile) {
  return reordered(tiles, tilesWide * tilesHigh, bytesPerTile,
                   [&](int tile) { return tile % tilesWide * tilesHigh + tile / tilesWide; });
}

Bytes ImageWriter::deinterleave(ByteView tiles, int width, int bytesPerTile) {
  const int wide = width / 8;
  return reordered(tiles, static_cast<int>(tiles.size()) / bytesPerTile, bytesPerTile, [&](int tile) {
    const int row = tile / wide;
    // The source holds upper and lower tiles in turn. At 4 tiles a row, the first row takes tiles
    // 0, 2, 4, 6 and the second 1, 3, 5, 7. Rows therefore have to come in pairs: a single last
    // row reaches past the end and raises.
    return row / 2 * 2 * wide + tile % wide * 2 + row % 2;
  });
}

void ImageWriter::save(const CacheFs& cache, const PixelData& image, const std::string& path) {
  std::string png;
  try {
    png = image.encodePng();
  } catch (const std::exception& failure) {
    throw Error("could not encode " + path + ": " + failure.what());
  }
  // Written without waiting for the disk, which would be slow for each picture; `CacheSwap::offer`
  // waits before the marker is set.
  if (auto written = cache.writeUnflushed(path, png); !written)
    throw Error("could not write " + path + ": " + written.message());
}

}  // namespace kirvane
