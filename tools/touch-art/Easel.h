#pragma once
#include <functional>
#include <string_view>

#include "host/Geometry.h"
#include "host/graphics/PixelData.h"

// Paints smooth shapes into a picture. A shape tells how far a point is from its edge, which gives outlines, soft
// shadows and edges without steps alike.

namespace kirvane::art {

struct Shape {
  Rect bounds;
  std::function<double(Point)> distance;  // negative inside

  Shape grown(double by) const;
  Shape moved(double right, double down) const;
  Shape joined(const Shape& other) const;
};

Shape box(const Rect& rect, double radius);
Shape disc(Point middle, double radius);
Shape arrow(Point middle, Point way, double size);  // a triangle that points along `way`, of length 1
Shape stroke(const std::vector<Point>& points, double width);
Shape lettering(std::string_view word, Point middle, double height);

// From `top` to `bottom` over a shape's height.
struct Paint {
  Paint(Pixel color) : top(color), bottom(color) {}
  Paint(Pixel upper, Pixel lower) : top(upper), bottom(lower) {}
  Pixel top, bottom;
};

class Easel {
 public:
  Easel(int width, int height) : picture(width, height) {}
  void paint(const Shape& shape, const Paint& paint, double blur = 1);
  void cutOut(const Rect& rect);
  PixelData picture;
};

}  // namespace kirvane::art
