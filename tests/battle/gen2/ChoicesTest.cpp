/*
 * Tests what is decided in a battle: how the layers of the foe's choice score a move, when a
 * trainer withdraws, and whether a flight, a badge or a held item takes effect. The layers are
 * looked up by id and called as bare Lua functions on a made-up context. The rest runs on the Duel
 * fixture with its rolls laid out. A lower score makes a move more attractive. Thresholds are
 * pinned by the draws on either side of them.
 */
#include "Duel.h"
#include "battle/gen2/ai/Ai.h"
#include "battle/gen2/ai/EnemyChoice.h"
#include "battle/gen2/records/ModRecords.h"
#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/turn/Escape.h"
#include "support/Rolls.h"

namespace kirvane::gen2 {

using testing::ElementsAre, testing::IsSupersetOf;

// Each case gives the layer, the effect, the fields of the context, the draws and what is added to
// a score of 0. An empty list of draws marks a case that is settled without chance: healing at a
// quarter of the HP needs no roll, at half it does. For rain the order of the player's types
// matters: WATER first adds 3, FIRE first takes 2 away.
TEST(Gen2Layers, ThoseThatDrawDoSoOnlyWhereItDecides) {
  const std::tuple<const char*, std::string, std::string, std::vector<int>, int> cases[] = {
      {"SETUP", "ATTACK_UP_2", "", {0}, -2},
      {"SETUP", "SPEED_DOWN", "playerTurns = 1", {}, 2},
      {"OPPORTUNIST", "HEAL", "enemyHp = 50, enemyMaxHp = 100", {0}, 1},
      {"OPPORTUNIST", "HEAL", "enemyHp = 25, enemyMaxHp = 100", {}, 1},
      {"CAUTIOUS", "CURSE", "", {}, 0},
      {"CAUTIOUS", "CURSE", "enemyTurns = 1", {89}, 1},
      {"SMART", "CONFUSE", "smart = {playerHp = 24, playerMaxHp = 100}", {9}, 1},
      {"SMART", "CONFUSE", "smart = {playerHp = 50, playerMaxHp = 100}", {}, 0},
      {"SMART", "HYPER_BEAM", "smart = {enemyHp = 9, enemyMaxHp = 9}", {35, 50}, 2},
      {"SMART", "SNORE", "smart = {enemySleepTurns = 0}", {}, -3},
      {"SMART", "RAIN_DANCE", "smart = {playerTypes = {'WATER', 'FIRE'}}", {}, 3},
      {"SMART", "RAIN_DANCE", "smart = {playerTypes = {'FIRE', 'WATER'}, playerHp = 9, playerMaxHp = 9}", {}, -2},
      {"SMART", "ACCURACY_DOWN", "smart = {playerHp = 3, playerMaxHp = 9, playerToxic = true}", {4, 50, 31}, 0},
      {"SMART", "FURY_CUTTER", "smart = {enemyFuryCutterCount = 2}", {20}, -2},
  };
  for (const auto& [layer, effect, context, drawn, added] : cases) {
    const Rolls rolls(drawn);
    const AiLayerView view(literal("{context = {" + context + "}}"));
    view.random().put(functionOf(rolls));
    const Function score(Ai::builtIn().byId().table(Value(layer)).get("score"_n));
    EXPECT_EQ(score({view, literal("{effect = 'EFFECT_" + effect + "'}"), 0})[0].integer(), added) << effect << context;
  }
}

// The player is at full HP and the draw is fixed at 99, so only the known move changes the score.
// Rain is worth -1 to one that knows SURF or THUNDER and sun to one that knows BELLOWS or
// NOON_NAP; otherwise the weather costs 3.
TEST(Gen2Layers, WeatherIsWorthItForWhoeverKnowsAMoveThatGainsByIt) {
  const AiLayerView view(
      literal("{context = {smart = {playerHp = 9, playerMaxHp = 9}}, random = function() return 99 end}"));
  const AiChoiceContext context(view.context().raw());
  const Function score(Ai::builtIn().byId().table("SMART"_n).get("score"_n));
  for (const auto& [known, rain, sun] : {std::tuple{"BELLOWS", 3, -1},
                                         {"HOT_COAL", 3, 3},
                                         {"NOON_NAP", 3, -1},
                                         {"SURF", -1, 3},
                                         {"THUNDER", -1, 3},
                                         {"CRACKLE", 3, 3}}) {
    Table ids = Table::make();
    ids.set(Value(known), true);
    // The ids are a set, with the id as key. They are written through a second view of the same
    // table, so the score function finds them in the context it already holds.
    SmartAiState(context.smart().raw()).enemyMoveIds().put(ids);
    EXPECT_EQ(score({view, literal("{effect = 'EFFECT_RAIN_DANCE'}"), 0})[0].integer(), rain) << known;
    EXPECT_EQ(score({view, literal("{effect = 'EFFECT_SUNNY_DAY'}"), 0})[0].integer(), sun) << known;
  }
}

// The draw is the highest there is, and the enemy is the faster one. RECOVER and TOXIC are then
// worth copying, while MILK_DRINK and REST leave the score alone.
TEST(Gen2Layers, OnlyAUsefulMoveIsWorthCopying) {
  const Function score(Ai::builtIn().byId().table("SMART"_n).get("score"_n));
  for (const auto& [last, added] : {std::pair{"RECOVER", -2}, {"TOXIC", -2}, {"MILK_DRINK", 0}, {"REST", 0}}) {
    const AiLayerView view(
        literal("{context = {smart = {enemyFaster = true}}, random = function(most) return most - 1 end}"));
    SmartAiState(AiChoiceContext(view.context().raw()).smart().raw()).playerLastMove() = last;
    EXPECT_EQ(score({view, literal("{effect = 'EFFECT_MIRROR_MOVE'}"), 0})[0].integer(), added) << last;
  }
}

TEST_F(Duel, ATrainerWithdrawsOneThatIsAboutToPerishUnlessItIsHeld) {
  TrainerRecord trainer = trainerWith(Table::list({monster("NIBBIN", 9, {"FLOP"}), monster("PECKIT", 9, {"FLOP"})}));
  trainer.set("attributes"_n, Table::list({0, 0, 0, 0, 0, 1, 0}));
  Battle& fight = begin(Table::list({monster("FERNYX", 9, {"FLOP"})}), {}, trainer);
  Volatile::of(fight.enemy()).perish() = 1;
  Volatile::of(fight.player()).trapsTarget() = true;
  // Nothing may be drawn while the monster is held. If the first call took the 96, the second
  // would get the 95 and switch, and the expectations below would fail. Of 100, 96 is too high and
  // 95 is enough.
  rolls = {{{96, 100}, {95, 100}}};
  EXPECT_FALSE(EnemyChoice(fight).enemyTrySwitchOrItem());
  Volatile::of(fight.player()).trapsTarget().clear();
  EXPECT_FALSE(EnemyChoice(fight).enemyTrySwitchOrItem());
  EXPECT_TRUE(EnemyChoice(fight).enemyTrySwitchOrItem());
  EXPECT_THAT(told(fight.takeEvents()), ElementsAre("TRAINER withdrew NIBBIN!", "TRAINER sent out PECKIT!"));
}

// The player's speed of 50 against 100 gives 50 * 32 / (100 / 4) = 64, and each try adds 30. So
// the first needs a draw below 94 and the second one below 124: 94 just fails and 123 just
// succeeds.
TEST_F(Duel, EachTryToRunHasBetterOdds) {
  Battle& fight = begin(Table::list({monster("FERNYX", 9, {})}), monster("NIBBIN", 9, {}));
  fight.enemy().stats().set("speed"_n, 100);
  rolls = {{{94, 256}, {123, 256}}};
  EXPECT_FALSE(Escape(fight).tryRun(50));
  EXPECT_TRUE(Escape(fight).tryRun(50));
}

// The badge adds an eighth, 80 to 90, but only for some values of the special attack: 206 and 888
// have it, 200 and 500 don't. It is no simple threshold, so don't replace the pairs by a single
// limit. Both sides get the same stats, which shows that the badge serves the player alone.
TEST_F(Duel, TheSeventhBadgeRaisesSpecialDefenseByTheSpecialAttack) {
  save.player().badges().set("RIMEBADGE"_n, true);
  Battle& fight = begin(Table::list({monster("FERNYX", 9, {})}), monster("NIBBIN", 9, {}));
  for (const auto& [attack, defense] : {std::pair{200, 80}, {206, 90}, {500, 80}, {888, 90}}) {
    for (const Camp camp : BOTH_CAMPS)
      fight.active(camp).set("stats"_n, Table::make({{"specialAttack"_n, attack}, {"specialDefense"_n, 80}}));
    EXPECT_EQ(BattleStats(fight).battleStat(fight.player(), battleStats::SPECIAL_DEFENSE), defense) << attack;
    EXPECT_EQ(BattleStats(fight).battleStat(fight.enemy(), battleStats::SPECIAL_DEFENSE), 80);
  }
}

// For most items 63 sets them off and 64 doesn't. BRIGHTPOWDER takes 64 * 100 / 256 = 25 from an
// accuracy of 100, so 75 misses and 74 hits. CRITICAL_UP shows in what is asked: the critical hit
// is drawn of 8 instead of 15. The foe is at level 90 and ours at 5, so whoever moves second
// without help may not move at all.
TEST_F(Duel, HeldItemsActByTheirChance) {
  const struct {
    const char *effect, *foesMove;
    std::deque<std::pair<int, int>> drawn;  // after the foe's choice; the item's chance is 64 of 256
    std::string line;
    bool said;
  } cases[] = {
      {"FIRST_MOVE",
       "BUMP",
       {{63, 256}, {0, 100}, {1, 15}, {0, 16}, {0, 256}, {0, 100}, {1, 15}, {0, 16}},
       "FERNYX\nused",
       true},
      {"FIRST_MOVE", "BUMP", {{64, 256}, {0, 256}, {0, 100}, {1, 15}, {0, 16}}, "FERNYX\nused", false},
      {"HANG_ON",
       "BUMP",
       {{0, 256}, {0, 100}, {1, 15}, {0, 16}, {63, 256}, {0, 100}, {1, 15}, {0, 16}},
       "hung on with",
       true},
      {"HANG_ON", "BUMP", {{0, 256}, {0, 100}, {1, 15}, {0, 16}, {64, 256}}, "hung on with", false},
      {"BRIGHTPOWDER", "SURF", {{0, 256}, {75, 100}, {0, 100}, {1, 15}, {0, 16}}, "attack missed", true},
      {"BRIGHTPOWDER", "SURF", {{0, 256}, {74, 100}, {1, 15}, {0, 16}}, "attack missed", false},
      {"FLINCH", "COUNTER", {{0, 100}, {1, 15}, {0, 16}, {63, 256}, {0, 256}}, "flinched", true},
      {"CRITICAL_UP", "FLOP", {{0, 256}, {0, 100}, {0, 8}, {0, 16}}, "critical", true},
      {"PREVENT_CONFUSE", "CONFUSING_HUM", {{0, 256}, {0, 100}, {0, 100}, {1, 15}, {0, 16}}, "confused", false},
  };
  for (const auto& [effect, foesMove, drawn, line, said] : cases) {
    SCOPED_TRACE(effect);
    const Table item = Table::make({{"heldEffect"_n, std::string("HELD_") + effect}, {"heldParameter"_n, 64}});
    data.table("items"_n).set("CHARM"_n, item);
    data.table("moves"_n).table("SURF"_n).set("accuracy"_n, 100);
    Monster own = monster("FERNYX", 5, {"BUMP"});
    own.item("CHARM");
    // From the second case on, rolls still holds the emptied list of the case before, so this must
    // not draw anything: a draw would throw.
    begin(Table::list({own}), monster("NIBBIN", 90, {foesMove}));
    rolls = drawn;
    // The foe has one move, and choosing it still costs a draw of 1. It comes first in every case.
    rolls->emplace_front(0, 1);
    EXPECT_EQ(testing::Value(attack("BUMP"), testing::Contains(testing::HasSubstr(line))), said);
    // Rolls left over would mean that a step was skipped, so the order and number of draws are
    // tested along with the text.
    EXPECT_THAT(*rolls, testing::IsEmpty());
  }
}

TEST_F(Duel, HeldCuresAreUsedUpAndStrugglingHurtsAGhost) {
  Monster own = monster("FERNYX", 30, {}), ghost = monster("NIBBIN", 30, {"FLOP"});
  // The type belongs to the species record in the data, so it has to be changed there. Struggling
  // has to get through to a ghost, or there would be no recoil.
  ghost.speciesIn(data).set("types"_n, Table::list({"GHOST"}));
  own.item("SOUR_BERRY");
  own.status(Status::TOXIC);
  begin(Table::list({own}), ghost);
  EXPECT_THAT(attack(""), IsSupersetOf({"FERNYX has no moves left!", "FERNYX is hit with recoil!",
                                        "FERNYX's SOUR BERRY cured its status!"}));
  EXPECT_EQ(own.item(), std::nullopt);
}

}  // namespace kirvane::gen2
