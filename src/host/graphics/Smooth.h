#pragma once
#include <span>

#include "host/graphics/Graphics.h"

namespace kirvane {

// Shapes whose edges fade out over one pixel, for everything that is no pixel art. `pixel` is the size of one in the
// units that are drawn in. They join the same order as plain fills do.
class Smooth {
 public:
  // Of a convex shape. With `outwards` the fade lies wholly outside, so that faces which share an edge leave no seam.
  static void fill(std::span<const Point> corners, const Color& color, double pixel, bool outwards = false);
  static void line(std::span<const Point> points, double width, const Color& color, double pixel, bool closed = false);
  static void gradient(const Rect& rect, const Color& top, const Color& bottom);
};

double signedArea(std::span<const Point> corners);  // above 0 when they run clockwise on the screen

}  // namespace kirvane
