/*
 * Checks the pure arithmetic of battles: damage, hits, catching, prize money and the choice of
 * music. Most tests are tables in which a piece of Lua changes a default record and the rule is
 * called on it directly, without a battle. Draws come from a fixed list of rolls, so each expected
 * number can be worked out by hand.
 */
#include "battle/gen2/BattleMusic.h"
#include "battle/gen2/Catching.h"
#include "battle/gen2/records/BattleWords.h"
#include "battle/gen2/rules/Damage.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Prize.h"
#include "support/Lua.h"
#include "support/Rolls.h"

namespace kirvane::gen2 {

// The plain case: 50 * 2 / 5 + 2 = 22, times 80 * 100 / 80 is 2200, / 50 is 44, + 2 is 46, half
// more for the user's own type is 69, doubled by the matchup is 138. A screen doubles defense: 22
// + 2 = 24, 36, 72. The critical hit ignores the stages and the screen and doubles 44 before the 2
// is added: 90, 135, 270. Weather and badge go 46, 23, 25, 37, 74, so another order of rounding
// would show.
TEST(Gen2Damage, RoundsDownAtEveryStepInItsOrder) {
  const std::pair<std::string, int> cases[] = {
      {"", 138},
      {"o.variation = 85", 117},
      {"o.screen = true", 72},
      {"o.critical = true; o.screen = true; o.attacker.stages = {attack = -2}; o.defender.stages = {defense = 2}", 270},
      {"o.itemBoostPercent = 10", 150},
      {"o.weatherPercent = 5; o.badgeTypeBoost = true", 74},
      {"o.defenseHalved = true", 270},
      {"o.matchups[1].multiplier = 0", 0},
      {"o.defender.defense = 512; o.screen = true; o.reflectOverflowFixed = false", 999},
      {"o.defender.defense = 512; o.screen = true; o.reflectOverflowFixed = true", 14},
  };
  for (const auto& [change, damage] : cases) {
    // The change is pasted in as statements before the return, so it works on a table built afresh
    // for its own case.
    const Table hit = literal(R"((function() local o = {level = 50, power = 80, moveType = 'ROCK', variation = 100,
      attacker = {attack = 100, types = {'ROCK'}}, defender = {defense = 80, types = {'BUG', 'BUG'}},
      matchups = {{attacker = 'ROCK', defender = 'BUG', multiplier = 20}}} )" +
                              change + " return o end)()");
    EXPECT_EQ(Damage::calc(DamageOptions::of(hit)).damage, damage) << change;
  }
  EXPECT_TRUE(Damage::rollHit(100, 0, 1, Rolls{65}));
  EXPECT_FALSE(Damage::rollHit(100, 0, 1, Rolls{66}));
  // An accuracy of zero hits without a draw, even at the worst stages; the list of rolls is empty.
  EXPECT_TRUE(Damage::rollHit(0, -6, 6, Rolls{}));
  // Weather is counted in tenths: 15 is half as much again, just as the 5 above halves the damage.
  EXPECT_EQ(Effects::weatherModifier(weathers::SUN, "FIRE", ""), 15);
}

// At full HP a third of the catch rate is left: 45 / 3 = 15. Once three times the maximum HP
// exceeds a byte, both HP terms are quartered, and without fixBugs the result wraps. For 400 HP,
// 1200 / 4 = 300 becomes 44, and (44 - 5) * 45 / 44 = 39. For 342 it becomes 0 and the rate drops
// to 1. The last case shows that a specialty which returns no number is passed over for the
// built-in factor of three.
TEST(Gen2Catching, TheRateKeepsTheCartridgesFaultsUnlessToldNotTo) {
  const std::pair<std::string, int> cases[] = {
      {"", 15},
      {"maxHp = 100, hp = 1", 44},
      {"maxHp = 342", 1},
      {"maxHp = 342, fixBugs = true", 14},
      {"maxHp = 400, hp = 10", 39},
      {"maxHp = 100, ball = 'GREAT_BALL'", 22},
      {"maxHp = 100, ball = 'ULTRA_BALL', catchRate = 200", 85},
      {"ball = 'DIZOZE_VEVE'", 255},
      {"status = 'sleep'", 25},
      {"status = 'burn'", 15},
      {"status = 'burn', fixBugs = true", 20},
      {"ball = 'LEVEL_BALL', catchRate = 30, playerLevel = 40, level = 19", 40},
      {"ball = 'HEAVY_BALL', weight = 2257", 8},
      {"ball = 'HEAVY_BALL', weight = 2258", 15},
      {"ball = 'HEAVY_BALL', weight = 9038", 28},
      {"ball = 'LURE_BALL', fishing = true", 45},
      {"ball = 'MOON_BALL', evolveItem = 'MOON_STONE'", 15},
      {"ball = 'LOVE_BALL', species = 'A', playerSpecies = 'A', gender = 'male', playerGender = 'male'", 85},
      {"ball = 'LURE_BALL', fishing = true, balls = {LURE_BALL = {specialty = function() return 0/0 end}}", 45},
  };
  for (const auto& [fields, rate] : cases)
    EXPECT_EQ(Catching::rate(CatchOptions(literal("{" + fields + "}"))), rate) << fields;
  // A wobble needs a roll below 128 at this rate, so 127 gives one and 128 ends the count.
  EXPECT_EQ(Catching::wobbles({false, 16}, Rolls{127, 128}), 1);
}

