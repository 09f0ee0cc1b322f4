#pragma once
#include <cstdint>

namespace kirvane::gen2 {

enum Weekday { SUNDAY, MONDAY, TUESDAY, WEDNESDAY, THURSDAY, FRIDAY, SATURDAY };

// A moment as the player's calendar and clock show it.
struct LocalTime {
  int days = 0;       // dates since 1 January 1970
  int dayOfYear = 1;  // from 1
  int weekday = THURSDAY;
  int hour = 0, minute = 0, second = 0;
};

// The one place where the second generation's rules learn the time. Tests and driven runs set it: it then stands still
// until it is set again, and knows no time zone, so that they go the same way everywhere.
class HostTime {
 public:
  static constexpr int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;

  static int64_t seconds();  // since 1970
  static LocalTime local() { return local(seconds()); }
  static LocalTime local(int64_t seconds);

  static void set(int64_t seconds);
  static void pass(int64_t seconds) { set(HostTime::seconds() + seconds); }
  static void release();  // back to the machine's
  // What to set for a date and a time of day.
  static int64_t at(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
};

}  // namespace kirvane::gen2
