/*
 * Checks the arithmetic and bookkeeping behind monsters: how they are made, healed and taught
 * moves, and how stats, growth curves, party and storage boxes behave. Most tests build small
 * records from Lua literals and compare the outcome with numbers worked out by hand. Whole records
 * are compared as spelled text, so an extra or missing field fails as well.
 */
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "kirvane/Boxes.h"
#include "kirvane/Growth.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Party.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

using testing::ElementsAre;

// C, D, E and G are in the learnset but have no move record, so their PP comes out as 0. The table
// is built anew on each call, so no test sees another's changes.
Table dataset() {
  return literal(R"({
    moves = {A = {pp = 35}, B = {pp = 10}, F = {pp = 5}},
    kirvane = {SPRIGGLE = {
      name = 'Spriggle', growthRate = 'MEDIUM_SLOW', catchRate = 45, level1Moves = {'A', 'B'},
      baseStats = {hp = 45, attack = 49, defense = 49, speed = 45, special = 100},
      learnset = {{level = 4, move = 'A'}, {level = 5, move = 'C'}, {level = 7, move = 'D'}, {level = 8, move = 'E'},
                  {level = 9, move = 'F'}, {level = 20, move = 'G'}}}}})");
}

Species spriggle() {
  return Species(dataset().table("kirvane"_n).get("SPRIGGLE"_n));
}

TEST(Monsters, AreMadeFromTheirSpeciesAndFourDraws) {
  int draw = 16;
  // The draws are 15, 14, 13 and 12 for attack, defense, speed and special. The HP value takes the
  // lowest bit of each in that order: 1, 0, 1, 0 gives 10. HP is then (45 + 10) * 2 * 5 / 100,
  // rounded down to 5, plus 5 + 10, which makes 20.
  const Monster made = Kirvane::make(dataset(), "SPRIGGLE", 5, [&](int, int) { return --draw; });
  EXPECT_EQ(spelled(made), spelled(literal(R"({
    species = 'SPRIGGLE', level = 5, exp = 135, hp = 20, catchRate = 45,
    dvs = {hp = 10, attack = 15, defense = 14, speed = 13, special = 12},
    statExp = {hp = 0, attack = 0, defense = 0, speed = 0, special = 0},
    stats = {hp = 20, attack = 11, defense = 11, speed = 10, special = 16},
    moves = {{id = 'A', pp = 35}, {id = 'B', pp = 10}, {id = 'C', pp = 0}}})")));
  EXPECT_EQ(made.displayName(dataset()), "Spriggle");
  EXPECT_THROW(Kirvane::make(dataset(), "NOBODY", 5), Error);
  // The last four moves are kept. A, learned again at level 4, does not count twice.
  EXPECT_THAT(Kirvane::movesAtLevel(spriggle(), 9), ElementsAre("C", "D", "E", "F"));
}

TEST(Monsters, ForgetTheirOldestMovesAtTheDayCare) {
  const Monster monster(literal("{moves = {{id = 'A'}, {id = 'B'}, {id = 'X'}, {id = 'E'}}}"));
  // Level 5 itself is left out, so C is not learned. D pushes out A, E is already known, and F
  // pushes out B.
  Kirvane::learnMovesFromDayCare(dataset(), monster, spriggle(), 5, 9);
  EXPECT_EQ(spelled(monster.moves()),
            spelled(literal("{{id = 'X'}, {id = 'E'}, {id = 'D', pp = 0}, {id = 'F', pp = 5}}")));
}

TEST(Monsters, AreHealedWithTheirPpUps) {
  // A returns to 35 + 3 * 7 = 56. X has no move record, so its PP stays at 1.
  const Monster monster(literal(
      "{hp = 0, stats = {hp = 9}, status = 'PSN', moves = {{id = 'A', pp = 0, ppUps = 3}, {id = 'X', pp = 1}}}"));
  Kirvane::heal(dataset(), monster);
  EXPECT_EQ(
      spelled(monster),
      spelled(literal("{hp = 9, stats = {hp = 9}, moves = {{id = 'A', pp = 56, ppUps = 3}, {id = 'X', pp = 1}}}")));
}

TEST(Stats, GrowWithTheRootOfStatExperience) {
  // The root is rounded up, held at 255 and divided by 4. So 9 gives 3 and adds nothing, 10 gives
  // 4 and adds 1, and 65535 adds 63 to the 235.
  for (const auto& [experience, special] : {std::pair{0, 235}, {9, 235}, {10, 236}, {65535, 298}}) {
    const StatBlock statExp(Table::make({{"special"_n, experience}}));
    EXPECT_EQ(Stats::calc(spriggle(), 100, StatBlock(literal("{special = 15}")), statExp)[Stat::special], special);
  }
}

TEST(Stats, AreWorkedOutAnewOnlyWhenOneIsMissing) {
  // The third row lacks speed, so all stats are worked out again and HP is cut to 19. The last row
  // is complete and stays untouched, even with HP above its maximum.
  for (const auto& [fields, hp, most] : std::vector<std::tuple<std::string, int, int>>{
           {"", 19, 19},
           {"hp = 3", 3, 19},
           {"hp = 99, stats = {hp = 99, attack = 1, defense = 1, special = 1}", 19, 19},
           {"hp = 99, stats = {hp = 50, attack = 1, defense = 1, speed = 1, special = 1}", 99, 50}}) {
    const Monster monster(literal("{level = 5, " + fields + "}"));
    Stats::ensure(spriggle(), monster);
    EXPECT_EQ(std::pair(monster.hp(), monster.maxHp()), std::pair(hp, most)) << fields;
  }
}

TEST(Stats, HaveAFactorForEachStage) {
  int stage = -6;
  // The factors are whole percentages: stage -1 is 66, so 200 becomes 132 and not 133.
  for (const int of200 : {50, 56, 66, 80, 100, 132, 200, 300, 400, 500, 600, 700, 800}) {
    EXPECT_EQ(Stats::applyStage(200, stage), of200) << stage;
    stage++;
  }
}

TEST(Stats, ServeModsUnderTheirNames) {
  const Values answers = Function::compile(R"(
    local Stats, species = ...
    local shiny = Stats.randomDVs(function() return 10 end)
    return Stats.applyStage(300, -9), Stats.applyStage(300, 6), Stats.applyStage(1, -1), Stats.isShiny(shiny),
           Stats.isShiny(), Stats.calc(species, 5, {hp = 15}).hp, Stats.ensure(species, 7), Stats.ORDER[5])",
                                           "=mod")({Stats::face(), spriggle()});
  // Stage -9 counts as -6, giving 75; 1200 is held at 999; and a stat never falls below 1. Given a
  // 7 in place of a monster, ensure hands it back.
  EXPECT_EQ(formatText("%s %s %s %s %s %s %s %s", answers), "75 999 1 true false 21 7 special");
}

