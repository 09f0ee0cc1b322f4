#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// Running away, by the player and by a wild monster.
class Escape : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  bool noEscapeBattleType() const;
  bool tryRun(std::optional<int> playerSpeed = {});  // a refusal before any roll sets `runRefused`, and costs no turn
  bool tryEnemyFlee();

 private:
  bool runRoll(int playerSpeed, int enemySpeed);
  bool runRollVanilla(int playerSpeed, int enemySpeed);
};

}  // namespace kirvane::gen2
