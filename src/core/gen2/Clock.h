#pragma once
#include "base/Value.h"
#include "core/gen2/Daytime.h"
#include "core/gen2/HostTime.h"

namespace kirvane::gen2 {

// The game's time of day and weekday. A save holds no time, only how far it is ahead of the host's, so it runs on while
// nobody plays. Without a save it is the host's own. Timers do not ask here: see ClockStamp.h.
class Clock {
 public:
  static constexpr int MINUTES_PER_DAY = 24 * 60, DAYS = 7;
  static constexpr int DEFAULT_HOUR = 10, DEFAULT_MINUTE = 0;  // of a new game, until the player is asked

  static int hostMinutes();  // of the day
  static int hostWeekday() { return HostTime::local().weekday; }

  // False without a save. Hour and minute each wrap by themselves.
  static bool setTime(Table save, int hour, int minute);
  static bool setWeekday(Table save, int day);
  static bool isSet(const Table& save);

  static int minutes(const Table& save);  // of the day
  static int hour(const Table& save) { return minutes(save) / 60; }
  static int minute(const Table& save) { return minutes(save) % 60; }
  static Daytime daytime(const Table& save) { return clockDaytime(hour(save)); }
  // It turns with the host's date, not at the game's midnight. Mods hear of a new day only through this.
  static int weekday(const Table& save);

  // As the player reads them.
  static std::optional<std::string> weekdayName(int day);  // from 1, Sunday
  static std::string daytimeLabel(int hour);

  // In online play the server tells the time, as {weekday, hour, minute, time_of_day}. It stands still until the next
  // one, and is never written into the save. One that is refused leaves the last in force.
  struct ServerTime {
    int weekday, hour, minute;
    bool operator==(const ServerTime&) const = default;
  };
  static bool setAuthoritative(const Table& save, const Table& value);
  static bool clearAuthoritative(const Table& save);
  static std::optional<ServerTime> authoritative(const Table& save);
};

}  // namespace kirvane::gen2
