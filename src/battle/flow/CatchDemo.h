#pragma once

namespace kirvane {

class BattleState;

// Somebody shows the player how to catch. The menus work by themselves, and nothing of it is kept.
class CatchDemo {
 public:
  explicit CatchDemo(BattleState& battle) : battle_(battle) {}

  void stepMenu();
  void openOldManBag();
  void oldManThrow();

 private:
  BattleState& battle_;
};

}  // namespace kirvane
