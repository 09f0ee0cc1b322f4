#pragma once
#include "base/Object.h"

namespace kirvane {
class Game;
}

namespace kirvane::gen2 {

// `mod.world` in a game of the second generation: the methods of world/WorldAPI.h. README.md tells where they differ.
class WorldAPI : public Object {
 public:
  WorldAPI(kirvane::Game& game, std::string modId);
  static const ObjectClass& type();

  const std::string& modId() const { return modId_; }

 private:
  std::string modId_;
};

}  // namespace kirvane::gen2
