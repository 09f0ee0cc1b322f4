#pragma once
#include "battle/moves/AiClass.h"
#include "battle/records/TurnAction.h"
#include "kirvane/rules/BattleLines.h"

namespace kirvane {

// What the enemy does when it is free to choose. An absent action is none.
struct TrainerAI {
  static AiClass classFor(const BattleBasics& battle);  // absent without a trainer, or for a class that only fights
  static TurnAction classAction(const BattleBasics& battle);                        // an item or a switch
  static TurnAction switchAction(const BattleBasics& battle);                       // to the first that can take over
  static BattleLines useItem(const BattleBasics& battle, const std::string& item);  // ready to be shown

  // One of the battler's own slots, or the last resort. Wild monsters pick blindly, trainers by their layers.
  static TurnAction chooseMove(Battler battler, const Rng& rng = {}, const BattleBasics& battle = {});
};

}  // namespace kirvane
