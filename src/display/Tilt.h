#pragma once
#include <array>
#include <string_view>

#include "display/Zoom.h"

namespace kirvane {

// The overworld in perspective: the world canvas is the ground, tipped back about its middle row, and what stands on it
// is drawn upright where its feet land. It changes nothing but the picture.
class Tilt {
 public:
  static constexpr std::array<int, 4> ANGLES_DEG{0, 15, 35, 50};
  static constexpr std::array<std::string_view, 4> ANGLE_LABELS{"OFF", "15", "35", "50"};
  static constexpr double TWEEN_TIME = 0.25;  // seconds
  static constexpr double FOCAL = 1;          // the camera's distance, in heights of the view
  static constexpr double VIEW_MARGIN = 0.35;

  static int level();
  static double angle();            // in radians, on its way to the level's
  static bool active();             // on, or still easing back to flat
  static void setLevel(int level);  // eased
  static int cycle();
  static void reset();
  static void applyOptions(const Table& options);  // at once
  static std::string_view levelLabel(int shown = level());
  static void update(double realSeconds);  // once for each drawn frame
  static bool gateOK(const Table& top, const Table& overworld) { return Zoom::gateOK(top, overworld); }

  // Where a point of the flat world canvas lands, and how much larger things look there.
  struct GroundPoint {
    double x = 0, y = 0, scale = 1;
  };
  static GroundPoint groundPoint(Point flat, Size view);
  // The ground ends with the canvas, but the projection doesn't: ask this first, with the sprite's size as the margin.
  static bool onGround(Point foot, Size view, double margin = 0);
  // By how much the world canvas must grow for the ground to reach the far corners of the window.
  static double viewGrowth();
  // Clockwise from the top left one.
  struct MeshCorner {
    GroundPoint at;
    Point texture;
  };
  static std::array<MeshCorner, 4> meshCorners(Size view);
};

}  // namespace kirvane
