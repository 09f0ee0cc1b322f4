#pragma once
#include "script/Scene.h"

namespace kirvane {

// Cells that turn the player back with a line for as long as they are `blocked`.
struct StepGate {
  std::vector<Cell> coords;
  std::function<bool(const Scene&)> blocked;
  std::string text;
  Direction push;  // over a ledge, if there is one
};

// For PlaceScripts::onStep.
std::function<bool(Scene&, Cell)> stepGate(StepGate gate);

}  // namespace kirvane
