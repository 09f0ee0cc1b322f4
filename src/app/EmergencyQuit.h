#pragma once

namespace kirvane {

// The way out for a player without a window to close: a chord of two buttons, held for a while.
class EmergencyQuit {
 public:
  static constexpr double HOLD = 5;  // seconds

  static bool chordHeld();              // on the keyboard or any controller
  bool due(bool held, double seconds);  // each frame; true once in a hold

 private:
  double heldFor_ = 0;
};

}  // namespace kirvane
