/*
 * Checks the battle rules on two battlers, a and b: their records, the ruleset in force, type
 * matchups, damage, critical hits, accuracy and turn order. The suites are aliases of one fixture,
 * so they differ in name alone. Most cases set the battlers up with a line of Lua, load the dice
 * with draws and then compare both the result and the ranges asked for, so an extra draw or one in
 * another order fails too.
 */
#include "kirvane/rules/Damage.h"

#include "RulesTest.h"
#include "kirvane/rules/TurnOrder.h"
#include "support/Logged.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using Battlers = RulesTest;
using Blows = RulesTest;
using Types = RulesTest;
using Turns = RulesTest;
using Rulesets = RulesTest;

TEST_F(Battlers, ShareTheirMonstersRecordsAndKnowTheBadgesOfASave) {
  const Table save = literal("{inventory = {BOULDERBADGE = 1, SOULBADGE = 1, TIDEBADGE = 1}}");
  const Battler own = Battler::make(data, a.mon(), true, save);
  // These are the very tables of the monster, not copies, so a change made on either side shows on
  // the other.
  EXPECT_TRUE(own.curMoves().is(a.mon().moves()) && own.curStats().is(a.mon().stats()));
  // TIDEBADGE is left out, and an enemy gets no badges even when a save is passed.
  EXPECT_EQ(spelled(own.badges()), spelled(literal("{BOULDERBADGE = true, SOULBADGE = true}")));
  EXPECT_TRUE(Battler::make(data, a.mon(), false, save).badges().absent());
  EXPECT_EQ(raised([&] { Battler::make(data, Monster(literal("{species = 'X'}")), true); }), "unknown species X");
  // Only the first mention of the name is prefixed.
  EXPECT_EQ(b.prefixEnemy("BOB hit BOB"), "Enemy BOB hit BOB");
  EXPECT_EQ(a.prefixEnemy("ANN slept"), "ANN slept");
}

TEST_F(Rulesets, FallBackToTheDatasetsDefaultAndThenToTheFaithfulOne) {
  // A dataset with rulesets of its own hides the built-in ones, so the last case cannot choose
  // modern_clean. It still ends at gen1_faithful, which needs no entry there. Being hidden does
  // not stop a ruleset from being chosen.
  const struct {
    const char *data, *options, *name;
    size_t warnings;
  } cases[] = {
      {"{}", "{ruleset = 'modern_clean'}", "modern_clean", 0},
      {"{}", "{}", "gen1_faithful", 0},
      {"{constants = {defaultRuleset = 'modern_clean'}}", "{ruleset = 'gone'}", "modern_clean", 1},
      {"{rulesets = {own = {name = 'Own', hidden = true}}}", "{ruleset = 'own'}", "Own", 0},
      {"{rulesets = {own = {name = 'Own'}}}", "{ruleset = 'modern_clean'}", "gen1_faithful", 1},
  };
  for (const auto& each : cases) {
    // Made anew for each case, so that warnings are not carried over to the next.
    const LogWatch log;
    EXPECT_EQ(Ruleset::chosen(literal(each.data), literal(each.options)).name(), each.name) << each.data;
    EXPECT_EQ(log.lines().size(), each.warnings) << each.data;
  }
}

