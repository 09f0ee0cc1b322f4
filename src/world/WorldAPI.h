#pragma once
#include "base/Object.h"

namespace kirvane {

class Game;

// The overworld for mods, each of which gets one of these as `mod.world`. What can't be done now answers absent and the
// reason, "no overworld" before a map has been entered; it never raises for that. README.md lists the methods.
//
//   local here = mod.world:current()
//   mod.world:spawnNpc(here.mapId, {name = "GUIDE", sprite = "SPRITE_GIRL", x = here.x, y = here.y - 1})
class WorldAPI : public Object {
 public:
  WorldAPI(Game& game, std::string modId);

  const std::string& modId() const { return modId_; }

 private:
  std::string modId_;  // whose the people are that it brings, and whom its scripts are blamed on
};

}  // namespace kirvane
