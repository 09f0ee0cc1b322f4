#include "core/gen2/ClockStamp.h"

#include <algorithm>

#include "base/Numbers.h"

namespace kirvane::gen2 {

namespace {

using Depth = ClockStamp::Depth;

// Older saves count their days as the cartridge does, which begins anew after twenty weeks: such a day is the last one
// with its number.
constexpr int OLD_DAY_WRAP = 140;

int64_t fullDay(int stored, int today) {
  return stored < OLD_DAY_WRAP ? int64_t{today} - flooredMod(int64_t{today} - stored, OLD_DAY_WRAP) : stored;
}

int64_t secondsOf(int64_t day, const ClockStamp& stamp, Depth depth) {
  return day * HostTime::DAY + (depth >= Depth::hour ? stamp.hour * HostTime::HOUR : 0) +
         (depth >= Depth::minute ? stamp.minute * HostTime::MINUTE : 0) + (depth >= Depth::second ? stamp.second : 0);
}

}  // namespace

ClockStamp ClockStamp::now(int64_t seconds) {
  const LocalTime time = HostTime::local(seconds);
  return {time.days, time.hour, time.minute, time.second};
}

int ClockStamp::weekday() const {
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
  const int64_t gone =
      std::max<int64_t>(0, secondsOf(now.day, now, depth) - secondsOf(fullDay(then.day, now.day), then, depth));
  return {static_cast<int>(gone / HostTime::DAY), static_cast<int>(gone / HostTime::HOUR % 24),
          static_cast<int>(gone / HostTime::MINUTE % 60), static_cast<int>(gone % 60)};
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
