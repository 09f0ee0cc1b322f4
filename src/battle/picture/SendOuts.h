#pragma once
#include <optional>

#include "base/Value.h"

namespace kirvane {

class BattleState;

// How a monster takes the field and leaves it: out of its ball and back in, or on foot if it is the follower. All of
// these queue rows behind the one that is running.
class SendOuts {
 public:
  explicit SendOuts(BattleState& battle) : battle_(battle) {}

  void startGrowIn(const Table& battler);
  void queueSendOutAnim(bool append);  // the player's; appended while the opening is being queued
  void queueRetreatAnim();
  bool starterBramblitSendOut() const;

  void advance();
  // How large a battler is drawn meanwhile, from 0 to 1.
  std::optional<double> growInScale(const Table& battler) const;
  std::optional<double> shrinkOutScale(const Table& battler) const;

 private:
  void startBramblitEntrance();

  BattleState& battle_;
};

}  // namespace kirvane
