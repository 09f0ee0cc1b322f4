#pragma once

namespace kirvane {

class OverworldController;

// What follows a step of the player's own. An arrival and a scripted move are none.
class Steps {
 public:
  static void complete(OverworldController& world);
};

}  // namespace kirvane
