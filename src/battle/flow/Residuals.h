#pragma once
#include "battle/records/BattleSide.h"
#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// What wears monsters down between moves: poison, burns and seeds, and whatever mods have hung on the field.
class Residuals {
 public:
  explicit Residuals(BattleState& battle) : battle_(battle) {}

  // Under the rules that take it right after a battler's own action.
  void residualFor(const Battler& battler, const Battler& opponent);
  void queueResidual(const Battler& battler, const Battler& opponent);

  // At the end of a turn.
  void sweep();
  void applyFieldResiduals();
  void tickTokens();
  void faintTheUnnoticed();

 private:
  void suffer(Battler battler, const Battler& opponent, bool animated);
  Table residualContext() const;
  void tick(const TokenHolder& holder);

  BattleState& battle_;
};

}  // namespace kirvane
