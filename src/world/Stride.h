#pragma once
#include "map/Entity.h"

namespace kirvane {

// The way from one cell to the next, logic step by logic step. Whether it is allowed is for others to say.
class Stride {
 public:
  // Over 0 cells it is a step on the spot, over 2 a hop.
  static void begin(Entity entity, Direction direction, int cells = 1);
  static bool advance(Entity entity);         // true when it has arrived
  static void tread(Entity entity);           // only the feet move, as against a wall
  static void shift(Entity entity, Cell by);  // into the cells of another map, without a break in its step
};

}  // namespace kirvane
