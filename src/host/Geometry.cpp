/*
 * Computes overlaps of rectangles and outlines of curved shapes, with more chords the larger the
 * radius.
 */
#include "host/Geometry.h"

#include <algorithm>
#include <numbers>

namespace kirvane {
namespace {

constexpr double QUARTER_TURN = std::numbers::pi / 2;

// Enough for no chord to lie more than about a tenth of a unit inside the curve.
int chordsPerQuarter(double radius) {
  // A radius of 100 gives 20 chords. From 1024 on the cap of 64 holds, and the gap to the curve
  // grows with the radius.
  return radius > 0 ? static_cast<int>(std::clamp(std::ceil(2 * std::sqrt(radius)), 2.0, 64.0)) : 2;
}

}  // namespace

Rect intersection(const Rect& a, const Rect& b) {
  const double left = std::max(a.x, b.x), top = std::max(a.y, b.y);
  const Rect both{left, top, std::min(a.right(), b.right()) - left, std::min(a.bottom(), b.bottom()) - top};
  // Apart, the difference of the edges may be negative, so the size is set to 0.
  return both.empty() ? Rect{left, top, 0, 0} : both;
}

std::vector<Point> ellipse(Point middle, double radiusX, double radiusY) {
  const int chords = chordsPerQuarter(std::max(radiusX, radiusY));
  std::vector<Point> corners;
  for (int step = 0; step < 4 * chords; step++) {
    const double angle = QUARTER_TURN * step / chords;
    corners.push_back({middle.x + radiusX * std::cos(angle), middle.y + radiusY * std::sin(angle)});
  }
  return corners;
}

std::vector<Point> roundedRectangle(const Rect& rect, double radius) {
  // More than half the shorter side would make the arcs overlap.
  radius = std::min({radius, rect.width / 2, rect.height / 2});
  if (!(radius > 0)) return rect.corners();
  const double left = rect.x + radius, right = rect.x + rect.width - radius;
  const double top = rect.y + radius, bottom = rect.y + rect.height - radius;
  // In the order the angle passes them: from 0 it turns right to down, so bottom right is first.
  const Point middles[] = {{right, bottom}, {left, bottom}, {left, top}, {right, top}};
  const int chords = chordsPerQuarter(radius);
  std::vector<Point> corners;
  for (int quarter = 0; quarter < 4; quarter++)
    for (int step = 0; step <= chords; step++) {
      // Both ends of each arc are included; the straight sides run between neighbouring arcs.
      const double angle = QUARTER_TURN * (quarter + static_cast<double>(step) / chords);
      corners.push_back({middles[quarter].x + radius * std::cos(angle), middles[quarter].y + radius * std::sin(angle)});
    }
  return corners;
}

}  // namespace kirvane
