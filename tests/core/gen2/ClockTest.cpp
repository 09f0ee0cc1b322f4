/*
 * Checks the game clock, which is stored as an offset from the host's time, and the stamps that
 * measure elapsed time. Most clock tests set a time or weekday in a save, move the pretended host
 * time on and read the clock again. A server's time overrides this for one save without being
 * written into it. The stamps keep a day that wraps at 140 next to the time of day, and measuring
 * also updates the stored stamp.
 */
#include "core/gen2/Clock.h"

#include "core/Strings.h"
#include "core/gen2/ClockStamp.h"
#include "support/Overheard.h"
#include "support/TempFolder.h"
#include "support/TempTime.h"
#include "support/TestGame.h"

namespace kirvane::gen2 {
namespace {

using Depth = ClockStamp::Depth;

class GameClock : public testing::Test {
 protected:
  TempTime time{HostTime::at(2024, 3, 8, 22, 30)};  // a Friday
  Table save = Table::make();
};

TEST_F(GameClock, ReadsTheHostUntilItIsSetAndThenRunsAlongWithIt) {
  EXPECT_FALSE(Clock::isSet(save));
  EXPECT_EQ(Clock::minutes(save), 22 * 60 + 30);
  EXPECT_EQ(Clock::minutes(Table()), 22 * 60 + 30);
  EXPECT_EQ(Clock::minutes(literal("{ rtc = { startMinute = 'soon' } }")), 22 * 60 + 30);

  ASSERT_TRUE(Clock::setTime(save, 10, 0));
  EXPECT_TRUE(Clock::isSet(save));
  // The offset is 600 - 1350 + 1440 = 690 minutes. After 150 minutes the host shows 1:00, and 60 +
  // 690 = 750 is 12:30.
  EXPECT_EQ(spelled(save), spelled(literal("{ rtc = { startMinute = 690 } }")));
  HostTime::pass(150 * HostTime::MINUTE);
  EXPECT_EQ(std::pair(Clock::hour(save), Clock::minute(save)), std::pair(12, 30));
  EXPECT_FALSE(Clock::setTime(Table(), 10, 0));
}

TEST_F(GameClock, HourAndMinuteWrapEachByItself) {
  // Nothing is carried over: 24:60 becomes 0:00 rather than 1:00, and 3:75 becomes 3:15.
  for (const auto& [hour, minute, wanted] : {std::tuple{24, 60, 0}, {-1, 0, 23 * 60}, {3, 75, 3 * 60 + 15}}) {
    Clock::setTime(save, hour, minute);
    EXPECT_EQ(Clock::minutes(save), wanted) << hour << ":" << minute;
  }
}

TEST_F(GameClock, TheWeekdayTurnsWithTheHostsDate) {
  Clock::setTime(save, 23, 59);
  // 10 wraps to 3, Wednesday, and is stored with the host's weekday, 5 for Friday. The weekday
  // then follows the host's midnight, not the game's: 89 minutes later the game clock is past its
  // own midnight, but it is Wednesday until the host's date changes.
  Clock::setWeekday(save, 10);
  EXPECT_EQ(spelled(save), spelled(literal("{ rtc = { startMinute = 89, startDay = 5, dayOfWeek = 3 } }")));
  HostTime::pass(89 * HostTime::MINUTE);
  EXPECT_EQ(Clock::weekday(save), WEDNESDAY);
  HostTime::pass(HostTime::MINUTE);
  EXPECT_EQ(Clock::weekday(save), THURSDAY);
}

TEST_F(GameClock, ModsHearOfANewDayOnlyAfterTheyHaveSeenOne) {
  TestGame game;
  // This Friday was read before anyone listened, so the step to Saturday brings no event and
  // merely sets the day to compare with. Sunday is then reported as a rollover. Setting Sunday on
  // a Sunday is silent, and setting Tuesday reports at once.
  Clock::weekday(save);
  const Overheard heard(*game.events, "clock.day_changed");
  HostTime::pass(HostTime::DAY);
  Clock::weekday(save);
  HostTime::pass(HostTime::DAY);
  Clock::weekday(save);
  Clock::setWeekday(save, SUNDAY);
  Clock::setWeekday(save, TUESDAY);
  EXPECT_EQ(heard.payloads(), Overheard::written({"{ day = 0, previous = 6, reason = 'rollover' }",
                                                  "{ day = 2, previous = 0, reason = 'set' }"}));
}

TEST_F(GameClock, AServersTimeStandsUntilABetterOneComes) {
  ASSERT_TRUE(Clock::setAuthoritative(save, literal("{ weekday = 3, hour = 9, minute = 5, time_of_day = 'MORN' }")));
  // A time is refused whole if a field is missing, fractional or out of range, or if the named
  // time of day does not fit the hour, as 10 is already DAY. The earlier time stays in force.
  for (const char* refused :
       {"{ weekday = 7, hour = 9, minute = 5 }", "{ weekday = 1, hour = 24, minute = 5 }",
        "{ weekday = 1, hour = 9, minute = 60 }", "{ weekday = 1, hour = 9.5, minute = 0 }", "{ hour = 9, minute = 0 }",
        "{ weekday = 1, hour = 10, minute = 0, time_of_day = 'MORN' }", "nil"})
    EXPECT_FALSE(Clock::setAuthoritative(save, literal(refused))) << refused;
  HostTime::pass(HostTime::DAY + HostTime::HOUR);
  EXPECT_EQ(Clock::authoritative(save), (Clock::ServerTime{3, 9, 5}));
  EXPECT_EQ(Clock::minutes(save), 545);
  EXPECT_EQ(Clock::weekday(save), WEDNESDAY);
  EXPECT_TRUE(save.empty());
  EXPECT_EQ(Clock::hour(Table::make()), 23) << "another save";

  Clock::clearAuthoritative(save);
  EXPECT_EQ(Clock::hour(save), 23);
}

TEST_F(GameClock, NamesAreTranslatedWhenTheyAreAskedFor) {
  std::string day;
  for (int hour : {0, 3, 4, 9, 10, 17, 18, 23}) day += Clock::daytimeLabel(hour) + " ";
  EXPECT_EQ(day, "NITE NITE MORN MORN DAY DAY NITE NITE ");
  Strings::load(literal("{ strings = { SUNDAY = 'SONNTAG', NITE = 'NACHT' } }"));
  EXPECT_EQ(Clock::weekdayName(1), "SONNTAG");
  EXPECT_EQ(Clock::daytimeLabel(2), "NACHT");
  Strings::load({});
  EXPECT_EQ(Clock::weekdayName(7), "SATURDAY");
  // Names count from 1 for Sunday to 7 for Saturday, one more than the number weekday() gives;
  // other numbers have no name.
  EXPECT_FALSE(Clock::weekdayName(0) || Clock::weekdayName(8));
}

TEST(ClockStamps, CountDatesInTwentyWeeks) {
  const TempTime time;
  // 1 January 2024 is day 19723 since 1970, and 19723 - 140 * 140 = 123. As 140 is a multiple of
  // 7, the wrapped day still tells the weekday: 123 % 7 = 4 days after Thursday is Monday.
  for (const auto& [year, month, date, day, weekday] : {std::tuple{1970, 1, 1, 0, THURSDAY},
                                                        {2024, 1, 1, 123, MONDAY},
                                                        {2024, 3, 9, 51, SATURDAY},
                                                        {2025, 6, 15, 94, SUNDAY}}) {
    const ClockStamp stamp = ClockStamp::now(HostTime::at(year, month, date, 23, 59, 58));
    EXPECT_EQ(stamp, (ClockStamp{day, 23, 59, 58}));
    EXPECT_EQ(stamp.weekday(), weekday);
  }
}

TEST(ClockStamps, FollowTheDateOfThePlayersZone) {
  // In TZ the sign is reversed: EAST-14 is 14 hours ahead of UTC, so 11:00 becomes 1:00 on the
  // next day.
  for (const auto& [zone, wanted] : {std::pair{"EAST-14", ClockStamp{124, 1}}, {"WEST+12", {122, 23}}}) {
    const TempVariable set("TZ", zone);
    tzset();
    EXPECT_EQ(ClockStamp::now(HostTime::at(2024, 1, 1, 11)), wanted) << zone;
  }
  // The variable has its old value back by now, but the C library has to be told to read it again.
  tzset();
}

TEST(ClockStamps, ElapsedTimeBorrowsAndWraps) {
  const struct {
    ClockStamp then, now;
    Depth depth;
    Elapsed wanted;
    ClockStamp after;
  } cases[] = {
      {{5, 10, 30, 50}, {5, 10, 31, 10}, Depth::second, {0, 0, 0, 20}, {5, 10, 31, 10}},
      {{5, 23, 59, 59}, {6, 0, 0, 0}, Depth::second, {0, 0, 0, 1}, {6, 0, 0, 0}},
      {{5, 10, 50, 59}, {5, 11, 10, 0}, Depth::minute, {0, 0, 20, 0}, {5, 11, 10, 59}},
      {{10, 15, 1, 2}, {10, 14, 3, 4}, Depth::hour, {139, 23, 0, 0}, {10, 14, 1, 2}},
      {{139, 23, 59, 1}, {0, 0, 1, 2}, Depth::day, {1, 0, 0, 0}, {0, 23, 59, 1}},
      {{19723, 9, 0, 0}, {123, 10, 0, 0}, Depth::hour, {0, 1, 0, 0}, {123, 10, 0, 0}},  // as some saves have it
  };
  // Units finer than the depth are neither counted nor stored: the minute case keeps its 59
  // seconds. From 15 to 14 o'clock on the same day borrows a day and wraps to 139 days and 23
  // hours. Day 19723 is taken as 123.
  for (const auto& [then, now, depth, wanted, after] : cases) {
    const Table stored = then.writeTo(Table::make());
    EXPECT_EQ(elapsedSince(stored, now, depth), wanted) << spelled(stored);
    EXPECT_EQ(ClockStamp::read(stored), after) << spelled(stored);
  }
}

}  // namespace
}  // namespace kirvane::gen2
