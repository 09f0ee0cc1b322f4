#pragma once

namespace kirvane {

class OverworldController;
class Scene;

// The counter of a healing house, which is also where the player wakes after a blackout from then on.
class Nurse {
 public:
  static void welcome(Scene& scene);
  // One step of the machine, while the overworld's `healAnim` says that it works.
  static void runMachine(OverworldController& world);
};

}  // namespace kirvane
