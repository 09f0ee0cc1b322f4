#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What "readvar" and "writevar" reach, by the numbers of SCRIPT_VARIABLES.
class Variables {
 public:
  explicit Variables(World& world) : world_(world) {}

  std::optional<int> read(int variable) const;
  void write(int variable, int byte);  // one that only tells something stays as it is

  int takeBattleType() { return std::exchange(battleType_, 0); }  // it holds for one battle
  int timeOfDay() const;                                          // 0 morning, 1 day, 2 night, 3 darkness
  void newDay();

 private:
  World& world_;
  int battleType_ = 0;
};

consteval int scriptVariable(std::string_view name) {
  return numberNamed(SCRIPT_VARIABLES, name);
}

}  // namespace kirvane::gen2
