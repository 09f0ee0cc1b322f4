#pragma once
#include "battle/records/TurnAction.h"
#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// Puts a turn together once the player has decided.
class BattleTurn {
 public:
  explicit BattleTurn(BattleState& battle) : battle_(battle) {}

  void resolveTurn(const TurnAction& playerAction);
  void queueTurn(const TurnAction& playerAction, const TurnAction& enemyAction);  // once both are known
  void queueFreeMove();  // the player has spent the turn on something else: the enemy acts, and it ends
  void enemyActs();      // within a row
  void endOfTurn();

  TurnAction enemyAction();
  TurnAction vanillaEnemyAction();
  int aiUsesFor() const;
  bool playerMovesFirst(const TurnAction& playerAction, const TurnAction& enemyAction) const;

 private:
  std::optional<TurnAction> brainsChoice() const;
  bool isPossible(const Value& enemyAction) const;

  BattleState& battle_;
};

}  // namespace kirvane