// The upper floor has a landmark of its own, 1, but the place that is kept is the 5 of the map
// behind it.
TEST(Gen2Catching, ACatchRemembersItsPlaceInTheThirdEditionOnly) {
  const std::string upstairs = "level = 9, map = {id = 'VOSKCENTER_2F', landmark = 1}, backupMap = {landmark = 5}}";
  const Monster first(Table::make()), third(Table::make());
  Catching::stampCaughtData(first, CatchOptions(literal("{version = 'orvo', " + upstairs)));
  Catching::stampCaughtData(third, CatchOptions(literal("{version = 'belmire', " + upstairs)));
  EXPECT_TRUE(first.empty());
  EXPECT_EQ(third.caught().location, 5);
}

// 25 * 9 * 4 = 900, and the coin doubles it to 1800. The low bits of savingMoney say how many
// quarters go to the mother: true is one, 2 is half, and 0x83 counts as 3, which sends all. Once
// her savings stand at 999999 the player keeps the whole prize and the line doesn't mention her.
TEST(Gen2Prize, IsSharedWithTheMotherInQuarters) {
  const std::tuple<std::string, bool, int, int, std::string> cases[] = {
      {"", false, 900, 0, "PLAYER got ¥900 for winning!"},
      {"savingMoney = true", false, 675, 225, "PLAYER got ¥900\nfor winning!\vSent some to MOM!"},
      {"savingMoney = 2", true, 900, 900, "Sent half to MOM!"},
      {"savingMoney = 0x83", false, 0, 900, "Sent all to MOM!"},
      {"savingMoney = 1, savedMoney = 999999", false, 900, 999999, "PLAYER got ¥900 for winning!"},
  };
  for (const auto& [mom, coin, wallet, saved, line] : cases) {
    const Save save(literal("{player = {}, mom = {active = true, " + mom + "}}"));
    EXPECT_EQ(Prize::message(Prize::award(save, 25, 9, coin), save), line);
    EXPECT_EQ(std::pair(save.player().money(), save.mom().savedMoney()), std::pair(wallet, saved)) << mom;
  }
}

// Landmarks 45 and 46 lie on either side of the border between the regions, and only the first has
// a piece for the night. A rival gets the champion's music by coming after RIVAL2_2_FERNYX in the
// list; one that isn't listed counts as early.
TEST(Gen2BattleMusic, FollowsFoeRegionAndHour) {
  const std::vector<std::string> rival{"EARLY", "RIVAL2_2_FERNYX", "LATE"};
  const std::pair<BattleMusic::Occasion, std::string> cases[] = {
      {{.landmark = 45, .daytime = Daytime::night}, "Music_NevraWildBattleNight"},
      {{.landmark = 46, .daytime = Daytime::night}, "Music_AmbrelWildBattle"},
      {{.trainerClass = "RASCAL", .landmark = 87}, "Music_NevraTrainerBattle"},
      {{"TULM"}, "Music_AmbrelGymBattle"},
      {{"BRUGOR"}, "Music_NevraGymBattle"},
      {{"RIVAL2", "EARLY", rival}, "Music_RivalBattle"},
      {{"RIVAL2", "NOBODY", rival}, "Music_RivalBattle"},
      {{"RIVAL2", "LATE", rival}, "Music_ChampionBattle"},
  };
  for (const auto& [occasion, song] : cases) EXPECT_EQ(BattleMusic::battleSong(occasion), song);
  EXPECT_EQ(BattleMusic::victorySong("", true), std::nullopt);
}

}  // namespace kirvane::gen2
