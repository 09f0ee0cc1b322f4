/*
 * Recolours whole pictures by shade, and reads colours and palettes out of records with strict
 * checks on their form.
 */
#include "render/color/Shades.h"

#include <algorithm>

namespace kirvane {

PixelData recolored(PixelData picture, const ShadePalette& colors, Lightest lightest) {
  for (Pixel& pixel : picture.pixels()) {
    // Decided on the grey: its new colour may be as dark as any other.
    const bool keyedOut = lightest == Lightest::keyed && shadeOf(pixel) == 0;
    pixel = recolored(pixel, colors);
    if (keyedOut) pixel.alpha = 0;
  }
  return picture;
}

std::optional<Rgb> readRgb(const Value& color) {
  const Table list(color);
  std::array<uint8_t, 3> parts{};
  // Lists count from 1, the array from 0. A part that is missing or no number voids the colour,
  // while one out of range is clamped, so 300 reads as 255.
  for (int at = 0; at < 3; ++at) {
    const Value part = list.get(at + 1);
    if (part.kind() != Kind::number) return std::nullopt;
    parts[at] = std::clamp(part.integer(), 0, 255);
  }
  return Rgb{parts[0], parts[1], parts[2]};
}

std::optional<ShadePalette> readPalette(const Value& colors) {
  const Table list(colors);
  ShadePalette palette;
  for (int shade = 0; shade < 4; ++shade) {
    const auto color = readRgb(list.get(shade + 1));
    if (!color) return std::nullopt;
    palette[shade] = *color;
  }
  return palette;
}

}  // namespace kirvane
