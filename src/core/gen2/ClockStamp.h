#pragma once
#include "base/Value.h"
#include "core/gen2/HostTime.h"

namespace kirvane::gen2 {

// The host's time as timers keep it; setting the game's clock does not move it.
struct ClockStamp {
  enum class Depth { day, hour, minute, second };  // the finest unit that counts

  int day = 0, hour = 0, minute = 0, second = 0;  // dates since 1 January 1970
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

// Units below the depth are left out: from 23:59 to 00:01 is a whole day. A clock that was set back has taken no time.
Elapsed elapsedBetween(const ClockStamp& then, const ClockStamp& now, ClockStamp::Depth depth);
int daysBetween(int then, int now);
// The same for a stamp of a save, which it moves to now: a timer measures from its last poll.
Elapsed elapsedSince(const Table& stamp, const ClockStamp& now = ClockStamp::now(),
                     ClockStamp::Depth depth = ClockStamp::Depth::second);

}  // namespace kirvane::gen2
