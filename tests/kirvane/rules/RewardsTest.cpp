/*
 * Checks what a win and a thrown ball bring: experience points with the levels that follow, and
 * catches with their wobbles and odds. Both parts work on the fixture's battlers and let mods step
 * in through Lua, whose answers must be brought into range before they count. For balls, the dice
 * are loaded and the ranges asked for are compared as well.
 */
#include "RulesTest.h"
#include "kirvane/Kirvane.h"
#include "kirvane/rules/Catching.h"
#include "kirvane/rules/Experience.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using Wins = RulesTest;

TEST_F(Wins, AreWorthPointsRoundedDownAtEveryStep) {
  // 100 * 30 / 7 is 428, half as much again is 642, and the same for a traded one is 963.
  EXPECT_EQ(Experience::gainFor({b.def(), 30, true, 1, true}), 963);
  // The base is shared out first: 100 / 12 is 8, 8 * 30 / 7 is 34, and half more is 51. Dividing
  // at the end would give 53.
  EXPECT_EQ(Experience::gainFor({b.def(), 30, true, 12}), 51);
  // 3 / 2 is 1 and 1 * 2 / 7 is 0, but a win is worth at least one point.
  EXPECT_EQ(Experience::gainFor({Species(literal("{baseExp = 3}")), 2, false, 2}), 1);
  // No participants count as one, so nothing is divided by zero.
  EXPECT_EQ(Experience::gainFor({b.def(), 30, true, 0, true}, literal("{exp = {divisor = 10, tradedMult = 2}}")), 900);
}

