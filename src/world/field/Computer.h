#pragma once
#include "base/Value.h"
#include "core/Cell.h"

namespace kirvane {

class OverworldController;

// The computers that keep monsters and items. The player's own keeps only items.
class Computer {
 public:
  static bool tryAt(OverworldController& world, Cell cell);  // false unless the player stands before one there
  static void turnOn(OverworldController& world, const Function& onDone);
};

}  // namespace kirvane
