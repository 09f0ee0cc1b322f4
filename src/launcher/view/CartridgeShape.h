#pragma once
#include "launcher/kit/Theme.h"

namespace kirvane::launcher {

// Draws a cartridge at one pose. Its own coordinates are window units around its middle, with z towards the viewer.
class CartridgeShape {
 public:
  struct Pose {
    Point centre;
    double width = 0, height = 0;
    double yaw = 0, pitch = 0, roll = 0, scale = 1;
  };
  CartridgeShape(const Pose& pose, kit::Rgb shell);

  void drawBody() const;
  bool showsFront() const;
  Size labelPixels() const;
  void drawLabel(Mesh& mesh, const Image& label) const;

 private:
  struct Spot {
    double x, y, z;
  };
  Point project(Spot spot) const;
  std::array<Point, 4> faceAt(const Rect& rect, double z) const;
  void fill(std::initializer_list<Spot> corners, kit::Rgb color, double alpha = 1) const;
  void plate(const Rect& rect, double z, double radius, kit::Rgb color, double alpha = 1) const;
  void drawWalls(const Rect& part) const;
  void drawFront() const;
  void drawScrew() const;
  Rect labelArea() const { return {-0.33 * w_, -0.2 * h_, 0.66 * w_, 0.55 * h_}; }

  Pose pose_;
  double w_, h_, depth_;
  Rect cap_, main_;
  kit::Rgb shell_, side_;
};

}  // namespace kirvane::launcher
