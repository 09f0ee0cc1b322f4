#pragma once
#include "host/Geometry.h"

namespace kirvane {

// The top left corner of what is seen of the world, in world pixels. It keeps the player at the same point of the view
// however large that is: at (64, 64) in the classic one.
struct Camera : Point {
  void follow(Point player, Size view = {160, 144}) {
    x = player.x - (view.width / 2.0 - 16);
    y = player.y - (view.height / 2.0 - 8);
  }
};

}  // namespace kirvane
