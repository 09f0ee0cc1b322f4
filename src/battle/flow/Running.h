#pragma once
#include <string>
#include <vector>

namespace kirvane {

class BattleState;

// The commands RUN and ITEM.
class Running {
 public:
  explicit Running(BattleState& battle) : battle_(battle) {}

  void tryRun();
  bool runRoll(int playerSpeed, int enemySpeed);  // counts the attempt
  bool runRollVanilla(int playerSpeed, int enemySpeed) const;
  bool attempt(int playerSpeed);  // rolls, and queues what comes of it
  void getAway();

  void openItems();
  void itemUsed(const std::vector<std::string>& messages);
  void escapeByDoll();

 private:
  BattleState& battle_;
};

}  // namespace kirvane
