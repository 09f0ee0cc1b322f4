#pragma once
#include "host/graphics/PixelData.h"
#include "import/Rom.h"
#include "save/CacheFs.h"

namespace kirvane {

// Turns a cartridge's tiles into pictures, and keeps pictures in the cache. Whoever draws them tells a pixel's shade by
// its red alone, so the four greys are exact. Each raises Error where it cannot do as told.
class ImageWriter {
 public:
  static constexpr Pixel SHADES[] = {{255, 255, 255}, {170, 170, 170}, {85, 85, 85}, {0, 0, 0}};
  static constexpr Pixel WHITE = SHADES[0], BLACK = SHADES[3], CLEAR = {255, 255, 255, 0};
  static constexpr int TILE_BYTES = 16;         // at two bits a pixel
  enum class Backdrop { opaque, transparent };  // what becomes of shade 0

  // Tiles lie row by row, and must fill the picture exactly.
  static PixelData decode2bpp(ByteView tiles, int width, int height, Backdrop backdrop = Backdrop::opaque);
  static PixelData decode1bpp(ByteView tiles, int width, int height, Backdrop backdrop = Backdrop::opaque);
  static PixelData blank(int width, int height, Pixel fill = {0, 0, 0, 0}) { return {width, height, fill}; }

  struct Area {
    int x = 0, y = 0, width = 0, height = 0;
  };
  enum class Mirror { no, yes };  // left to right
  // Replaces the target's pixels, by transparent ones too. The area must lie inside both pictures.
  static void blit(PixelData& target, const PixelData& source, int x, int y, Area from, Mirror mirror = Mirror::no);
  static void blit(PixelData& target, const PixelData& source, int x, int y, Mirror mirror = Mirror::no);
  // As the handheld draws a sprite: without its transparent pixels, and cut off at the target's edge.
  static void stamp(PixelData& target, const PixelData& source, int x, int y, Mirror mirror = Mirror::no);

  // Makes the white around a picture transparent. White that it encloses stays.
  static PixelData matteColor0(PixelData image);
  // Glyphs have one colour, which the darker two shades become.
  static PixelData inked(PixelData image);
  // The third edition's title shows both greys of its sprites as white.
  static PixelData applyTitleObp0(PixelData image);

  static Bytes columnsToRows(ByteView tiles, int tilesWide, int tilesHigh, int bytesPerTile = TILE_BYTES);
  // A sheet for sprites of 8 x 16 holds each tile next to the one below it.
  static Bytes deinterleave(ByteView tiles, int width, int bytesPerTile = TILE_BYTES);

  static void save(const CacheFs& cache, const PixelData& image, const std::string& path);
};

}  // namespace kirvane
