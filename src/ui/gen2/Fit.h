#pragma once
#include "host/graphics/Graphics.h"

namespace kirvane::gen2 {

// Where the console's picture lies in an area: as large as whole steps allow, in its middle, or above that where
// the player has asked for it.
struct Fit {
  static constexpr int WIDTH = 160, HEIGHT = 144;
  double scale = 1, x = 0, y = 0;

  static Fit of(double width, double height);
  static Fit of(double width, double height, double scale);
  Rect picture() const { return {x, y, WIDTH * scale, HEIGHT * scale}; }

  // While it lasts, draws are in the console's pixels, and none leaves the picture.
  class Entered {
   public:
    explicit Entered(const Fit& fit);

   private:
    Graphics::Scope scope_;
  };
};

}  // namespace kirvane::gen2
