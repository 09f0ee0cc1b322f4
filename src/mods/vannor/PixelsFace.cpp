/*
 * Gives mods a picture in memory as a handle, with methods that read, change, paste and encode its
 * pixels, and a service that makes one from a size, a file or another picture. Pixels have two
 * forms here, numbers from 0 to 1 for mods and a byte for each channel in `PixelData`:
 * `channelsOf` leads out and `pixelAt` leads in. The methods that change pixels work on the held
 * picture itself.
 */
#include "mods/vannor/PixelsFace.h"

#include <algorithm>
#include <cmath>

#include "base/ModCode.h"
#include "base/PlainFunction.h"
#include "mods/vannor/FileData.h"

namespace kirvane {

namespace {

constexpr double FULL_CHANNEL = 255;

Values channelsOf(Pixel pixel) {
  return {pixel.red / FULL_CHANNEL, pixel.green / FULL_CHANNEL, pixel.blue / FULL_CHANNEL, pixel.alpha / FULL_CHANNEL};
}

std::pair<int, int> placeInside(const PixelData& pixels, const Values& given) {
  // A coordinate left out becomes -1 and so fails the check below. Positions count from 0, so the
  // last column is width - 1.
  const int x = given[0].integer(-1), y = given[1].integer(-1);
  if (x < 0 || y < 0 || x >= pixels.width() || y >= pixels.height())
    throw errorAtCaller("pixel position is outside the image");
  return {x, y};
}

Values getPixel(const PixelData& pixels, const Values& given) {
  const auto [x, y] = placeInside(pixels, given);
  return channelsOf(pixels.at(x, y));
}

void setPixel(PixelData& pixels, const Values& given) {
  const auto [x, y] = placeInside(pixels, given);
  // The colour follows x and y, hence index 2; without an alpha the pixel is opaque.
  pixels.set(x, y, pixelAt(given, 2, 1));
}

// The function gets x, y and a pixel, and gives the new one.
void mapPixels(PixelData& pixels, const Function& change) {
  // Works in place, row by row: if the function raises, the pixels before that one stay changed.
  for (int y = 0; y < pixels.height(); y++)
    for (int x = 0; x < pixels.width(); x++)
      pixels.set(x, y, pixelAt(ModCode::run(change, argumentsOf(x, y, channelsOf(pixels.at(x, y)))), 0, 1));
}

// (source, x, y, sourceX, sourceY, width, height). What lies outside either picture is left out.
void pastePixels(PixelData& pixels, const Values& given) {
  const PixelData& source = pixelsIn(given[0]);
  // Without a width and height the source's full size is asked for, even from an offset; the
  // surplus falls outside it.
  pixels.paste(source, given[1].integer(), given[2].integer(), given[3].integer(), given[4].integer(),
               given[5].integer(source.width()), given[6].integer(source.height()));
}

// (width, height) or (source)
Value newPixelData(const Values& given) {
  // A number first means a size; anything else has to name a picture.
  const bool blank = given[0].kind() == Kind::number;
  return PixelsHandle::make(blank ? PixelData(given[0].integer(), given[1].integer()) : pixelsNamedBy(given[0]));
}

}  // namespace

template <>
const ObjectClass& PixelsHandle::type() {
  static thread_local const ObjectClass methods{{"getWidth"_n, shown(&PixelData::width)},
                                                {"getHeight"_n, shown(&PixelData::height)},
                                                {"getDimensions"_n, shown(+[](const PixelData& pixels) {
                                                   return Values{pixels.width(), pixels.height()};
                                                 })},
                                                {"getPixel"_n, shown(getPixel)},
                                                {"setPixel"_n, shown(setPixel)},
                                                {"mapPixels"_n, shown(mapPixels)},
                                                {"paste"_n, shown(pastePixels)},
                                                {"encode"_n, shown(&PixelData::encodePng)}};
  return methods;
}

PixelData& pixelsIn(const Value& face) {
  return PixelsHandle::needed(face, "pixel data");
}

PixelData pixelsNamedBy(const Value& source) {
  // Tried first, since `bytesNamedBy` takes only text and file data.
  const PixelData* held = PixelsHandle::in(source);
  return held ? *held : orRefuse(PixelData::decode(bytesNamedBy(source)));
}

Pixel pixelAt(const Values& given, size_t first, double alpha) {
  const auto channel = [&](size_t at, double otherwise = 0) {
    // Clamped before it is scaled, so that no value wraps round in the byte: 1.5 gives 255 and
    // -0.2 gives 0. 0.5 gives 127.5, which rounds to 128 and is read back as about 0.502.
    return static_cast<uint8_t>(std::lround(std::clamp(given[first + at].finite(otherwise), 0.0, 1.0) * FULL_CHANNEL));
  };
  return {channel(0), channel(1), channel(2), channel(3, alpha)};
}

Table imageService() {
  return Table::make({{"newPixelData"_n, plainFunction(newPixelData)}});
}

}  // namespace kirvane