TEST(Growth, FollowsTheSixCurves) {
  for (const auto& [curve, total] : {std::pair{"MEDIUM_FAST", 1000000},
                                     {"SLIGHTLY_FAST", 849970},
                                     {"SLIGHTLY_SLOW", 949930},
                                     {"MEDIUM_SLOW", 1059860},
                                     {"FAST", 800000},
                                     {"SLOW", 1250000}}) {
    SCOPED_TRACE(curve);
    EXPECT_EQ(Growth(Table::make({{"growth_rates"_n, Growth::curves()}}), curve).expFor(100), total);
    // One point short of the total must still be level 99. A limit of 120 does not lift the level
    // past what the experience pays for, while a limit of 50 holds it down.
    EXPECT_EQ(Growth({}, curve).levelFor(total - 1), 99);
    EXPECT_EQ(Growth({}, curve).levelFor(total, 120), 100);
    EXPECT_EQ(Growth({}, curve).levelFor(total, 50), 50);
  }
  // The formula is negative at level 1, so the result is raised to 0.
  EXPECT_EQ(Growth({}, "MEDIUM_SLOW").expFor(1), 0);
}

TEST(Growth, TakesCurvesOfModsAndSurvivesBadOnes) {
  const Table data = literal(R"({growth_rates = {EVEN = {expForLevel = function(n) return n * 10.5 end},
                                 FAST = {expForLevel = error}, SLOW = {expForLevel = function() return 0 / 0 end}}})");
  // 31.5 is rounded down.
  EXPECT_EQ(Growth(data, "EVEN").expFor(3), 31);
  // A curve that raises, or returns something that is not a number, gives way to the built-in one
  // of that name.
  EXPECT_EQ(Growth(data, "FAST").expFor(10), 800);
  EXPECT_EQ(Growth(data, "SLOW").expFor(10), 1250);
  // Without the mod's data EVEN is unknown, and MEDIUM_FAST needs 10 * 10 * 10 for level 10.
  EXPECT_EQ(Growth({}, "EVEN").levelFor(1000), 10);
  EXPECT_EQ(std::ranges::count(Logger::history(), "[warn] unknown growth rate EVEN; using MEDIUM_FAST"), 1);
}

TEST(Party, HoldsSixAndSendsOutTheFirstThatCanFight) {
  Party party(literal("{{hp = 0}, {hp = 0}, {hp = 0}, {hp = 0}, {hp = 0}}"));
  EXPECT_EQ(party.firstHealthy(), std::nullopt);
  EXPECT_TRUE(party.add(Monster(literal("{hp = 1}"))));
  EXPECT_FALSE(party.add(Monster(literal("{hp = 1}"))));
  // Positions count from 1, so this is the monster just added.
  EXPECT_EQ(party.firstHealthy(), 6);
}

TEST(StorageBoxes, TakeAMonsterIntoTheNextBoxWithRoom) {
  Boxes boxes(literal("{currentBox = 15, boxes = {{}}}"));
  // Box 15 does not exist and is taken as 12. The first 20 monsters fill it, then the search wraps
  // round to box 1: the monster stored after 20 others goes to 20 / 20 = 1, and the last one to
  // box 11.
  for (int stored = 0; stored < Boxes::COUNT * Boxes::CAPACITY; stored++)
    ASSERT_EQ(boxes.deposit(Monster(Table::make())), stored < 20 ? 12 : stored / 20);
  EXPECT_EQ(boxes.deposit(Monster(Table::make())), std::nullopt);
  // Overflowing into other boxes does not change the chosen one.
  EXPECT_EQ(boxes.current(), 12);
}

TEST(StorageBoxes, BeginWithTheSingleBoxOfOld) {
  const Table save = literal("{box = {{}, {}, {}}, currentBox = 4}");
  // Opening the boxes moves the three monsters of the old field into the active box and removes
  // that field, so they exist once.
  EXPECT_EQ(Boxes(save).active().length(), 3);
  EXPECT_TRUE(save.get("box"_n).absent());
}

}  // namespace
}  // namespace kirvane
