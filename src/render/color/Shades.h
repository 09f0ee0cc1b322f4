#pragma once
#include <array>
#include <optional>

#include "base/Value.h"
#include "core/PaletteZone.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// The cartridge's pictures have four shades, 0 the lightest. They are stored as greys and told apart by red alone.

// Which colour of a palette each shade shows.
using ShadeMap = std::array<uint8_t, 4>;

// The cuts lie at 0.83, 0.5 and 0.17, between the greys, as in the shaders.
constexpr int shadeOf(Pixel pixel) {
  return pixel.red >= 212 ? 0 : pixel.red >= 128 ? 1 : pixel.red >= 44 ? 2 : 3;
}

// The pixel in the colour of its shade, as see-through as it was.
constexpr Pixel recolored(Pixel pixel, const ShadePalette& colors) {
  if (pixel.alpha == 0) return pixel;
  const Rgb color = colors[shadeOf(pixel)];
  return {color.red, color.green, color.blue, pixel.alpha};
}
// A whole picture. Keyed, its lightest shade becomes see-through.
enum class Lightest { colored, keyed };
PixelData recolored(PixelData picture, const ShadePalette& colors, Lightest lightest = Lightest::colored);

constexpr Color drawColor(Rgb color) {
  return {color.red / 255.f, color.green / 255.f, color.blue / 255.f, 1};
}

// As records hold them: a colour is a list of three numbers, a palette a list of four colours. None for anything else.
std::optional<Rgb> readRgb(const Value& color);
std::optional<ShadePalette> readPalette(const Value& colors);

}  // namespace kirvane