TEST_F(Wins, RaiseAMonsterLevelByLevelInTheStatsThatItsBattlerFightsWith) {
  Monster mon = Kirvane::make(data, "PLAIN", 10, [](int, int) { return 0; });
  const Battler out = Battler::make(data, mon, true);
  mon.hp(10);
  // Close enough to the limit of 65535 that this win has to stop there.
  mon.statExp().put(Stat::speed, 65500);
  mods.events->on("kirvane.level_up", mods.lua(R"(heard = '' return function(event)
    heard = heard .. event.prevLevel .. '>' .. event.mon.level .. table.concat(event.learnable) .. ' ' end)"));

  const Experience::Gain gain = Experience::apply(data, mon, {b.def(), 60});
  EXPECT_EQ(gain.points, 857);
  EXPECT_THAT(gain.levels, ElementsAre(11, 12));
  EXPECT_EQ(mods.lua("return heard").text(), "10>11AB 11>12 ");
  // Growth is added to the current HP, not healed in full: the maximum rises by 6, from 40 to 46,
  // and 10 becomes 16.
  EXPECT_EQ(std::pair(mon.hp(), mon.maxHp()), std::pair(16, 46));
  EXPECT_EQ(mon.statExp()[Stat::speed], 65535);
  // The battler was made before the win, yet sees the new speed, as it shares the stats table.
  EXPECT_EQ(out.curStats()[Stat::speed], 36);

  mods.lua("data.constants = {levelCap = 13}");
  EXPECT_THAT(Experience::apply(data, mon, {b.def(), 100}).levels, ElementsAre(13));
  // At the level cap the points are still reported in full, but experience stays at the cube of
  // 13. The HP training goes on: three wins of 100 each make 300.
  EXPECT_EQ(Experience::apply(data, mon, {b.def(), 100}).points, 1428);
  EXPECT_EQ(std::pair(mon.exp(), mon.statExp()[Stat::hp]), std::pair(13 * 13 * 13, 300));
}

TEST_F(Wins, TakeOnlyWholePointsFromAMod) {
  // Fractions are cut off, negative answers become 0 and infinity the largest int. What is no
  // number, NaN included, falls back to the 857 of the unmodded rule.
  const std::pair<const char*, int> cases[] = {
      {"ctx.level = 7 return next(ctx) * 2", 200},
      {"return 2.9", 2},
      {"return -5", 0},
      {"return 0/0", 857},
      {"return 'lots'", 857},
      {"return 1/0", std::numeric_limits<int>::max()},
  };
  for (const auto& [answer, points] : cases) {
    wrap("exp.gain", answer);
    const Monster mon = Kirvane::make(data, "PLAIN", 10);
    EXPECT_EQ(Experience::apply(data, mon, {b.def(), 60}).points, points) << answer;
    // Added as a double, because 1000 more than the largest int would overflow.
    EXPECT_EQ(mon.get("exp"_n).number(), std::min(1000.0 + points, 1e6)) << answer;
  }
}

class Balls : public RulesTest {
 protected:
  BallThrow at(const char* ball, const std::string& setUp, const std::vector<int>& draws = {}) {
    // The Lua globals outlive a case, so own and rate are cleared and HP refilled before the new
    // set-up, which may then set them again.
    reset("b.mon.hp, b.mon.stats.hp, own, rate = 100, 100, nil, nil " + setUp, draws);
    const Value rate = mods.lua("return rate");
    return {ball, b.mon(), b.def(), rate.absent() ? std::nullopt : std::optional(rate.integer()),
            BallRecord(mods.lua("return own"))};
  }
};

TEST_F(Balls, CatchByTwoDrawsAndWobbleByHowCloseItWas) {
  // At full HP the second draw must not exceed 255 * 100 / 12 / 25 = 85, and the first not the
  // rate of 45. Sleep lowers the first draw by 25, so 24 catches without a second. A lost first
  // draw skips the second too. Wobbles step up at 10, 30 and 70: the SAFARI_BALL reaches 45 * 100
  // / 150 = 30, which makes 2. An attempt that raises an error falls back to the usual rule, and
  // wobbles stop at 3.
  const struct {
    const char *ball, *setUp;
    std::vector<int> draws;
    CatchResult expected;
    const char* asked;
  } cases[] = {
      {"DIZOZE_VEVE", "", {}, {true, 3}, ""},
      {"VOSK_BALL", "", {45, 85}, {true, 3}, "0-255 0-255"},
      {"VOSK_BALL", "", {45, 86}, {false, 0}, "0-255 0-255"},
      {"VOSK_BALL", "b.mon.hp = 20", {46}, {false, 1}, "0-255"},
      {"GREAT_BALL", "b.mon.status = 'SLP'", {24}, {true, 3}, "0-200"},
      {"VOSK_BALL", "b.mon.status = 'UNHEARD_OF'", {46}, {false, 1}, "0-255"},
      {"SAFARI_BALL", "b.mon.hp = 3 rate = 45", {46}, {false, 2}, "0-150"},
      {"A_MODS_BALL", "b.mon.hp = 3 rate = 105", {106}, {false, 3}, "0-255"},
      {"X", "own = {randMax = 99, wobbleFactor = 1}", {46}, {false, 3}, "0-99"},
      {"X",
       "own = {attempt = function(c) c.rateOverride = 200 return c.vanillaAttempt() end}",
       {200, 0},
       {true, 3},
       "0-255 0-255"},
      {"X", "own = {attempt = function() return nil, 1e9 end}", {}, {false, 3}, ""},
      {"X", "own = {attempt = error}", {0, 0}, {true, 3}, "0-255 0-255"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(std::string(each.ball) + " " + each.setUp);
    EXPECT_EQ(Catching::attempt(at(each.ball, each.setUp, each.draws), rng), each.expected);
    EXPECT_EQ(dice.asked(), each.asked);
  }
}

TEST_F(Balls, TellTheirChanceExactly) {
  // 46 of 256 first draws pass, and 86 of 256 second ones: 17.97 percent of 33.59 percent is 6.04.
  // Sleep adds the 25 first draws that catch at once, 9.77 percent.
  EXPECT_NEAR(*Catching::chance(at("VOSK_BALL", "")), 6.04, 0.01);
  EXPECT_NEAR(*Catching::chance(at("VOSK_BALL", "b.mon.status = 'SLP'")), 15.80, 0.01);
  EXPECT_NEAR(*Catching::chance(at("VOSK_BALL", "b.mon.hp = 20")), 17.97, 0.01);
  EXPECT_EQ(Catching::chance(at("DIZOZE_VEVE", "")), 100);
  // A ball with its own attempt function has no chance that can be worked out beforehand.
  EXPECT_EQ(Catching::chance(at("X", "own = {attempt = print}")), std::nullopt);

  // Against every pair of draws that there is.
  for (const char* setUp : {"rate = 7", "rate = 3 b.mon.status = 'PAR' b.mon.hp = 60", "b.mon.status = 'FRZ'"}) {
    // A first draw of 0 to 19 keeps the whole count at 20 * 256 = 5120 pairs.
    const BallThrow thrown = at("X", std::string("own = {randMax = 19} ") + setUp);
    int caught = 0;
    for (int pair = 0; pair < 20 * 256; pair++) {
      // Where the first draw decides alone, its result is counted for all 256 second draws, so the
      // shares stay right.
      dice.load({pair / 256, pair % 256});
      caught += Catching::attempt(thrown, rng).caught;
    }
    EXPECT_DOUBLE_EQ(*Catching::chance(thrown), caught * 100.0 / (20 * 256)) << setUp;
  }
}

}  // namespace
}  // namespace kirvane
