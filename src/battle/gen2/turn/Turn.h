#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// One turn, from the choice of the player to its last faint.
class Turn : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  // Gives all that is queued, also from before the turn. Answer its questions before the next one.
  BattleEvents takeTurn(const BattleAction& action);

 private:
  struct Choices {
    BattleAction action;
    std::string kind;  // a switch and a failed escape have become BattleAction::SKIP
    bool enemyIsDone = false;
    std::string enemyMove{};
  };
  void runTurn(const BattleAction& action);
  bool actAtOnce(Choices& choices);  // false when there is no turn after all
  void tellStarted(const Choices& choices);
  Camp firstMover(const Choices& choices);
  void playerAttack(const Choices& choices);
  void enemyAttack(const Choices& choices);
  bool stoppedByDisable(const Monster& monster, const std::string& move);
};

}  // namespace kirvane::gen2
