#pragma once
#include "base/Value.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// The see-through colours that fades lay over the picture.

inline Color veilColor(double shade, double alpha) {
  const auto grey = static_cast<float>(shade);
  return {grey, grey, grey, static_cast<float>(alpha)};
}

// Mods see such a colour as a list of three parts from 0 to 1; those that are missing are 0.
inline Color veilColor(const Table& parts, double alpha) {
  const auto part = [&](int index) { return static_cast<float>(parts.get(index).number()); };
  return {part(1), part(2), part(3), static_cast<float>(alpha)};
}
inline Table veilRecord(const Color& color) {
  return Table::list({color.red, color.green, color.blue});
}

}  // namespace kirvane
