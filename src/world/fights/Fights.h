#pragma once
#include <functional>

#include "base/Value.h"

namespace kirvane {

class BattleState;
class OverworldController;
template <class T>
class Held;

// The way from the map into any battle, and back.
class Fights {
 public:
  explicit Fights(OverworldController& world) : world_(world) {}

  bool canFight() const;  // nothing attacks a player who has nobody to send out
  bool isDungeon() const;
  void pushBattle(const Table& battle);
  void afterBattle(const std::string& result, const Table& battle);
  void blackOut();  // to where the party was last healed, with half the money
  bool restoreBattleContinuation(const Table& battle, const Table& origin);

  // Builds a battle and pushes it; `onEnd(result, battle)` comes when it is gone. One that cannot be built is logged,
  // and gives false.
  bool begin(const std::function<Held<BattleState>()>& build, const Table& origin, const Function& onEnd);

 private:
  OverworldController& world_;
};

}  // namespace kirvane
