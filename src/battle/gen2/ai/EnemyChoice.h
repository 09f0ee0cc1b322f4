#pragma once
#include "battle/gen2/Battle.h"
#include "battle/gen2/ai/AiViews.h"

namespace kirvane::gen2 {

// What the enemy does with its turn. It chooses after a switch of the player, against the one that has come in.
class EnemyChoice : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  bool enemyTrySwitchOrItem();  // true when that was its turn
  std::string enemyMove();      // empty when it has nothing left
  std::string vanillaEnemyMove();

  SmartAiState smartAiState() const;
  int playerMatchupScore() const;  // below Ai::BASE_SWITCH_SCORE once the player has shown a move that tells
  struct HiddenPower {
    int power;
    const char* type;
  };
  static std::optional<HiddenPower> hiddenPower(const Monster& monster);

 private:
  bool trySwitch();
  bool tryItem();
  AiChoiceContext contextFor(const MoveList& pool, int flags) const;
  void describeEnemy(const SmartAiState& state) const;
  void describePlayer(const SmartAiState& state) const;
  void describePlayersMoves(const SmartAiState& state) const;
  int multiplier(const std::string& moveType, const Monster& defender) const;
  bool tellsOn(const BattleMove& move, const Monster& defender) const;
};

}  // namespace kirvane::gen2
