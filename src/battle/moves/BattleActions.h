#pragma once
#include "battle/records/TurnAction.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

class BattleState;

// One side's part of a turn: whether it gets to act at all, and what it does then. It runs within a row of the queue,
// and inserts what is to be seen behind that row.
class BattleActions {
 public:
  explicit BattleActions(BattleState& battle) : battle_(battle) {}

  void executeAction(const Battler& user, const Battler& target, const TurnAction& action);

  // Both queue what the checks before a move have found, and are true when the turn is lost.
  bool statusInterrupt(const Battler& user, const Battler& target, const std::optional<std::string>& selectedMoveId);
  bool preRechargeChecks(const Battler& user, const Battler& target);

  // Ends whatever it was in the middle of. Only a blow of its own brings it back within reach.
  void clearVolatiles(Battler user, bool selfHit);

 private:
  void dispatch(Battler user, const Battler& target, const TurnAction& action);
  void useItem(const std::string& item);
  void switchEnemy(int position);
  void recharge(Battler user, const Battler& target);
  void comeBack(Battler user);
  void sayStatusMsg(const Battler& user, const MoveCheck::Line& line);
  void statusOnomatopoeia(const Battler& user, bool asleep);
  void hitItself(const Battler& user, const Battler& opponent);

  BattleState& battle_;
};

}  // namespace kirvane
