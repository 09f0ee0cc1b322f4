#pragma once
#include "host/Geometry.h"

namespace kirvane {

// Names reach to the very edge of a battle's picture, so it has a rim of its paper on whatever lies around it. Takes
// the picture's place and the size of its pixels there.
inline Rect withBattleRim(const Rect& picture, Point pixel) {
  constexpr double PIXELS = 2;
  const Point rim{PIXELS * pixel.x, PIXELS * pixel.y};
  return {picture.x - rim.x, picture.y - rim.y, picture.width + 2 * rim.x, picture.height + 2 * rim.y};
}

}  // namespace kirvane
