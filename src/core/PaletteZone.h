#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace kirvane {

struct Rgb {
  uint8_t red = 0, green = 0, blue = 0;
  bool operator==(const Rgb&) const = default;
};

// What the four shades of the cartridge's pictures become, lightest first.
using ShadePalette = std::array<Rgb, 4>;

// A rectangle of the picture, in pixels, and its colours. Without colours the picture shows there as it was drawn.
struct PaletteZone {
  std::optional<ShadePalette> colors;
  double x = 0, y = 0, width = 0, height = 0;
};

// Absent and empty differ where the world's zones are meant: absent falls back to those of the interface.
using PaletteZones = std::vector<PaletteZone>;

}  // namespace kirvane
