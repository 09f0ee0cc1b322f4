#pragma once
#include "map/Entity.h"

namespace kirvane {

class OverworldController;

// The counter of a healing house, which is also where the player wakes after a blackout from then on.
class Nurse {
 public:
  static void welcome(OverworldController& world, const Entity& nurse, const Function& onDone);
  // One step of the machine, while the overworld's `healAnim` says that it works.
  static void runMachine(OverworldController& world);
};

}  // namespace kirvane
