#pragma once
#include "base/Value.h"

namespace kirvane {

class BattleState;

// What the player sees of a battle at this moment, copied for mods.
class BattleSnapshot {
 public:
  explicit BattleSnapshot(const BattleState& battle);

  Table record() const;
  std::string signature() const;  // another one whenever a choice made on the record may no longer hold
  bool isControllable() const;

 private:
  const char* prompt() const;
  Table message() const;
  Table party() const;
  Table moves() const;
  Table items() const;
  Table mimicMoves() const;

  const BattleState& battle_;
  Table top_;
};

}  // namespace kirvane
