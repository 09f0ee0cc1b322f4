#pragma once
#include "host/graphics/Image.h"

namespace kirvane {

// The third edition's mascot, large, as its movie and its title show it. A picture that is missing is left out.
class MascotFace {
 public:
  static constexpr double WIDTH = 96, HEIGHT = 72;

  static MascotFace load();
  // It blinks now and then, by the number of steps alone.
  void draw(Point at, int step) const;
  void drawCall(Point at) const;

 private:
  Image face_, halfShut_, shut_, bubble_;
};

}  // namespace kirvane
