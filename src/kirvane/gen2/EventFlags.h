#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// What has happened in a playthrough, as numbered bits of the save's `events`. There is no second copy: world, scripts
// and rules all read and write the save. A number that no flag has reads as clear and cannot be set.
class EventFlags {
 public:
  static constexpr int COUNT = Save::EVENT_BYTES * 8;

  explicit EventFlags(Save save) : save_(std::move(save)) {}
  bool get(int flag) const { return isFlag(flag) && (byteOf(flag) & bitOf(flag)); }
  // A byte that falls back to 0 stays in the save, or the game would look as if it had never begun.
  void set(int flag, bool on = true) {
    if (isFlag(flag) && get(flag) != on) save_.block("events"_n).set(flag / 8, byteOf(flag) ^ bitOf(flag));
  }

 private:
  static bool isFlag(int flag) { return flag >= 0 && flag < COUNT; }
  static int bitOf(int flag) { return 1 << flag % 8; }
  int byteOf(int flag) const { return save_.table("events"_n).get(flag / 8).integer() & 0xFF; }
  Save save_;
};

}  // namespace kirvane::gen2
