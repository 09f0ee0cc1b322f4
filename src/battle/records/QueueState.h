#pragma once
#include "battle/records/QueueRow.h"

namespace kirvane {

// A battle's face as far as its queue goes: the rows, and what holds them up.
class QueueState : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;

  ListOf<QueueRow> rows() const { return ListOf<QueueRow>(get("queue"_n)); }
  Table ensureRows() { return ensure("queue"_n); }
  void dropAll() {  // also what is running
    set("queue"_n, make());
    for (const Name& running : {"current"_n, "waitFrames"_n, "waitingSound"_n, "draining"_n, "pendingHit"_n})
      set(running, {});
    animPlaying(false);
  }
  int nextInsert() const { return get("nextInsert"_n).integer(); }  // where the last inserted row stands
  void nextInsert(std::optional<int> position) { put("nextInsert"_n, position); }
  QueueRow current() const { return QueueRow(get("current"_n)); }  // the text that is typed or waits
  void current(const QueueRow& row) { set("current"_n, row); }
  QueueRow moveAnimRow() const { return QueueRow(get("moveAnimRow"_n)); }  // of the move that was just announced
  void moveAnimRow(const QueueRow& row) { set("moveAnimRow"_n, row); }

  bool waitingUI() const { return flag("waitingUI"_n); }
  void waitingUI(bool waiting) { mark("waitingUI"_n, waiting); }
  int waitFrames() const { return get("waitFrames"_n).integer(); }
  void waitFrames(std::optional<int> frames) { put("waitFrames"_n, frames); }
  bool holdsAFrame() { return countsDown("waitFrames"_n); }
  Value waitingSound() const { return get("waitingSound"_n); }
  void waitingSound(const Value& sound) { set("waitingSound"_n, sound); }
  bool draining() const { return flag("draining"_n); }
  void draining(bool draining) { mark("draining"_n, draining); }

  bool animPlaying() const { return flag("animPlaying"_n); }
  void animPlaying(bool playing) { set("animPlaying"_n, playing); }
  std::string animName() const { return get("animName"_n).text(); }
  bool animAttackerIsPlayer() const { return flag("animAttackerIsPlayer"_n); }
  void animation(std::string_view name, bool attackerIsPlayer) {
    set("animName"_n, name);
    set("animAttackerIsPlayer"_n, attackerIsPlayer);
  }
  Table pendingHit() const { return table("pendingHit"_n); }  // shown when the animation ends
  void pendingHit(const Table& hit) { set("pendingHit"_n, hit); }
};

}  // namespace kirvane
