#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Method.h"
#include "kirvane/Monster.h"

namespace kirvane {

// What the bag and its items ask of a battle; they read it through BattleBasics. The battle's screen derives from this
// as well, and passes its own face as the option `battle`.
class RunningBattle {
 public:
  static RunningBattle* of(const Value& face) { return objectOf<RunningBattle>(face); }  // null in the field

  virtual void revived(const Monster& member) = 0;  // it shares the experience again

  // Asked before a ball is spent: the line that says why none may be thrown now, such as that a catch would find no
  // room.
  virtual std::optional<std::string> ballRefusal() const = 0;
  // Each comes after the bag has closed and its messages were read.
  virtual void throwBall(const std::string& ball) = 0;
  virtual void itemUsed(const std::vector<std::string>& messages) = 0;
  virtual void escapeByDoll() = 0;

 protected:
  ~RunningBattle() = default;
};

}  // namespace kirvane
