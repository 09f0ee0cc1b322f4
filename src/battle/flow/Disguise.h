#pragma once

namespace kirvane {

class BattleState;

// A wild monster that passes for a ghost.
class Disguise {
 public:
  explicit Disguise(BattleState& battle) : battle_(battle) {}

  void putOn();
  void queueScopeReveal();

 private:
  BattleState& battle_;
};

}  // namespace kirvane
