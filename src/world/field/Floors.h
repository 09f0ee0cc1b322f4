#pragma once
#include "core/Cell.h"

namespace kirvane {

class OverworldController;

// Cells that do something to whoever steps on them. Those that check answer true when they take the step.
struct Floors {
  static bool checkSpinner(OverworldController& world);        // arrows that carry the player off
  static bool checkWavrelCurrent(OverworldController& world);  // on arrival as well
  static bool hasCurrent(const OverworldController& world, Cell cell);
  static bool checkBadgeGate(OverworldController& world);  // a guard who wants to see a badge
  // A cycling road's first cells put the player on the bicycle, and `forcedBike` holds until a map that is no such
  // road.
  static void keepCyclingRules(OverworldController& world);
};

}  // namespace kirvane
