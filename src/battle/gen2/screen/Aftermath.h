#pragma once
#include "battle/gen2/screen/BattleState.h"

namespace kirvane::gen2 {

// From the last event to the world: the party is its own again, and whoever has grown enough evolves.
class Aftermath : public BattleScreenPart {
 public:
  using BattleScreenPart::BattleScreenPart;
  std::string leave();  // gives the outcome

 private:
  void fadeOut();
  void evolve();
};

}  // namespace kirvane::gen2
