#pragma once
#include "base/Value.h"

namespace kirvane {

class BattleState;

// The way out of a battle. It may stop for the scattered coins and for evolutions, and is then taken again.
class BattleEnding {
 public:
  explicit BattleEnding(BattleState& battle) : battle_(battle) {}

  void finish();
  void breakOff();         // off the stack at once, with neither transition nor `onFinish`
  void pay(double money);  // into the purse, at once
  void tellMods(bool skipped = false) const;
  Function handBack() const;  // calls `onFinish` with the result as it is now

 private:
  bool paysCoins();
  void leave();
  std::string outcome() const;

  BattleState& battle_;
  bool left_ = false;
};

}  // namespace kirvane
