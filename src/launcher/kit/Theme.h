#pragma once
#include <array>
#include <span>

#include "host/graphics/Graphics.h"

namespace kirvane::kit {

struct Rgb {
  uint8_t red = 0, green = 0, blue = 0;
  Color at(double alpha = 1) const { return {red / 255.f, green / 255.f, blue / 255.f, static_cast<float>(alpha)}; }
  Rgb shaded(double part) const;  // each component multiplied, and cut to a whole number
  Rgb towards(Rgb other, double part) const;
  bool operator==(const Rgb&) const = default;
};

// The colours, by what they are for.
namespace PAL {
constexpr Rgb bg{14, 16, 22}, surface{24, 27, 36}, raised{36, 40, 53};
constexpr Rgb ink{236, 239, 246}, inverse{14, 16, 22};
constexpr Rgb heading{246, 247, 251}, text{222, 226, 236}, detail{184, 191, 207}, muted{144, 153, 174};
constexpr Rgb faint{112, 120, 141}, steel{124, 133, 153};
constexpr Rgb line{92, 101, 126}, lineStrong{226, 232, 246};
constexpr Rgb blue{122, 176, 255}, green{104, 216, 150}, red{255, 126, 126}, yellow{247, 203, 92};
// One for each edition, in the launcher's order.
constexpr std::array<Rgb, 6> rail{
    {{226, 104, 74}, {52, 170, 184}, {176, 212, 82}, {196, 140, 52}, {140, 130, 224}, {216, 112, 168}}};
}  // namespace PAL

namespace A {
constexpr double focus = 1, hover = 0.8, hairline = 0.36;
}

// The shapes that everything is made of, in window units, with smooth edges on the display's own pixels.
class Theme {
 public:
  static void begin(double scale);  // of a frame
  static double scale();
  static double density();  // pixels in a unit
  static double snap(double coordinate);
  static Rect snap(const Rect& rect);
  static double cardRadius() { return 10 * scale(); }
  static double controlRadius() { return 7 * scale(); }

  // Nothing is drawn outside the innermost of these rectangles.
  static void pushClip(const Rect& rect);
  static void popClip();
  static const Rect& clip();
  static bool shows(const Rect& rect);

  static void fill(const Rect& rect, Rgb color, double alpha = 1);
  static void fillRounded(const Rect& rect, Rgb color, double alpha = 1, double radius = controlRadius());
  // The line lies inside the rectangle.
  static void stroke(const Rect& rect, Rgb color, double alpha = 1, double width = 1) {
    strokeRounded(rect, color, alpha, width, 0);
  }
  static void strokeRounded(const Rect& rect, Rgb color, double alpha = 1, double width = 1,
                            double radius = controlRadius());
  static void polygon(std::initializer_list<Point> corners, Rgb color, double alpha = 1);  // convex
  static void line(std::initializer_list<Point> points, Rgb color, double width, double alpha = 1);
  static void disc(Point middle, double radius, Rgb color, double alpha = 1);
  static void arc(Point middle, double radius, double from, double to, Rgb color, double width, double alpha = 1);
  static void hairline(double x, double y, double width);

  static void versionRail(const Rect& rect);
  static void field();  // the background
};

inline Rect inset(const Rect& rect, double by) {
  return {rect.x + by, rect.y + by, rect.width - 2 * by, rect.height - 2 * by};
}
inline Point middleOf(const Rect& rect) {
  return {rect.x + rect.width / 2, rect.y + rect.height / 2};
}
inline Rect centredIn(const Rect& rect, double width, double height) {
  return {rect.x + (rect.width - width) / 2, rect.y + (rect.height - height) / 2, width, height};
}

// Signs that no font can be relied on for, each in the largest square of its box.
void drawCross(const Rect& box, Rgb color, double alpha = 1);
void drawCheck(const Rect& box, Rgb color);
void drawChevron(const Rect& box, int direction, Rgb color);  // -1 points left, 1 right

}  // namespace kirvane::kit
