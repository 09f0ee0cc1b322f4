/*
 * Checks how option rows fit into little room: long text runs through a window of a few
 * characters, and a list scrolls beneath its cursor. Marquee::at is a plain function of time,
 * whereas Marquee::scroll remembers a key and its starting time between calls, so the order of
 * those calls matters.
 */
#include "ui/widgets/OptionRows.h"

#include "support/WidgetTest.h"
#include "ui/widgets/Marquee.h"

namespace kirvane {
namespace {

TEST(Marquee, RestsStepsByCharactersAndRestsAgain) {
  // Seven characters in a window of three leave four shifts. The text rests until 1.25, shifts
  // every 0.25 and reaches the end at 2.0; at 3.0 the round begins again, so 4.25 looks like 1.25.
  for (const auto& [seconds, shown] : {std::pair{0.0, "é♂c"},
                                       {1.24, "é♂c"},
                                       {1.25, "♂cd"},
                                       {1.75, "déf"},
                                       {2.0, "éfg"},
                                       {2.99, "éfg"},
                                       {3.0, "é♂c"},
                                       {4.25, "♂cd"}})
    EXPECT_EQ(Marquee::at("é♂cdéfg", 3, seconds), shown) << seconds;
  EXPECT_EQ(Marquee::at("ééé", 3, 1.5), "ééé");
  EXPECT_EQ(Marquee::clip("é♂c", 2), "é♂");
}

TEST(Marquee, StartsAgainOnlyForALongTextUnderANewKey) {
  EXPECT_EQ(Marquee::scroll("abcdef", 3, "first", 100), "abc");
  EXPECT_EQ(Marquee::scroll("xyz", 3, "short", 101), "xyz");
  // The short text in between did not take over the key, so "first" is still 1.25 seconds old and
  // has shifted by one.
  EXPECT_EQ(Marquee::scroll("abcdef", 3, "first", 101.25), "bcd");
  EXPECT_EQ(Marquee::scroll("12345", 3, "first", 101.25), "234");
  EXPECT_EQ(Marquee::scroll("abcdef", 3, "second", 101.5), "abc");
}

TEST(OptionRows, ScrollNoFurtherThanTheCursorNeeds) {
  struct Case {
    int index, scroll, total, expected;
  };
  // Four rows are in view. The bottom entry at 11 lies below the ten rows and does not scroll, so
  // the offset stops at 10 - 4 = 6.
  for (const Case& c : {Case{11, 0, 10, 6}, Case{4, 4, 10, 3}, Case{5, 0, 10, 1}, Case{4, 2, 10, 2}, Case{3, 0, 2, 0}})
    EXPECT_EQ(OptionRows::clampScroll(c.index, c.scroll, c.total, c.total + 1), c.expected) << c.index;
}

using OptionPage = WidgetTest;

TEST_F(OptionPage, LooksAsItShould) {
  const Table rows = record(R"({label = 'NAME', value = function(game) return game.save.player.name end},
      {label = 'A LABEL THAT IS TOO LONG', value = function() return 'AND SO IS ITS VALUé' end},
      {label = 'NO VALUE'}, {value = function() return 7 end}, {label = 'LAST'})");
  const auto page = [&](int index, int scroll, const std::optional<std::string>& bottom) {
    return TestWindow::draw([&] { OptionRows::draw(game, rows, index, scroll, bottom, 6); });
  };
  EXPECT_TRUE(looksLike(sheetOf({page(1, 0, "CANCEL"), page(6, 1, "CANCEL"), page(6, 1, {})}), "ui/option-rows"));
}

}  // namespace
}  // namespace kirvane
