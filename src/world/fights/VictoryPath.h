#pragma once
#include "battle/Victories.h"

namespace kirvane {

class OverworldController;
class Sequence;

// Pays what a victory's record holds.
struct VictoryPath {
  // Its flags, what it hides, and the badge. False, and nothing, without a record or when that was paid before.
  static bool grant(OverworldController& world, const VictoryRecord& record);
  // What is said then, and the machine.
  static void announce(OverworldController& world, Sequence& then, const VictoryRecord& record, bool dialogueShown);
  static void offerGymTm(OverworldController& world, const VictoryRecord& record, const Function& onDone);
};

}  // namespace kirvane
