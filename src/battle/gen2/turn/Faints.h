#pragma once
#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// The only place where a faint is told, the gap is filled, and a battle is won or lost.
class Faints : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  // One sweep looks at the side of the player only when the enemy stands.
  enum class Found { nobody, enemyReplaced, playerMustChoose, battleOver };
  Found sweep();
  bool resolveFaints();  // sweeps until both sides are seen to; true when the battle is over

  void faintHappiness(const Monster& fallen);
  void printWinLossText(const std::string& result);
  Table awardPrizeMoney();  // absent without a save

 private:
  Found enemyFaints();
  Found playerFaints();
  void tellFaint(const Monster& monster, const std::string& prefix);
  void payWin();
};

}  // namespace kirvane::gen2
