/*
 * Checks that epoch seconds come out as text in the player's date and clock format, and as dashes
 * when the value is no usable moment.
 */
#include "base/text/DateTime.h"

#include <gtest/gtest.h>

#include <ctime>

#include "support/Lua.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

TEST(DateTime, FollowsThePlayersOptionsInLocalTime) {
  const TempVariable zone("TZ", "EAST-2"), locale("LC_ALL", "C");
  tzset();
  // With TZ two hours ahead of UTC this is 19:05:59.9, so rounding the fraction up instead of
  // dropping it would show 19:06.
  const double evening = 1787072759.9;
  for (const auto& [options, text] : std::vector<std::pair<std::string, std::string>>{
           {"nil", "18-08-2026 19:05"},
           {"{dateFormat = 'mdy', timeFormat = '12h'}", "08-18-2026 07:05 PM"},
           {"{dateFormat = 'ymd', timeFormat = 'other'}", "2026-08-18 19:05"}})
    EXPECT_EQ(DateTime::dateTime(literal(options), evening), text);
  EXPECT_EQ(DateTime::formatWithLocale(evening, "device", "device", "not installed").date, "18-08-2026");
}

TEST(DateTime, ShowsDashesForWhatIsNoMoment) {
  // A string of digits such as "12" is refused too.
  for (const Value& moment : Values{-1, std::nan(""), HUGE_VAL, 1e18, "12", Value()})
    EXPECT_EQ(DateTime::dateTime({}, moment), "----") << moment.shown();
}

}  // namespace
}  // namespace kirvane
