#pragma once
#include "map/Entity.h"

namespace kirvane {

class OverworldController;

// What lies about on a map. Those that try a cell answer false when there is nothing.
class Finds {
 public:
  static void takeItemBall(OverworldController& world, const Entity& ball, const Function& onDone);
  static bool tryHiddenItem(OverworldController& world, Cell cell);
  static bool hasHiddenItemLeft(const OverworldController& world);
  static bool tryBookshelf(OverworldController& world, Cell cell);
};

}  // namespace kirvane
