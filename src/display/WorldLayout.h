#pragma once
#include "display/DisplayMetrics.h"

namespace kirvane {

// How large the world canvas must be to fill the view, and how it is shown.
struct WorldLayout {
  // Round the upright canvas, for what stands near an edge of the ground and reaches over it.
  static constexpr int UPRIGHT_MARGIN = 160;
  static constexpr int LARGEST_SIDE = 8192;

  Size size;         // in world pixels
  double scale = 1;  // framebuffer pixels for each
  bool tilted = false;

  struct Room {
    DisplayMetrics metrics;
    Size surface;  // of the interface
    int fitScale = 1;
  };
  // As zoom and tilt have it, but as much closer as it takes for no canvas to have a longer side than this.
  static WorldLayout wanted(const Room& room, int largestSide);
  static WorldLayout plain(const Room& room);  // flat, at the fit scale
  Size uprightSize() const { return {size.width + 2 * UPRIGHT_MARGIN, size.height + 2 * UPRIGHT_MARGIN}; }
};

}  // namespace kirvane
