/*
 * Checks what an induction records and what the next continue makes of it. Each induction raises
 * the win count, puts a trimmed copy of the party at the front of the roster, and leaves a spawn
 * in the save that one later call consumes. The save callback runs once the record is complete.
 * Damaged or absent records must read as no induction.
 */
#include "save/gen2/HallOfFame.h"

#include "support/Lua.h"

namespace kirvane::gen2 {
namespace {

TEST(Gen2HallOfFame, AnInductionPhotographsThePartyAndOnlyThenWritesTheSave) {
  // Both kinds of egg, by flag and by species, must be skipped. The long nickname is cut to ten
  // characters, not bytes, since its letters take several bytes each. Moves and hp are dropped,
  // the text otId becomes a number, and a missing level or otId becomes 1 or 0.
  Save save(literal(R"({ party = {
    { species = 'FERNYX', isEgg = true },
    { species = 'PECKIT', name = 'PECKIT', nickname = 'ÉÉÉÉÉ♀♀♀♀♀XY', level = 41, otId = '7', shiny = true, gender = 'male',
      dvs = { attack = 3 }, moves = { { id = 'BUMP' } }, hp = 9 },
    { species = 'EGG' },
    { species = 'NIBBIN', name = 'NIBBLER', shiny = false },
  } })"));
  std::string written;
  const auto first = HallOfFame::induct(save, {}, {.saveFn = [&](const Save& whole) { written = spelled(whole); }});
  EXPECT_FALSE(first.enteredBefore);
  EXPECT_EQ(written, spelled(save));
  EXPECT_EQ(spelled(save.get("hallOfFame"_n)),
            spelled(literal(R"({ count = 1, entered = true, teams = { { winCount = 1, mons = {
    { species = 'PECKIT', nickname = 'ÉÉÉÉÉ♀♀♀♀♀', level = 41, otId = 7, shiny = true, gender = 'male', dvs = { attack = 3 } },
    { species = 'NIBBIN', nickname = 'NIBBLER', level = 1, otId = 0 },
  } } } })")));

  const auto second = HallOfFame::induct(save, Party(literal("{ { species = 'GLUBBO' } }")), {});
  EXPECT_TRUE(second.enteredBefore);
  // Team 1 is the newest, and the result is the very table held in the save, not a copy.
  EXPECT_TRUE(HallOfFame::team(save, 1).is(second.team));
  EXPECT_EQ(second.team.mons().at(1).nickname(), "GLUBBO");
  EXPECT_TRUE(HallOfFame::induct(Save(), {}, {}).team.absent());
}

TEST(Gen2HallOfFame, TheCountStopsAtItsCeilingAndTheRosterAtThirty) {
  // The count is text and teams is no table, yet both must be usable. 31 wins from 170 would give
  // 201 and stop at 200; the first team, with win 171, falls off the end, so the oldest kept has
  // 172.
  Save save(literal("{ hallOfFame = { count = '170', teams = 5 } }"));
  for (int win = 0; win < 31; win++) HallOfFame::induct(save, {}, {});
  EXPECT_EQ(HallOfFame::count(save), 200);
  EXPECT_EQ(HallOfFame::record(save).teams().length(), 30);
  EXPECT_EQ(HallOfFame::team(save, 2).winCount(), 200);
  EXPECT_EQ(HallOfFame::team(save, 30).winCount(), 172);
  EXPECT_EQ(HallOfFame::teamCount(save), 30);

  // A win count of 0 ends the roster: teams 1 and 2 count, and those behind the third do not.
  HallOfFame::team(save, 3).set("winCount"_n, 0);
  EXPECT_EQ(HallOfFame::teamCount(save), 2);
}

TEST(Gen2HallOfFame, EitherTheCountOrTheMarkTellsOfAnInduction) {
  for (const auto& [save, entered] : {std::pair{"{ hallOfFame = { count = 1 } }", true},
                                      {"{ hallOfFame = { entered = true } }", true},
                                      {"{ hallOfFame = 'yes' }", false},
                                      {"nil", false}})
    EXPECT_EQ(HallOfFame::hasEntered(Save(literal(save))), entered) << save;
}

TEST(Gen2HallOfFame, OnlyTheFirstContinueAfterTheCreditsStartsElsewhere) {
  Save save(Table::make());
  HallOfFame::induct(save, {}, {});
  EXPECT_EQ(HallOfFame::consumePostGameSpawn(save), "SPAWN_FERNWICK");
  EXPECT_FALSE(HallOfFame::consumePostGameSpawn(save));
  HallOfFame::markOxaCredits(save);
  EXPECT_EQ(HallOfFame::consumePostGameSpawn(save), "SPAWN_OXA");
  EXPECT_EQ(HallOfFame::count(save), 1);
  HallOfFame::induct(save, {}, {.spawn = "SPAWN_NOWHERE"});
  EXPECT_FALSE(HallOfFame::consumePostGameSpawn(save));
  // The stored spawn is removed even when it yields no place to start.
  EXPECT_TRUE(save.get("spawnAfterChampion"_n).absent());
}

}  // namespace
}  // namespace kirvane::gen2
