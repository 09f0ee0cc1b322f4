#pragma once

namespace kirvane {

class BattleState;

// The beeping while the player's monster is in the red.
class LowHealthAlarm {
 public:
  explicit LowHealthAlarm(BattleState& battle) : battle_(battle) {}
  bool lowHealthAlarmActive() const;  // whether it should sound in this frame
  void advance();
  void disable();  // after a victory: silent at once, and for the rest of the battle
  static void silence();

 private:
  BattleState& battle_;
};

}  // namespace kirvane
