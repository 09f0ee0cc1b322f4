/*
 * Turns host time into stamps with days from 0 to 139, keeps them in save records and measures the
 * time between two. Differences are taken modulo each unit's range, so none comes out negative. A
 * poll goes through elapsedSince, which must read the old stamp before it writes the new one over
 * it.
 */
#include "core/gen2/ClockStamp.h"

#include "base/Numbers.h"

namespace kirvane::gen2 {

using Depth = ClockStamp::Depth;

ClockStamp ClockStamp::now(int64_t seconds) {
  const LocalTime time = HostTime::local(seconds);
  return {flooredMod(time.days, DAY_WRAP), time.hour, time.minute, time.second};
}

int ClockStamp::weekday() const {
  // The wrap of 140 days is twenty whole weeks, so it keeps the weekday: day 3 gives (3 + 4) mod 7
  // = 0, a Sunday.
  return flooredMod(int64_t{day} + THURSDAY, 7);  // what 1 January 1970 was
}

ClockStamp ClockStamp::read(const Table& record) {
  return {record.get("day"_n).integer(), record.get("hour"_n).integer(), record.get("minute"_n).integer(),
          record.get("second"_n).integer()};
}

Table ClockStamp::writeTo(Table record, Depth depth) const {
  record.set("day"_n, day);
  if (depth >= Depth::hour) record.set("hour"_n, hour);
  if (depth >= Depth::minute) record.set("minute"_n, minute);
  if (depth >= Depth::second) record.set("second"_n, second);
  return record;
}

Elapsed elapsedBetween(const ClockStamp& then, const ClockStamp& now, Depth depth) {
  bool borrow = false;
  const auto subtract = [&borrow](int64_t later, int earlier, int wrap) {
    const int64_t difference = later - earlier - borrow;
    borrow = difference < 0;
    return flooredMod(difference, wrap);
  };
  Elapsed elapsed;
  // The finest unit goes first, since each call leaves its borrow to the next: 23:59 to 00:01 on
  // the next day gives 2 minutes, 0 hours and 0 days.
  if (depth >= Depth::second) elapsed.seconds = subtract(now.second, then.second, 60);
  if (depth >= Depth::minute) elapsed.minutes = subtract(now.minute, then.minute, 60);
  if (depth >= Depth::hour) elapsed.hours = subtract(now.hour, then.hour, ClockStamp::HOUR_WRAP);
  // A day of 20000 in a save and a wrapped one of 120 differ by 142 * 140, which gives 0.
  elapsed.days = subtract(now.day, then.day, ClockStamp::DAY_WRAP);
  return elapsed;
}

int daysBetween(int then, int now) {
  return elapsedBetween({.day = then}, {.day = now}, Depth::day).days;
}

Elapsed elapsedSince(const Table& stamp, const ClockStamp& now, Depth depth) {
  const Elapsed elapsed = elapsedBetween(ClockStamp::read(stamp), now, depth);
  now.writeTo(stamp, depth);
  return elapsed;
}

}  // namespace kirvane::gen2
