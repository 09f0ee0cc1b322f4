/*
 * Tests what a new day brings back. A poll of the daily timer clears the flags of the day, and the
 * fruit trees and the ball maker follow in their own ways: a tree bears again once the next visit
 * has cleared the list, while a ball is ready as soon as the flag is gone. Saves are spelled out
 * whole in several places, so a stray change shows as well.
 */
#include "systems/gen2/Daily.h"

#include "support/Overheard.h"
#include "support/TestGame.h"
#include "systems/gen2/Nuttels.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;

TEST(DailyReset, RunsOnceOnTheFirstPollOfAnotherDate) {
  // The columns are the timer before, today's date and whether the poll resets. A missing timer is
  // just started. A date that went back, or on from 139 to 0, counts as another day, and a timer
  // with two days left outlasts one.
  for (const auto& [timer, today, resets] : {std::tuple{"nil", 7, false},
                                             {"{ remaining = 1, day = 7 }", 7, false},
                                             {"{ remaining = 1, day = 7 }", 8, true},
                                             {"{ remaining = 1, day = 7 }", 10, true},
                                             {"{ remaining = 1, day = 7 }", 6, true},
                                             {"{ day = 139 }", 0, true},
                                             {"{ remaining = 2, day = 6 }", 7, false},
                                             {"{ remaining = 0, day = 7 }", 7, true}}) {
    const std::string flags =
        "engineFlags = { [78] = true, [79] = true, [92] = true, [93] = true }, dailyFlags = { a = 1 }";
    const Save save(literal("{ " + flags + ", dailyReset = " + timer + " }"));
    EXPECT_EQ(Daily::checkDailyResetTimer(save, {today}), resets) << timer;
    EXPECT_FALSE(Daily::checkDailyResetTimer(save, {today, 23})) << timer;
    // Flags 79 and 92 belong to the day and go, while their neighbours 78 and 93 must stay.
    const std::string after = resets ? "engineFlags = { [78] = true, [93] = true }, dailyFlags = {}" : flags;
    EXPECT_EQ(
        spelled(save),
        spelled(literal("{ " + after + ", dailyReset = { remaining = 1, day = " + std::to_string(today) + " } }")));
  }
}

TEST(FruitTree, BearsAgainAtTheFirstVisitAfterAReset) {
  const Save save(Table::make());
  EXPECT_TRUE(FruitTrees::tryResetFruitTrees(save));
  EXPECT_EQ(FruitTrees::pickTree(save, 17), "RED_NUTTEL");
  EXPECT_FALSE(FruitTrees::tryResetFruitTrees(save));
  for (int bare : {17, 0, 31}) EXPECT_FALSE(FruitTrees::pickTree(save, bare)) << bare;
  EXPECT_EQ(spelled(save.get("fruitTrees"_n)), spelled(literal("{ [17] = true }")));

  // The reset only allows the trees to bear: 17 stays picked until tryResetFruitTrees() clears the
  // list.
  Daily::dailyReset(save);
  EXPECT_TRUE(FruitTrees::treePicked(save, 17));
  EXPECT_TRUE(FruitTrees::tryResetFruitTrees(save));
  EXPECT_FALSE(FruitTrees::treePicked(save, 17));
}

class BallMaker : public testing::Test {
 protected:
  Nuttels nuttels{Table()};
  Save save{literal("{ inventory = { PINK_NUTTEL = 1, RED_NUTTEL = 2, BLUE_NUTTEL = 0, POTION = 1 } }")};
};

TEST_F(BallMaker, ListsTheFruitInHisOwnOrder) {
  EXPECT_THAT(nuttels.bagList(save.inventory()), ElementsAre("RED_NUTTEL", "PINK_NUTTEL"));
  EXPECT_EQ(nuttels.select(save.inventory(), 2), "PINK_NUTTEL");
  EXPECT_FALSE(nuttels.select(save.inventory(), 3) || nuttels.select(save.inventory(), 0) || nuttels.select({}, 1));
  EXPECT_FALSE(nuttels.give(save, "POTION") || nuttels.give(save, "BLUE_NUTTEL") || nuttels.give({}, "RED_NUTTEL"));
  EXPECT_FALSE(nuttels.pending(save) || Nuttels::isWorking(save));
}

TEST_F(BallMaker, HandsBackOneBallAtATimeAfterTheReset) {
  TestGame game;
  const Overheard converted(*game.events, "nuttel.converted");
  EXPECT_EQ(nuttels.give(save, "PINK_NUTTEL"), "LOVE_BALL");
  nuttels.give(save, "RED_NUTTEL");
  // Events are kept eight to a number. 600 is bit 0 of entry 75 and 606 is bit 6, so the entry
  // holds 1 + 64 = 65. Flag 79 keeps the balls back until the reset, and a fruit whose count runs
  // out leaves the bag.
  EXPECT_EQ(spelled(save), spelled(literal("{ inventory = { RED_NUTTEL = 1, BLUE_NUTTEL = 0, POTION = 1 },"
                                           "  events = { [75] = 65 }, engineFlags = { [79] = true } }")));
  EXPECT_FALSE(nuttels.readyBall(save) || nuttels.collect(save));

  Daily::dailyReset(save);
  EXPECT_EQ(nuttels.readyBall(save), "LEVEL_BALL");
  // One ball for each call, in the order of his list: the red fruit's comes first although the
  // pink one was given before it.
  EXPECT_TRUE(nuttels.collect(save) && nuttels.collect(save) && !nuttels.collect(save));
  EXPECT_EQ(converted.payloads(), Overheard::written({"{ nuttel = 'RED_NUTTEL', ball = 'LEVEL_BALL', event = 600 }",
                                                      "{ nuttel = 'PINK_NUTTEL', ball = 'LOVE_BALL', event = 606 }"}));
}

TEST_F(BallMaker, KnowsOnlyTheMergedRowsWhereThereAreSome) {
  const Nuttels merged(literal(R"({ gen2Nuttels = {
    a = { nuttel = 'PLUM', ball = 'ODD_BALL', index = 2 }, b = { nuttel = 'FIG', ball = 'ODD_BALL', index = 2 },
    c = { nuttel = 'YAM', ball = 'FAST_BALL' }, d = { nuttel = 'PEA' }, e = 5 } })"));
  // YAM has no index and comes first; FIG and PLUM share one and go by name, not by their keys.
  // PEA has no ball, and RED_NUTTEL is not among the merged rows, so neither is listed.
  EXPECT_THAT(merged.bagList(literal("{ PLUM = 1, FIG = 1, YAM = 1, PEA = 1, RED_NUTTEL = 1 }")),
              ElementsAre("YAM", "FIG", "PLUM"));
  EXPECT_EQ(merged.nuttelFor("ODD_BALL"), "PLUM");
  // An empty merged table means no fruit at all and does not bring the built-in list back.
  EXPECT_TRUE(Nuttels(literal("{ gen2Nuttels = {} }")).rows().empty());
}

}  // namespace
}  // namespace kirvane::gen2
