#pragma once
#include "core/gen2/ClockStamp.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The phone's block of the save: the numbers, the story's call that waits, and how long until somebody may ring.
class PhoneState : public Record {
 public:
  static constexpr int CONTACT_LIST_SIZE = 10;
  static constexpr std::array<int, 4> RECEIVE_CALL_DELAYS{20, 10, 5, 3};  // minutes, shorter each time nobody rang
  using List = std::array<int, CONTACT_LIST_SIZE>;                        // contact ids; 0 is an empty slot

  // Made, or brought into shape. The save has the numbers once more as the set `phoneContacts`: what was put only there
  // gets a slot now, and the set is made anew from the list.
  explicit PhoneState(Save save);

  List list() const { return listFrom(table("list"_n)); }
  void list(const List& ids);
  static List listFrom(const Table& slots);

  // One at a time, until its own script queues 0. Any number may be queued; only the story's ring.
  int specialCallVar() const { return get("specialCall"_n).integer(); }
  bool hasSpecialCall() const { return specialCallVar() != 0; }
  void queueSpecialCall(int id) { set("specialCall"_n, id); }
  void clearSpecialCall() { queueSpecialCall(0); }

  int timeCycles() const { return get("timeCycles"_n).integer(); }
  int delayMins() const { return get("delayMins"_n).integer(); }
  void initReceiveDelay(const ClockStamp& now);       // back to the longest: on each map, and after each call
  bool checkReceiveCallTimer(const ClockStamp& now);  // true when it has run out, and the next has begun

 private:
  void restartReceiveDelay(int cycles, const ClockStamp& now);
  bool checkReceiveCallDelay(const ClockStamp& now);
  Save save_;
};

}  // namespace kirvane::gen2
