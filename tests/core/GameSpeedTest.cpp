/*
 * Checks how any value is brought to a speed level, and how a cart can narrow the choice. The
 * allowed levels are shared by the whole program, so the fixture restores them after each test.
 */
#include "core/GameSpeed.h"

#include <gmock/gmock.h>

#include <limits>

namespace kirvane {
namespace {

struct GameSpeedTest : testing::Test {
  ~GameSpeedTest() override { GameSpeed::setAllowed({}); }
};

TEST_F(GameSpeedTest, AnyValueBecomesTheNearestLevel) {
  struct Case {
    Value value;
    int level;
  };
  // On a tie the lower level wins: 15 is as far from 10 as from 20, and 7 as far from 4 as from
  // 10. A large number goes to the top level, but infinity goes to 1.
  for (const Case& c :
       {Case{15, 10}, Case{62.5, 50}, Case{7, 4}, Case{0, 1}, Case{-5, 1}, Case{1000, 200}, Case{"20", 20},
        Case{"fast", 1}, Case{{}, 1}, Case{std::nan(""), 1}, Case{std::numeric_limits<double>::infinity(), 1}}) {
    SCOPED_TRACE(c.value.shown());
    EXPECT_EQ(GameSpeed::clamp(c.value), c.level);
  }
}

TEST_F(GameSpeedTest, CyclesRoundTheLevels) {
  EXPECT_EQ(GameSpeed::cycle(200), 1);
  EXPECT_EQ(GameSpeed::cycle(1, -1), 200);
  EXPECT_EQ(GameSpeed::cycle(7), 10);
  EXPECT_EQ(GameSpeed::cycle({}), 2);
}

TEST_F(GameSpeedTest, ACartNarrowsTheLevels) {
  GameSpeed::setAllowed(Table::list({200, 5, 1, 1}));
  EXPECT_THAT(GameSpeed::allowed(), testing::ElementsAre(1, 200));
  EXPECT_EQ(GameSpeed::cycle(200), 1);
  EXPECT_FALSE(GameSpeed::isLocked());
  GameSpeed::setAllowed(Table::list({2}));
  EXPECT_TRUE(GameSpeed::isLocked());
  EXPECT_EQ(GameSpeed::clamp(10), 2);
  EXPECT_EQ(GameSpeed::cycle(10), 2);
  // Neither 5 nor 7 is a level, and a list with nothing usable in it lifts the limit instead of
  // leaving no speed at all.
  GameSpeed::setAllowed(Table::list({5, 7}));
  EXPECT_EQ(GameSpeed::allowed().size(), 11u);
}

TEST_F(GameSpeedTest, NamesLevelsAndOptions) {
  EXPECT_EQ(GameSpeed::levelLabel({}), "NORMAL");
  EXPECT_EQ(GameSpeed::levelLabel(200), "200X");
  EXPECT_EQ(GameSpeed::levelLabel("2.5"), "2.5X");
  EXPECT_EQ(GameSpeed::optionKey("battle"), "speedBattle");
}

}  // namespace
}  // namespace kirvane
