/*
 * Draws shapes into a picture by way of distances. A Shape is a rectangle of bounds with a
 * function that tells how far a point is from the outline, negative inside; the builders make such
 * functions, and grown, moved and joined wrap existing ones. paint() turns the distance at each
 * pixel into cover and looks no further than the bounds and the blur, so the bounds have to
 * enclose all that a shape shows. Coordinates grow to the right and downwards.
 */
#include "Easel.h"

#include <algorithm>
#include <map>
#include <numbers>

namespace kirvane::art {

namespace {

using Line = std::vector<Point>;

Rect around(const Rect& rect, double by) {
  return {rect.x - by, rect.y - by, rect.width + 2 * by, rect.height + 2 * by};
}

Rect spanning(const Rect& a, const Rect& b) {
  const double left = std::min(a.x, b.x), top = std::min(a.y, b.y);
  return {left, top, std::max(a.right(), b.right()) - left, std::max(a.bottom(), b.bottom()) - top};
}

double fromSegment(Point point, Point a, Point b) {
  const double dx = b.x - a.x, dy = b.y - a.y, px = point.x - a.x, py = point.y - a.y;
  // The nearest point's place on the segment, from 0 at a to 1 at b. For (5, 1) and a segment from
  // (0, 0) to (4, 0) it would be 1.25 and is held at 1, which gives the distance to b. A segment
  // without length counts as the point a and avoids a division by zero.
  const double along = dx == 0 && dy == 0 ? 0 : std::clamp((px * dx + py * dy) / (dx * dx + dy * dy), 0.0, 1.0);
  return std::hypot(px - along * dx, py - along * dy);
}

// Clockwise from the right, in degrees.
Line arc(Point middle, double radiusX, double radiusY, double from, double to) {
  constexpr int STEPS = 16;
  Line points;
  for (int step = 0; step <= STEPS; step++) {
    const double angle = (from + (to - from) * step / STEPS) * std::numbers::pi / 180;
    points.push_back({middle.x + radiusX * std::cos(angle), middle.y + radiusY * std::sin(angle)});
  }
  return points;
}

// The end of the first and the start of the second are joined by a straight piece once they are
// stroked.
Line operator+(Line first, const Line& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

// The letters that a handheld's buttons need: 1 high, and LETTER_WIDTH wide.
constexpr double LETTER_WIDTH = 0.7, LETTER_GAP = 0.34, LETTER_WEIGHT = 0.19;
// Each letter is a list of separate strokes, with y from 0 at the top to 1 at the bottom.
const std::map<char, std::vector<Line>> LETTERS{
    {'A', {{{-0.06, 1}, {0.35, 0}, {0.76, 1}}, {{0.08, 0.68}, {0.62, 0.68}}}},
    {'B',
     {Line{{0.04, 1}, {0.04, 0}} + arc({0.4, 0.235}, 0.25, 0.235, -90, 90) + Line{{0.04, 0.47}} +
      arc({0.44, 0.735}, 0.28, 0.265, -90, 90) + Line{{0.04, 1}}}},
    {'C', {arc({0.4, 0.5}, 0.42, 0.5, 48, 312)}},
    {'E', {{{0.64, 0}, {0.06, 0}, {0.06, 1}, {0.64, 1}}, {{0.06, 0.49}, {0.54, 0.49}}}},
    {'L', {{{0.08, 0}, {0.08, 1}, {0.66, 1}}}},
    {'R',
     {Line{{0.04, 1}, {0.04, 0}} + arc({0.38, 0.28}, 0.28, 0.28, -90, 90) + Line{{0.04, 0.56}},
      {{0.36, 0.56}, {0.68, 1}}}},
    {'S', {arc({0.35, 0.245}, 0.3, 0.245, -25, -270) + arc({0.35, 0.745}, 0.32, 0.255, -90, 155)}},
    {'T', {{{0, 0}, {0.7, 0}}, {{0.35, 0}, {0.35, 1}}}}};

// The 0.5 rounds to the nearest, as the cast cuts off. The share has to lie between 0 and 1.
uint8_t between(uint8_t from, uint8_t to, double share) {
  return static_cast<uint8_t>(from + (to - from) * share + 0.5);
}

Pixel between(Pixel from, Pixel to, double share) {
  return {between(from.red, to.red, share), between(from.green, to.green, share), between(from.blue, to.blue, share),
          between(from.alpha, to.alpha, share)};
}

}  // namespace

Shape Shape::grown(double by) const {
  // A point 3 outside comes to -1 when grown by 4, so it is now inside. The distance is captured
  // as a copy; a bare member would be reached through `this`, which may be gone when the function
  // is called.
  return {around(bounds, by), [=, from = distance](Point point) { return from(point) - by; }};
}

Shape Shape::moved(double right, double down) const {
  return {{bounds.x + right, bounds.y + down, bounds.width, bounds.height}, [=, from = distance](Point point) {
            // The point is moved back instead of the shape.
            return from({point.x - right, point.y - down});
          }};
}

Shape Shape::joined(const Shape& other) const {
  return {spanning(bounds, other.bounds),
          [first = distance, second = other.distance](Point point) { return std::min(first(point), second(point)); }};
}

Shape box(const Rect& rect, double radius) {
  return {rect, [=](Point point) {
            // Folds the four corners into one and measures from the centre of its rounding. For a
            // box of 10 by 6 at the origin with radius 2, the point (10, 3) gives x = 2 and y =
            // -1, so distance 0; the corner (10, 6) gives 2 and 2, so about 0.83 outside.
            const double x = std::abs(point.x - rect.x - rect.width / 2) - rect.width / 2 + radius;
            const double y = std::abs(point.y - rect.y - rect.height / 2) - rect.height / 2 + radius;
            return (x > 0 && y > 0 ? std::hypot(x, y) : std::max(x, y)) - radius;
          }};
}

Shape disc(Point middle, double radius) {
  // A square whose radius is half its side has nothing left but the rounding.
  return box(around({middle.x, middle.y, 0, 0}, radius), radius);
}

Shape arrow(Point middle, Point way, double size) {
  return {around({middle.x, middle.y, 0, 0}, size), [=](Point point) {
            const double x = point.x - middle.x, y = point.y - middle.y;
            // The point as seen along `way`, which has to have length 1 or the distances are
            // scaled. The arrow is the same on both sides, so the absolute value leaves only one
            // half to measure.
            const Point own{x * way.x + y * way.y, std::abs(x * way.y - y * way.x)};
            const Point tip{0.4 * size, 0}, corner{-0.3 * size, 0.5 * size};
            const double edge = std::min(fromSegment(own, tip, corner), fromSegment(own, corner, {corner.x, 0}));
            const bool inside = own.x > corner.x && own.y < (tip.x - own.x) * corner.y / (tip.x - corner.x);
            // Taking something off the distance thickens the triangle and rounds its corners.
            return (inside ? -edge : edge) - 0.08 * size;
          }};
}

// Needs at least one point for the bounds. A single one has no segment, so its distance stays
// infinite and nothing is drawn.
Shape stroke(const std::vector<Point>& points, double width) {
  Rect bounds{points[0].x, points[0].y, 0, 0};
  for (Point point : points) bounds = spanning(bounds, {point.x, point.y, 0, 0});
  return {around(bounds, width), [=](Point point) {
            double nearest = INFINITY;
            for (size_t at = 1; at < points.size(); at++)
              nearest = std::min(nearest, fromSegment(point, points[at - 1], points[at]));
            return nearest - width / 2;
          }};
}

Shape lettering(std::string_view word, Point middle, double height) {
  // Between n letters lie n - 1 gaps. Two letters are 2 * 1.04 - 0.34 = 1.74 heights wide, so at
  // height 10 the first starts 8.7 left of the middle.
  double left = middle.x - height * (word.size() * (LETTER_WIDTH + LETTER_GAP) - LETTER_GAP) / 2;
  std::optional<Shape> all;
  for (char letter : word) {
    // The line is a copy, so that placing its points leaves the table alone. A letter that the
    // table lacks makes at() throw.
    for (Line line : LETTERS.at(letter)) {
      for (Point& point : line) point = {left + point.x * height, middle.y + (point.y - 0.5) * height};
      const Shape drawn = stroke(line, LETTER_WEIGHT * height);
      all = all ? all->joined(drawn) : drawn;
    }
    left += (LETTER_WIDTH + LETTER_GAP) * height;
  }
  // Needs a word of at least one letter.
  return *all;
}

void Easel::paint(const Shape& shape, const Paint& paint, double blur) {
  const Rect reach = intersection(around(shape.bounds, blur + 1), Rect::of({picture.width(), picture.height()}));
  for (int y = static_cast<int>(reach.y); y < reach.bottom(); y++) {
    const Pixel color =
        between(paint.top, paint.bottom, std::clamp((y - shape.bounds.y) / shape.bounds.height, 0.0, 1.0));
    for (int x = static_cast<int>(reach.x); x < reach.right(); x++) {
      // Measured at the pixel's centre. Cover falls from 1 to 0 across a band as wide as blur,
      // which has to be above 0, and is one half on the outline itself.
      const double cover = std::clamp(0.5 - shape.distance({x + 0.5, y + 0.5}) / blur, 0.0, 1.0) * color.alpha / 255;
      const Pixel under = picture.at(x, y);
      // Clear pixels take the colour too, or an edge would darken when the picture is stretched.
      const double alpha = cover + under.alpha / 255.0 * (1 - cover);
      // The new colour's share is cover / alpha: cover 0.5 over a half opaque pixel gives alpha
      // 0.75 and a share of 2/3. The cases before it keep exact colours and avoid dividing by an
      // alpha of 0.
      Pixel mixed = cover == 1 || alpha == 0 ? color : cover == 0 ? under : between(under, color, cover / alpha);
      mixed.alpha = between(0, 255, alpha);
      picture.set(x, y, mixed);
    }
  }
}

void Easel::cutOut(const Rect& rect) {
  const Size size = rect.size();
  // paint() can only raise a pixel's alpha, so clearing goes by pasting a new PixelData of the
  // rectangle's size.
  picture.paste(PixelData(size.width, size.height), std::lround(rect.x), std::lround(rect.y), 0, 0, size.width,
                size.height);
}

}  // namespace kirvane::art
