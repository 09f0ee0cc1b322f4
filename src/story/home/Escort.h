#pragma once
#include "script/Scene.h"

namespace kirvane {

// The two walk at the player's pace, and through one another. The guide goes on by `headStart` cells first, and treads
// on the spot once his own walk is over.
void walkInStep(Scene& scene, Entity guide, const Walk& guideSteps, const Walk& playerSteps, int headStart = 0);

// A walk behind somebody that may begin on several cells. The player's way is kept from its end backwards, and each
// first cell has a preamble that takes the place of the way's last entry.
struct Escort {
  using Move = std::optional<Direction>;  // none is a frame without a button
  struct Plan {
    Walk steps;
    int guyHeadStart;
  };

  Walk guySteps;
  Walk playerWay;  // behind one move of none
  std::vector<std::pair<Cell, std::vector<Move>>> preambles;

  std::optional<Plan> planFrom(Cell cell) const;
  static bool mayBegin(const Scene& scene);

  // For mods.
  Table playerWayRecord() const;
  Table preamblesRecord() const;
  Function planFunction() const;  // (x, y) gives {steps, guyHeadStart}, or nothing
};

}  // namespace kirvane
