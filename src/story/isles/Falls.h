#pragma once
#include "script/Scene.h"

namespace kirvane {

struct Fall {
  Cell hole;
  std::string floorBelow;
  Cell landing;
};

// For PlaceScripts::onStep: holes that the player drops through, facing as before.
std::function<bool(Scene&, Cell)> fallsThrough(std::vector<Fall> falls);

}  // namespace kirvane
