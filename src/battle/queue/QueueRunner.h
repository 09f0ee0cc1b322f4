#pragma once
#include "battle/records/QueueRow.h"

namespace kirvane {

class BattleState;

// Plays the queue, a frame at a time, at the pace of the cartridge. It needs no rules.
class QueueRunner {
 public:
  explicit QueueRunner(BattleState& battle) : battle_(battle) {}

  bool updateQueue();  // false once nothing runs and no row is left

 private:
  bool isHeld();
  void advanceAnimation();
  void begin(const QueueRow& row);
  void beginAnimation(QueueRow row);
  bool startAnimPlayer(const QueueRow& row);
  void standIn(const QueueRow& row);
  void applyAnimEffects();
  void applyHit(const Table& hit);

  BattleState& battle_;
};

}  // namespace kirvane
