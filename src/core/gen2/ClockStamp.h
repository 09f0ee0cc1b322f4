#pragma once
#include "base/Value.h"
#include "core/gen2/HostTime.h"

namespace kirvane::gen2 {

// The host's time as the cartridge's timers keep it; setting the game's clock does not move it. Its days wrap after
// twenty weeks, so a clock that was wound back reads as a long leap ahead.
struct ClockStamp {
  static constexpr int DAY_WRAP = 140, HOUR_WRAP = 24;
  enum class Depth { day, hour, minute, second };  // the finest unit that counts

  int day = 0, hour = 0, minute = 0, second = 0;
  bool operator==(const ClockStamp&) const = default;

  static ClockStamp now(int64_t seconds = HostTime::seconds());
  int weekday() const;

  // As a save holds it. What the record lacks is 0.
  static ClockStamp read(const Table& record);
  Table writeTo(Table record, Depth depth = Depth::second) const;
};

struct Elapsed {
  int days = 0, hours = 0, minutes = 0, seconds = 0;
  bool operator==(const Elapsed&) const = default;
};

// Each unit borrows from the next and wraps. Those below the depth are left out: from 23:59 to 00:01 is a whole day.
Elapsed elapsedBetween(const ClockStamp& then, const ClockStamp& now, ClockStamp::Depth depth);
int daysBetween(int then, int now);  // 0 only for the same date, also where a save has it counted from 1970
// The same for a stamp of a save, which it moves up to now: a timer measures from its last poll.
Elapsed elapsedSince(const Table& stamp, const ClockStamp& now = ClockStamp::now(),
                     ClockStamp::Depth depth = ClockStamp::Depth::second);

}  // namespace kirvane::gen2
