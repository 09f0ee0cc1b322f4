#pragma once
#include <string>

namespace kirvane {

class BattleState;

// In the park nobody fights: the player throws a ball, bait or a rock, and the monster stays or flees.
class SafariTurns {
 public:
  explicit SafariTurns(BattleState& battle) : battle_(battle) {}

  void safariAction(const std::string& choice);  // "ball", "bait", "run", or else a rock
  void safariEnemyTurn();

 private:
  void throwBall();
  void throwBait();
  void throwRock();
  bool flees() const;
  void flee();

  BattleState& battle_;
};

}  // namespace kirvane
