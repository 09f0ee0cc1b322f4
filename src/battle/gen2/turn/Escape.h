#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// Running away, by the player and by a wild monster.
class Escape : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  bool noEscapeBattleType() const;
  bool tryRun(std::optional<int> playerSpeed = {});  // a refusal before any roll sets `runRefused`, and costs no turn
  bool runRoll(int playerSpeed, int enemySpeed);
  bool runRollVanilla(int playerSpeed, int enemySpeed);

  bool tryEnemyFlee();
  bool enemyFled();  // always true
};

}  // namespace kirvane::gen2
