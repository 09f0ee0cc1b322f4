/*
 * Derives the game's time by adding offsets kept in the save's `rtc` record to the host's clock.
 * The setters store the difference to the host at that moment, and the getters add it again. A
 * time told by the server lies in a separate table keyed by save and goes before the offsets while
 * it is there. Weekdays that are set or asked for pass through noticeWeekday, which tells mods of
 * a change.
 */
#include "core/gen2/Clock.h"

#include "base/Numbers.h"
#include "base/Record.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

namespace {

constexpr const char* DAY_NAMES[] = {
    Strings::source("SUNDAY"),   Strings::source("MONDAY"), Strings::source("TUESDAY"), Strings::source("WEDNESDAY"),
    Strings::source("THURSDAY"), Strings::source("FRIDAY"), Strings::source("SATURDAY")};

class ClockRecord : public Record {
 public:
  using Record::Record;
  // For reading: a save without the record stays as it is, while madeIn creates one.
  static ClockRecord of(const Table& save) { return ClockRecord(save.get("rtc"_n)); }
  static ClockRecord madeIn(Table& save) { return ClockRecord(save.ensure("rtc"_n)); }

  // Setting the weekday alone does not count as setting the clock.
  bool isSet() const { return !get("startMinute"_n).absent(); }
  int64_t startMinute() const { return get("startMinute"_n).integer(); }
  void startMinute(int minutes) { set("startMinute"_n, minutes); }
  int64_t startDay() const { return get("startDay"_n).integer(); }
  void startDay(int days) { set("startDay"_n, days); }
  void dayOfWeek(int day) { set("dayOfWeek"_n, day); }
};

// The minute of the week, by save. An entry goes with its save.
Table& serverClocks() {
  static thread_local Table clocks = [] {
    Table weak = Table::make();
    // Weak keys, so that this table does not keep a save alive.
    weak.meta(Table::make({{"__mode"_n, "k"}}));
    return weak;
  }();
  return clocks;
}

std::optional<int> wholeBelow(const Value& value, int limit) {
  const int whole = value.integer(-1);
  // Refuses fractions such as 7.5 as well as what is no number, which became -1 above.
  return whole >= 0 && whole < limit && whole == value.number() ? std::optional(whole) : std::nullopt;
}

void noticeWeekday(int day, const char* reason) {
  static thread_local std::optional<int> lastSeen;
  // Forgotten while nobody listens, or a later listener would hear of a change from a stale day.
  if (!Runtime::wants("clock.day_changed"_n)) return lastSeen.reset();
  // Stored before the event goes out, so a listener that asks for the weekday does not set off the
  // same event again. The first day seen is just remembered.
  const std::optional<int> previous = std::exchange(lastSeen, day);
  if (previous && *previous != day)
    Runtime::emit("clock.day_changed"_n,
                  Table::make({{"day"_n, day}, {"previous"_n, *previous}, {"reason"_n, reason}}));
}

}  // namespace

int Clock::hostMinutes() {
  const LocalTime now = HostTime::local();
  return now.hour * 60 + now.minute;
}

bool Clock::setTime(Table save, int hour, int minute) {
  if (save.absent()) return false;
  const int wanted = flooredMod(hour, 24) * 60 + flooredMod(minute, 60);
  // With the host at 22:00 (1320) and 6:30 (390) wanted, -930 wraps to 510. minutes later adds
  // 1320 and 510 and wraps 1830 back to 390.
  ClockRecord::madeIn(save).startMinute(flooredMod(wanted - hostMinutes(), MINUTES_PER_DAY));
  return true;
}

bool Clock::setWeekday(Table save, int day) {
  if (save.absent()) return false;
  const int wanted = flooredMod(day, DAYS);
  ClockRecord record = ClockRecord::madeIn(save);
  record.startDay(flooredMod(wanted - hostWeekday(), DAYS));
  // The chosen day itself is stored too, but weekday computes from startDay.
  record.dayOfWeek(wanted);
  // Reported here, so that the change carries the reason "set" and the next call of weekday finds
  // nothing new.
  noticeWeekday(wanted, "set");
  return true;
}

bool Clock::isSet(const Table& save) {
  return ClockRecord::of(save).isSet();
}

int Clock::minutes(const Table& save) {
  if (const auto told = authoritative(save)) return told->hour * 60 + told->minute;
  return flooredMod(hostMinutes() + ClockRecord::of(save).startMinute(), MINUTES_PER_DAY);
}

int Clock::weekday(const Table& save) {
  const auto told = authoritative(save);
  const int day = told ? told->weekday : flooredMod(hostWeekday() + ClockRecord::of(save).startDay(), DAYS);
  noticeWeekday(day, "rollover");
  return day;
}

std::optional<std::string> Clock::weekdayName(int day) {
  // Takes 1 to 7, whereas weekday gives 0 to 6.
  if (day < 1 || day > DAYS) return std::nullopt;
  return Strings::get(DAY_NAMES[day - 1]);
}

std::string Clock::daytimeLabel(int hour) {
  return Strings::get(daytimeWord(clockDaytime(hour)));
}

bool Clock::setAuthoritative(const Table& save, const Table& value) {
  const auto weekday = wholeBelow(value.get("weekday"_n), DAYS), hour = wholeBelow(value.get("hour"_n), 24),
             minute = wholeBelow(value.get("minute"_n), 60);
  // Everything is checked before the table is touched.
  if (save.absent() || !weekday || !hour || !minute) return false;
  const Value word = value.get("time_of_day"_n);
  // The word may be left out, but one that contradicts the hour refuses the whole record.
  if (!word.absent() && word.text() != daytimeWord(clockDaytime(*hour))) return false;
  // Packed into one number: weekday 2 at 13:45 is 2880 + 780 + 45 = 3705, which authoritative
  // splits again.
  serverClocks().set(save, *weekday * MINUTES_PER_DAY + *hour * 60 + *minute);
  return true;
}

bool Clock::clearAuthoritative(const Table& save) {
  if (!save.absent()) serverClocks().set(save, {});
  return !save.absent();
}

std::optional<Clock::ServerTime> Clock::authoritative(const Table& save) {
  const int ofWeek = serverClocks().get(save).integer(-1);
  // 0 is a valid time, the first minute of weekday 0, so a missing entry reads as -1.
  if (ofWeek < 0) return std::nullopt;
  return ServerTime{ofWeek / MINUTES_PER_DAY, ofWeek % MINUTES_PER_DAY / 60, ofWeek % 60};
}

}  // namespace kirvane::gen2