TEST_F(Types, CountEachDefendingTypeOnceAndRowsInTheChartsOrder) {
  // Multipliers are in tenths and rounded down at each type: 10 is neutral, two doublings give 40,
  // and two halvings go from 10 to 5 to 2.
  EXPECT_EQ(TypeChart::effectiveness("FIRE", literal("{'GRASS', 'ICE'}")), 40);
  EXPECT_EQ(TypeChart::effectiveness("FIRE", literal("{'WATER', 'ROCK'}")), 2);
  EXPECT_EQ(TypeChart::effectiveness("BUG", literal("{'WATER'}")), 10);
  // The row for WATER stands earlier in the chart, whichever type the defender lists first. The
  // order matters for rounding in the blows below.
  EXPECT_THAT(TypeChart::rows("FIRE", literal("{'ICE', 'WATER'}")), ElementsAre(5, 20));

  mods.lua(R"(data.type_chart.matchups[6] = {attacker = 'FIRE', defender = 'GRASS', multiplier = 30}
              data.type_chart.types = {FIRE = {name = 'FEU', category = 'physical'}})");
  // The questions below take no dataset, so the edited one has to be loaded first. FIRE now has
  // two rows against GRASS: rows returns both, while effectiveness takes the later one, 30, and
  // does not multiply them to 60.
  TypeChart::load(data);
  EXPECT_EQ(TypeChart::effectiveness("FIRE", literal("{'GRASS'}")), 30);
  EXPECT_THAT(TypeChart::rows("FIRE", literal("{'GRASS'}")), ElementsAre(20, 30));
  // A type without a name in the data is shown by its id, less the ending _TYPE.
  EXPECT_EQ(TypeChart::displayName("FIRE") + TypeChart::displayName("PSYCHIC_TYPE") + TypeChart::displayName("X"),
            "FEUPSYCHICX");
  EXPECT_FALSE(Damage::isSpecial("FIRE"));
  EXPECT_TRUE(Damage::isSpecial("ICE"));
  EXPECT_EQ(TypeChart::builtIn(data).inOrder()[15].first, "FIRE>GRASS");
}

