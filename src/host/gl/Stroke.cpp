/*
 * Turns a line into two triangles for each piece between neighbouring points. Each point gets one
 * corner on either side, shared by the pieces that meet there, so bends have no gaps.
 */
#include "host/gl/Stroke.h"

#include <algorithm>

namespace kirvane {
namespace {

// Keeps the tip of a sharp bend within four half widths of its point.
constexpr double SHARPEST_BEND = 0.125;

bool coincide(Point a, Point b) {
  return std::hypot(a.x - b.x, a.y - b.y) < 1e-9;
}

// Of length 1: from (0, 0) to (10, 0) it is (0, 1). The points must differ, or it divides by zero,
// which is why `stroke` drops repeated ones first.
Point normal(Point from, Point to) {
  const double length = std::hypot(to.x - from.x, to.y - from.y);
  return {(from.y - to.y) / length, (to.x - from.x) / length};
}

}  // namespace

std::vector<Point> stroke(std::vector<Point> points, double width, bool closed) {
  points.erase(std::unique(points.begin(), points.end(), coincide), points.end());
  if (closed && points.size() > 1 && coincide(points.front(), points.back())) points.pop_back();
  const size_t count = points.size();
  if (count < 2) return {};
  // Two points enclose nothing, and closing them would draw the same piece twice.
  closed = closed && count > 2;

  const size_t pieces = closed ? count : count - 1;
  std::vector<Point> normals;
  for (size_t index = 0; index < pieces; index++) normals.push_back(normal(points[index], points[(index + 1) % count]));

  std::vector<Point> left, right;
  for (size_t index = 0; index < count; index++) {
    const Point before = index > 0 ? normals[index - 1] : closed ? normals.back() : normals.front();
    const Point after = normals[std::min(index, pieces - 1)];
    // At a right angle with width 2 the divisor is 1 and the corner lies at (1, 1) from the point.
    // At an open end both normals are equal, which gives half the width.
    const double reach = width / 2 / std::max(1 + before.x * after.x + before.y * after.y, SHARPEST_BEND);
    const Point out{(before.x + after.x) * reach, (before.y + after.y) * reach};
    left.push_back({points[index].x + out.x, points[index].y + out.y});
    right.push_back({points[index].x - out.x, points[index].y - out.y});
  }

  std::vector<Point> triangles;
  for (size_t index = 0; index < pieces; index++) {
    const size_t next = (index + 1) % count;
    triangles.insert(triangles.end(), {left[index], right[index], left[next], left[next], right[index], right[next]});
  }
  return triangles;
}

}  // namespace kirvane
