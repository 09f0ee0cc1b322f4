#pragma once
#include <array>
#include <cmath>
#include <vector>

namespace kirvane {

struct Point {
  double x = 0, y = 0;
  bool operator==(const Point&) const = default;
};

struct Size {
  int width = 0, height = 0;
  bool operator==(const Size&) const = default;
};

struct Rect {
  double x = 0, y = 0, width = 0, height = 0;
  bool contains(Point point) const {
    return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
  }
  static Rect of(Size size) { return {0, 0, static_cast<double>(size.width), static_cast<double>(size.height)}; }
  Size size() const { return {static_cast<int>(width), static_cast<int>(height)}; }
  double right() const { return x + width; }
  double bottom() const { return y + height; }
  bool empty() const { return !(width > 0 && height > 0); }
  std::vector<Point> corners() const { return {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}}; }
  bool operator==(const Rect&) const = default;
};

constexpr std::array<double, 2> forMods(Point point) {
  return {point.x, point.y};
}
constexpr std::array<double, 4> forMods(const Rect& rect) {
  return {rect.x, rect.y, rect.width, rect.height};
}

// Without a width or a height when they don't overlap.
Rect intersection(const Rect& a, const Rect& b);

// Moves, stretches and turns what is drawn. The step that is added last comes first for what is drawn next.
struct Transform {
  double xx = 1, yx = 0, xy = 0, yy = 1, x = 0, y = 0;
  Point operator()(Point point) const { return {xx * point.x + xy * point.y + x, yx * point.x + yy * point.y + y}; }
  Transform translated(double right, double down) const {
    const Point origin = (*this)({right, down});
    return {xx, yx, xy, yy, origin.x, origin.y};
  }
  Transform scaled(double scaleX, double scaleY) const {
    return {xx * scaleX, yx * scaleX, xy * scaleY, yy * scaleY, x, y};
  }
  Transform turned(double radians) const {  // clockwise, since y grows downwards
    const double c = std::cos(radians), s = std::sin(radians);
    return {xx * c + xy * s, yx * c + yy * s, xy * c - xx * s, yy * c - yx * s, x, y};
  }
  bool operator==(const Transform&) const = default;
};

// Where a picture goes: its origin lands on (x, y), and it is stretched and turned about that point. A negative scale
// mirrors it.
struct Placement {
  double x = 0, y = 0;
  double scaleX = 1, scaleY = 1;
  double angle = 0;  // clockwise, in radians
  double originX = 0, originY = 0;
  // From the picture's own units to where the outer transform leads.
  Transform within(const Transform& outer) const {
    const Transform moved = outer.translated(x, y);
    return (angle == 0 ? moved : moved.turned(angle)).scaled(scaleX, scaleY).translated(-originX, -originY);
  }
};

// Corners of shapes, to fill or to outline.
std::vector<Point> ellipse(Point middle, double radiusX, double radiusY);
std::vector<Point> roundedRectangle(const Rect& rect, double radius);

}  // namespace kirvane
