#pragma once
#include "map/Entity.h"

namespace kirvane {

class OverworldController;

// The A button in online play. Whatever only tells something runs here. All else is the server's, which has had the
// press as well and answers it in its own time.
class ServersTalk {
 public:
  static bool interact(OverworldController& world, const Entity& facedNpc);

 private:
  static bool isTold(const OverworldController& world, const std::string& textConstant, const Entity& npc);
};

}  // namespace kirvane
