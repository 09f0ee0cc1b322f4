/*
 * Answers with the machine's clock and time zone, or with a set moment read as UTC. The set moment
 * belongs to one thread: others keep the machine's time. Both ways end in the same conversion to
 * dates and times of day.
 */
#include "core/gen2/HostTime.h"

#include <ctime>
#include <optional>

#include "host/Clock.h"

namespace kirvane::gen2 {

namespace {

constexpr int FIRST_YEAR_OF_TM = 1900;
thread_local std::optional<int64_t> standingTime;

}  // namespace

int64_t HostTime::seconds() {
  return standingTime ? *standingTime : wallClockSeconds();
}

LocalTime HostTime::local(int64_t seconds) {
  const std::time_t moment = seconds;
  std::tm parts{};
  // A moment that cannot be converted gives the defaults, midnight of 1 January 1970.
  if (!(standingTime ? gmtime_r : localtime_r)(&moment, &parts)) return {};
  // Counted from the date itself, the days keep step with the weekday in every zone.
  const int64_t midnight = at(parts.tm_year + FIRST_YEAR_OF_TM, parts.tm_mon + 1, parts.tm_mday);
  // The division is exact, as midnight is a UTC one: 31 December 1969 gives -86400 / 86400 = -1.
  return {
      static_cast<int>(midnight / DAY), parts.tm_yday + 1, parts.tm_wday, parts.tm_hour, parts.tm_min, parts.tm_sec};
}

void HostTime::set(int64_t seconds) {
  standingTime = seconds;
}

void HostTime::release() {
  standingTime.reset();
}

int64_t HostTime::at(int year, int month, int day, int hour, int minute, int second) {
  std::tm parts{};
  parts.tm_year = year - FIRST_YEAR_OF_TM;
  parts.tm_mon = month - 1;
  parts.tm_mday = day;
  return timegm(&parts) + int64_t{hour} * HOUR + int64_t{minute} * MINUTE + second;
}

}  // namespace kirvane::gen2
