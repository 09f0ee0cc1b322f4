#pragma once

namespace kirvane {

class BattleState;

// The way out of a battle. It may stop for the scattered coins and for evolutions, and is then taken again.
class BattleEnding {
 public:
  explicit BattleEnding(BattleState& battle) : battle_(battle) {}

  void finish();
  void tellMods(bool skipped = false) const;

 private:
  bool paysCoins();
  void leave();

  BattleState& battle_;
};

}  // namespace kirvane