// Worked out by hand: a blow of power 80 between these two does 37 before types and luck.
TEST_F(Blows, FollowTheCartridgesArithmetic) {
  // Attack goes from 100 to 200 by stages, to 225 by the badge and to 112 by the burn; defense
  // goes to 150 and, behind the screen, to 300. So 22 * 80 * 112 / 300 / 50 is 13, and 2 more make
  // 15. A faithful critical hit uses the plain stats and twice the level: 42 * 80 / 50 + 2 = 69.
  // The modern one drops the screen alone: 42 * 80 * 112 / 150 / 50 + 2 = 52.
  const char* armed =
      "a.stages.attack = 2 a.mon.status = 'BRN' b.reflect = true a.badges = {BOULDERBADGE = true} b.stages.defense = 1";
  // The level counts as 22 here, so the plain blow is 22 * 80 / 50 = 35, plus 2. With special 120
  // that is 44, then 66 for the same type and 132 for the row; the least luck leaves 132 * 217 /
  // 255 = 112. Stats beyond a byte are both quartered first: 303 and 11 become 75 and 2, and 22 *
  // 20 * 75 / 2 / 50 + 2 = 332. Before types the sum stops at 999.
  const struct {
    const char *what, *setUp, *move, *options;
    Blow expected;
    std::vector<int> draws = {};
    // The first range is the critical roll, the second the luck. A forced choice skips the first;
    // typeless blows, and those of 1 or less, skip the second.
    const char* asked = "0-255 217-255";
    bool modern = false;
  } cases[] = {
      {"plain", "", "80, 'BUG'", "", {37}},
      {"same type and a row",
       "a.curStats.special = 120 a.curTypes = {'FIRE'} b.curTypes = {'GRASS'}",
       "80, 'FIRE'",
       "",
       {132, false, 20}},
      {"the least luck",
       "a.curStats.special = 120 a.curTypes = {'FIRE'} b.curTypes = {'GRASS'}",
       "80, 'FIRE'",
       "",
       {112, false, 20},
       {255, 217}},
      {"double, then half", "b.curTypes = {'WATER', 'GRASS'}", "3, 'FIRE'", "", {3}},
      {"half, then double", "b.curTypes = {'ICE', 'WATER'}", "3, 'FIRE'", "", {2}},
      {"resisted to nothing", "b.curTypes = {'WATER', 'ROCK'}", "3, 'FIRE'", "", {0, false, 2, true}, {}, "0-255"},
      {"1 needs no luck", "b.curTypes = {'WATER'}", "3, 'FIRE'", "", {1, false, 5}, {}, "0-255"},
      {"immune, even to a critical hit", "b.curTypes = {'GHOST'}", "80, 'NORMAL'", "", {0, false, 0}, {0}, "0-255"},
      {"no power", "", "0, 'BUG'", "", {}, {}, ""},
      {"stats beyond a byte", "a.curStats.attack = 303 b.curStats.defense = 11", "20, 'BUG'", "", {332}},
      {"stages, badge, burn and screen", armed, "80, 'BUG'", "", {15}},
      {"a critical hit ignores them", armed, "80, 'BUG'", "", {69, true}, {0}},
      {"or only the screen", armed, "80, 'BUG'", "", {52, true}, {0}, "0-255 217-255", true},
      {"a burn leaves special moves alone", "a.mon.status = 'BRN' b.reflect = true", "80, 'WATER'", "", {37}},
      {"after a haze",
       "a.mon.status = 'BRN' a.badges = {BOULDERBADGE = true} a.hazeStatReset = true",
       "80, 'BUG'",
       "",
       {37}},
      {"the other screen", "b.lightScreen = true", "80, 'WATER'", "", {19}},
      {"an explosion", "", "80, 'BUG'", "explode = true", {72}},
      {"confusion", "b.reflect = true", "40, 'NORMAL'", "forceCrit = false, typeless = true", {19}, {}, ""},
      {"under the other's screen",
       "a.reflect = true",
       "40, 'NORMAL'",
       "forceCrit = false, typeless = true, screens = a",
       {10},
       {},
       ""},
      {"huge numbers",
       "a.mon.level = 2^31 - 1 b.curStats.defense = 0",
       "2^31 - 1, 'BUG'",
       "forceCrit = true",
       {999, true},
       {},
       "217-255"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    // Puts back what the last case changed before the new set-up runs, so cases do not depend on
    // their order.
    reset(each.setUp, each.draws);
    const MoveDef move(
        mods.lua(std::string("local power, type = ") + each.move + " return {power = power, type = type}"));
    const DamageOptions options(mods.lua(std::string("return {") + each.options + "}"));
    const Blow blow = Damage::compute(each.modern ? modern : faithful, a, b, move, options.withRng(rng));
    EXPECT_EQ(blow, each.expected) << blow.damage;
    EXPECT_EQ(dice.asked(), each.asked);
  }
}

TEST_F(Blows, AreCriticalBySpeed) {
  const Ruleset byStage(literal("{critUsesBaseSpeed = false}"));
  // A base speed of 100 gives 50, and stages count only where the ruleset says so. SLASH
  // multiplies by eight, and 400 is held at 255, so a draw of 255 still misses. The faithful
  // focusEnergy divides by four instead of raising: 50 becomes 12. The last argument overrules
  // what the move's name says, either way.
  const struct {
    const char *setUp, *move;
    const Ruleset& ruleset;
    int in256;
    std::optional<bool> highCrit = {};
  } cases[] = {
      {"a.stages.speed = -2", "POKE", faithful, 50},
      {"a.stages.speed = -2", "POKE", byStage, 25},
      {"", "SLASH", faithful, 255},
      {"", "SLASH", faithful, 50, false},
      {"a.focusEnergy = true", "POKE", faithful, 12},
      {"a.focusEnergy = true", "POKE", modern, 127},
      {"a.def = {baseStats = {speed = 30}}", "POKE", faithful, 120, true},
  };
  for (const auto& each : cases) {
    // The draws on both sides of the threshold: one below it is critical, the threshold itself is
    // not.
    reset(each.setUp, {each.in256 - 1, each.in256});
    EXPECT_TRUE(Damage::critRoll(each.ruleset, a, each.move, rng, each.highCrit)) << each.in256;
    EXPECT_FALSE(Damage::critRoll(each.ruleset, a, each.move, rng, each.highCrit)) << each.in256;
  }

  // 254 passes only with the raised threshold of 255, so the blow is critical because compute
  // heeds what the mod wrote into the context.
  reset("", {254});
  wrap("battle.crit", "ctx.highCrit = true return next(ctx)");
  EXPECT_TRUE(Damage::compute(faithful, a, b, MoveDef(literal("{power = 9}")), DamageOptions::make({.rng = rng})).crit);
}

TEST_F(Blows, HitByAccuracyAndStages) {
  // Thresholds out of 256. Faithfully, 100 percent is 255 and can still miss, and 85 is 85 * 255 /
  // 100 = 216. There the stages apply one after the other with a cap between: accuracy cannot lift
  // 255, and evasion then takes it to 168. In the modern rules equal stages cancel out. The result
  // never falls below 1.
  const struct {
    const char* setUp;
    int accuracy, faithfully, cleanly;
  } cases[] = {
      {"", 100, 255, 256},
      {"", 85, 216, 216},
      {"b.stages.evasion = 1", 100, 168, 168},
      {"a.stages.accuracy = 1 b.stages.evasion = 1", 100, 168, 256},
      {"a.stages.accuracy = -6 b.stages.evasion = 6", 1, 1, 1},
      {"a.xAccuracy = true b.stages.evasion = 6", 30, 256, 256},
  };
  for (const auto& each : cases) {
    reset(each.setUp, {each.faithfully - 1, each.faithfully});
    const MoveDef move(Table::make({{"accuracy"_n, each.accuracy}}));
    EXPECT_EQ(Damage::accuracyThreshold(modern, move, a, b), each.cleanly) << each.setUp;
    EXPECT_TRUE(Damage::accuracyRoll(faithful, move, a, b, rng));
    // A threshold of 256 hits without a draw, so the dice must not be asked at all.
    const bool sure = each.faithfully == 256;
    EXPECT_EQ(Damage::accuracyRoll(faithful, move, a, b, rng), sure) << each.setUp;
    EXPECT_EQ(dice.asked().empty(), sure);
  }
}

TEST_F(Blows, GetTheBadgesBoostAgainWheneverAnotherStageChanges) {
  // Three boosts of an eighth, each rounded down, lead from 100 over 112 and 126 to 141. In a link
  // battle or under the modern rules there is just one, 112.
  const struct {
    const char* kind;
    const Ruleset& ruleset;
    int attack;
  } cases[] = {{"wild", faithful, 141}, {"link", faithful, 112}, {"wild", modern, 112}};
  for (const auto& each : cases) {
    reset("a.badges = {BOULDERBADGE = true} a.hazeStatReset = true");
    battle.set("kind"_n, each.kind);
    battle.set("ruleset"_n, each.ruleset);
    for (const BattleStat stat : {BattleStat::speed, BattleStat::attack, BattleStat::speed, BattleStat::evasion})
      Damage::stageChanged(battle, a, stat);
    EXPECT_EQ(Damage::applyBadgeBoost(a, BattleStat::attack, 100), each.attack);
    // The cap for stats holds after boosting as well, and the badge leaves defense alone.
    EXPECT_EQ(Damage::applyBadgeBoost(a, BattleStat::attack, 990), 999);
    EXPECT_EQ(Damage::applyBadgeBoost(a, BattleStat::defense, 100), 100);
  }
}

TEST_F(Turns, GoByPriorityThenSpeedThenAToss) {
  reset("a.curStats.speed = 200 a.stages.speed = 1 a.badges = {SOULBADGE = true} a.mon.status = 'PAR'");
  // 200 * 3 / 2 is 300, the badge makes it 337, and paralysis leaves a quarter, 84.
  EXPECT_EQ(TurnOrder::effectiveSpeed(a), 84);
  const auto first = [&](const char* ofA, const char* ofB, bool invertTie = false) {
    return TurnOrder::firstMover(a, MoveDef(literal(ofA)), b, MoveDef(literal(ofB)), rng, invertTie);
  };
  // a is slower here, so there is no tie to invert and the flag changes nothing.
  EXPECT_FALSE(first("nil", "nil", true));
  EXPECT_TRUE(first("{id = 'QUICK_ATTACK'}", "nil"));
  EXPECT_TRUE(first("nil", "{id = 'COUNTER'}"));
  // A priority written in the move's own record beats the one known for its id.
  EXPECT_FALSE(first("{id = 'QUICK_ATTACK', priority = 0}", "nil"));
  EXPECT_EQ(dice.asked(), "");

  // Now the speeds are equal, and each question uses up one draw: 0 puts a first, 1 puts b first,
  // and invertTie turns the same toss round.
  reset("", {0, 0, 1});
  EXPECT_TRUE(first("nil", "nil"));
  EXPECT_FALSE(first("nil", "nil", true));
  EXPECT_FALSE(first("nil", "nil"));
}

}  // namespace
}  // namespace kirvane
