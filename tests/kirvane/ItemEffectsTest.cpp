/*
 * Runs items against one monster and checks both the returned result and the records it changed.
 * Each test prepares its state through short Lua statements, calls use, then reads fields back as
 * text. The monster, save, dataset and battle are shared between C++ and Lua, so a change made on
 * one side is seen on the other. Until fight is called the battle stays empty, which is how an
 * item is used in the field.
 */
#include "kirvane/ItemEffects.h"

#include <gmock/gmock.h>

#include "core/GameVersion.h"
#include "kirvane/Kirvane.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/TestMods.h"

namespace kirvane {
namespace {

using Outcome = ItemResult::Outcome;

// Its Lua knows the target as `mon`, and a battle's record as `battle`.
class Items : public testing::Test {
 protected:
  // Lua gets the same tables as C++, so the snippets of the tests edit the records that use reads.
  Items() {
    for (const auto& [name, record] : {std::pair{"data"_n, data}, {"save"_n, save}}) mods.globals.set(name, record);
    meet("NIBBIN");
  }
  // Puts back the edition that one of the tests changes, since the setting does not belong to the
  // fixture.
  ~Items() override { GameVersion::set("oxa"); }
  // Drawing the lowest number each time makes the same monster on every run. The party and the Lua
  // global are replaced as well, or they would still hold the previous monster.
  void meet(const std::string& species) {
    mon = Kirvane::make(data, species, 20, [](int lowest, int) { return lowest; });
    save.set("party"_n, Table::list({mon}));
    mods.globals.set("mon"_n, mon);
  }
  // The foe has a second monster on its bench, for items that reach beyond the two battlers.
  void fight(const char* kind) {
    const Monster foe = Kirvane::make(data, "PECKIT", 5), benched = Kirvane::make(data, "QUIB", 5);
    battle = Table::make({{"kind"_n, kind},
                          {"player"_n, Battler::make(data, mon, true, save)},
                          {"enemy"_n, Battler::make(data, foe, false)},
                          {"enemyParty"_n, Table::list({foe, benched})}});
    mods.globals.set("battle"_n, battle);
  }
  // The context is built anew for each call, so changes to battle and around count from the next
  // use.
  ItemResult use(const std::string& item, std::optional<int> move = {}) {
    return ItemEffects::use({data, save, item, mon, BattleBasics(battle), move, {}, around});
  }
  std::string shown(const std::string& expression) { return mods.lua("return " + expression).shown(); }

  // POTION and the machines are the items with records here; the others are recognised by name
  // without one. CUT and BIDE are in tmhm and SURF is not, which decides what a machine may teach.
  Table data = Table(Function::compile(R"(
    local function species(name, more)
      more.name, more.types, more.growthRate, more.catchRate = name, {'NORMAL'}, 'MEDIUM_FAST', 45
      more.baseStats = {hp = 40, attack = 50, defense = 40, speed = 50, special = 40}
      more.level1Moves, more.tmhm = {'BUMP', 'GROWL'}, {'CUT', 'BIDE'}
      return more
    end
    return {
      kirvane = {NIBBIN = species('NIBBIN', {}), PECKIT = species('PECKIT', {}), QUIB = species('QUIB', {}),
                 BRAMBLIT = species('BRAMBLIT', {evolutions = {{method = 'ITEM', item = 'THUNDER_STONE', species = 'BRAMBOLT'}}}),
                 BRAMBOLT = species('BRAMBOLT', {})},
      moves = {BUMP = {name = 'BUMP', pp = 35}, GROWL = {name = 'GROWL', pp = 40}},
      items = {POTION = {}, HM_CUT = {machine = {kind = 'HM', move = 'CUT'}}, HM_SURF = {machine = {kind = 'HM', move = 'SURF'}},
               TM_BIDE = {machine = {kind = 'TM', move = 'BIDE'}}},
      constants = {},
    })",
                                       "=data")({})[0]);
  Table save = literal("{player = {name = 'ARLO', id = 7}, flags = {}}");
  TestMods mods;
  Monster mon;
  Table battle;
  ItemUse::Around around;
};

TEST_F(Items, ChangeAMonsterOrAreRefusedAndChangeNothing) {
  // `before` is a Lua statement run on a fresh monster, `look` a Lua expression read after the
  // use, and `after` its value as text.
  struct Case {
    const char *item, *before;
    Outcome outcome;
    const char *look, *after;
  };
  constexpr auto CONSUMED = ItemResult::consumed, FAILED = ItemResult::failed;
  // Healing stops at the maximum: 18 of 20 becomes 20. REVIVE gives half, rounded down: 35 becomes
  // 17. With no move chosen, ETHER looks at the first move and fails if that is full, while ELIXER
  // also fills the second. Each PP Up adds a fifth of the base: 35 + 2 * 7 = 49, and using one
  // lifts 1 to 8. PROTEIN adds 2560 below 25600, so 25599 becomes 28159. HP_UP raises the maximum
  // but not the current HP, whereas RARE_CANDY adds the gain to both, even from 0. SUPER_REPEL
  // replaces the 50 steps left with 200.
  const Case cases[] = {
      {"POTION", "mon.stats.hp, mon.hp = 20, 18", CONSUMED, "mon.hp", "20"},
      {"SODA_POP", "mon.stats.hp, mon.hp = 200, 1", CONSUMED, "mon.hp", "61"},
      {"MAX_POTION", "mon.hp = 0", FAILED, "mon.hp", "0"},
      {"POTION", "mon.status = 'PSN'", FAILED, "mon.status", "PSN"},
      {"FULL_RESTORE", "mon.status = 'PSN'", CONSUMED, "mon.status", "nil"},
      {"FULL_RESTORE", "mon.stats.hp, mon.hp, mon.status = 300, 1, 'BRN'", CONSUMED, "mon.status or mon.hp", "300"},
      {"FULL_RESTORE", "", FAILED, "mon.status", "nil"},
      {"ANTIDOTE", "mon.status = 'PAR'", FAILED, "mon.status", "PAR"},
      {"FULL_HEAL", "mon.status = 'PAR'", CONSUMED, "mon.status", "nil"},
      {"REVIVE", "mon.stats.hp, mon.hp = 35, 0", CONSUMED, "mon.hp", "17"},
      {"MAX_REVIVE", "mon.hp = 1", FAILED, "mon.hp", "1"},
      {"ETHER", "mon.moves = {{id = 'BUMP', pp = 1}}", CONSUMED, "mon.moves[1].pp", "11"},
      {"MAX_ETHER", "data.moves.BUMP.pp, mon.moves = 35, {{id = 'BUMP', pp = 1, ppUps = 2}}", CONSUMED,
       "mon.moves[1].pp", "49"},
      {"ETHER", "mon.moves[2].pp = 0", FAILED, "mon.moves[2].pp", "0"},
      {"ELIXER", "mon.moves[2].pp = 0", CONSUMED, "mon.moves[2].pp", "10"},
      {"PP_UP", "data.moves.BUMP.pp, mon.moves = 35, {{id = 'BUMP', pp = 1}}", CONSUMED,
       "mon.moves[1].pp .. ' ' .. mon.moves[1].ppUps", "8 1"},
      {"PP_UP", "mon.moves[1].ppUps = 3", FAILED, "mon.moves[1].ppUps", "3"},
      {"PROTEIN", "mon.statExp.attack = 25599", CONSUMED, "mon.statExp.attack", "28159"},
      {"PROTEIN", "mon.statExp.attack = 25600", FAILED, "mon.statExp.attack", "25600"},
      {"HP_UP", "full = mon.hp", CONSUMED, "mon.stats.hp > full and mon.hp == full", "true"},
      {"RARE_CANDY", "full, mon.hp = mon.hp, 0", CONSUMED, "mon.hp == mon.stats.hp - full and mon.level", "21"},
      {"RARE_CANDY", "data.constants.levelCap = 20", CONSUMED, "mon.level", "21"},
      {"SUPER_REPEL", "save.repelSteps = 50", CONSUMED, "save.repelSteps", "200"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(std::string(each.item) + " after " + each.before);
    // The monster is renewed for each case, but the dataset and save keep what earlier cases
    // wrote.
    meet("NIBBIN");
    mods.lua(each.before);
    EXPECT_EQ(use(each.item).outcome, each.outcome);
    EXPECT_EQ(shown(each.look), each.after);
  }
}

TEST_F(Items, OfTheFieldAreRefusedInABattleAndThoseOfBattlesInTheField) {
  const std::vector<std::string> notTime{ItemEffects::notTime(data, save)};
  // A name that no effect knows gets the same answer as an item used at the wrong time.
  for (const char* item : {"X_ATTACK", "DIRE_HIT", "VOSK_DOLL", "TOBRINS_PARCEL", "NO_SUCH"})
    EXPECT_EQ(use(item).messages, notTime) << item;
  fight("trainer");
  // VOSK_DOLL is listed here too, because it works in a wild battle and not in a trainer's.
  for (const char* item : {"RARE_CANDY", "MOON_STONE", "IRON", "PP_UP", "REPEL", "COIN_CASE", "HM_CUT", "OLD_ROD",
                           "BICYCLE", "DOZUZE_VARE", "TOWN_MAP", "ITEMFINDER", "VOSK_DOLL"})
    EXPECT_EQ(use(item).messages, notTime) << item;
  // The refused RARE_CANDY must not have raised the level.
  EXPECT_EQ(mon.level(), 20);
  fight("wild");
  EXPECT_EQ(use("VOSK_DOLL").outcome, ItemResult::consumedEscape);
}

TEST_F(Items, StrengthenTheBattlerAndAreUsedUpAtTheHighestStageToo) {
  fight("wild");
  // One stage below the highest, so the first use reaches 6 and the second finds no room.
  mods.lua("battle.player.stages.speed, battle.player.hazeStatReset = 5, true");
  EXPECT_THAT(use("X_SPEED").afterMessages, testing::ElementsAre("NIBBIN's\nSPEED rose!"));
  const ItemResult again = use("X_SPEED");
  EXPECT_EQ(again.outcome, ItemResult::consumed);
  EXPECT_THAT(again.afterMessages, testing::ElementsAre("Nothing happened!"));
  // Reads 6 only if the flag was cleared as well; a flag still set would show as true.
  EXPECT_EQ(shown("battle.player.hazeStatReset or battle.player.stages.speed"), "6");

  for (const auto& [item, field] :
       {std::pair{"X_ACCURACY", "xAccuracy"}, {"DIRE_HIT", "focusEnergy"}, {"GUARD_SPEC", "mist"}}) {
    EXPECT_EQ(shown(std::string("not battle.player.") + field), "true");
    EXPECT_TRUE(use(item).useJingle);
    EXPECT_EQ(shown(std::string("battle.player.") + field), "true");
  }
  // Curing the poison clears the counter of the player's battler. The expression falls through to
  // the foe's 2, which must stay.
  mods.lua("mon.status, battle.player.toxicCounter, battle.enemy.toxicCounter = 'PSN', 3, 2");
  use("ANTIDOTE");
  EXPECT_EQ(shown("battle.player.toxicCounter or battle.enemy.toxicCounter"), "2");
}

TEST_F(Items, TheFluteWakesTheBenchInABattleAndOnAMapWhoeverSleepsBesideThePlayer) {
  // Nobody sleeps nearby yet, so the flute is merely played.
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::fluteField);
  around = {.mapId = "PIER_ROAD", .sleeper = literal("{id = 'SLEEPER'}")};
  const ItemResult woken = use("VOSK_FLUTE");
  EXPECT_EQ(woken.outcome, ItemResult::fluteWake);
  EXPECT_TRUE(woken.npc.is(around.sleeper) && woken.mapId == "PIER_ROAD");
  // The sleeper is still set, so this also shows that the follower comes first.
  around.followerSleeps = true;
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::fluteWakeBramblit);

  fight("trainer");
  // In a battle the sleepers of the map no longer count, and nobody in the battle is asleep yet.
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::failed);
  mods.lua("battle.enemyParty[2].status, mon.status = 'SLP', 'PAR'");
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::flute);
  // PAR appears only if the benched foe woke up and the player's paralysis was left alone.
  EXPECT_EQ(shown("battle.enemyParty[2].status or mon.status"), "PAR");
}

TEST_F(Items, TheThirdEditionsStarterRefusesAStone) {
  GameVersion::set("corsel");
  meet("BRAMBLIT");
  // Name and number match the player in the save, which marks the monster as the player's own.
  // Changing the number to 8 below is enough to lift the refusal.
  mods.lua("mon.ot, mon.otId = 'ARLO', 7");
  const ItemResult refused = use("THUNDER_STONE");
  EXPECT_THAT(refused.messages, testing::ElementsAre("BRAMBLIT\nis refusing!"));
  EXPECT_EQ(refused.cry, "BRAMBLIT");
  mods.lua("mon.otId = 8");
  EXPECT_EQ(use("THUNDER_STONE").evolveTo, "BRAMBOLT");
}

TEST_F(Items, StonesAndMachinesNameWhatFollowsAndAStoneIsNotSpentOnAnUnknownSpecies) {
  const LogWatch log;
  // One stone leads to a known species and one to a species without a record. BIDE is already
  // known, for the machine below.
  mods.lua(
      "data.kirvane.NIBBIN.evolutions = {{method = 'ITEM', item = 'MOON_STONE', species = 'QUIB'},"
      "{method = 'ITEM', item = 'FIRE_STONE', species = 'GONE'}} mon.moves = {{id = 'BIDE'}}");
  EXPECT_EQ(use("MOON_STONE").evolveTo, "QUIB");
  EXPECT_EQ(use("LEAF_STONE").outcome, ItemResult::failed);
  EXPECT_EQ(use("FIRE_STONE").outcome, ItemResult::failed);
  // A single line: the stone without a matching row fails silently, and the unknown species is
  // reported.
  EXPECT_THAT(log.lines(), testing::ElementsAre(testing::HasSubstr("unknown species GONE")));

  EXPECT_EQ(use("HM_CUT").outcome, ItemResult::learnKept);
  const ItemResult known = use("TM_BIDE"), barred = use("HM_SURF");
  EXPECT_THAT(known.messages, testing::ElementsAre("It knows that\nmove already!"));
  EXPECT_THAT(barred.messages, testing::ElementsAre("NIBBIN can't\nlearn that move!"));
  // Joined together, the two sounds show that just one of the refusals carries it.
  EXPECT_EQ(known.sound + barred.sound, "Denied");
}

TEST_F(Items, KeepTheirEffectWhenAModMakesMachinesOfThem) {
  // A healedFrom of 1 shows that the potion healed instead of teaching the move.
  mods.lua("data.items.POTION.machine = {move = 'BIDE', kind = 'TM'} mon.hp = 1");
  EXPECT_EQ(use("POTION").healedFrom, 1);
}

TEST_F(Items, OfAModAnswerForThemselvesButNeitherRaiseNorAskTheImpossible) {
  // Replaces the whole effect table on every call, so no field of an earlier effect lingers.
  const auto effect = [&](const std::string& fields) {
    mods.lua("data.items.POTION.effect = 'mine' data.item_effects = {mine = {" + fields + "}}");
    return use("POTION", 2);
  };
  // An effect returns its outcome, its messages and a table of further fields. The 0/0 is not a
  // number, so that field is dropped and the rest of the answer kept.
  const ItemResult kept =
      effect("use = function(ctx) return 'kept', {ctx.itemId, ctx.moveIndex}, {healedFrom = 0/0} end");
  EXPECT_EQ(kept.outcome, ItemResult::kept);
  EXPECT_THAT(kept.messages, testing::ElementsAre("POTION", "2"));
  EXPECT_FALSE(kept.healedFrom);
  // In turn: barred from the field, raising, lacking a use function, naming an unknown outcome, an
  // unknown move and an unknown species. Each ends as a plain failure.
  for (const char* fields : {"field = false, use = function() return 'consumed' end", "use = error", "",
                             "use = function() return 'whatever' end", "use = function() return 'learn', 'NO_MOVE' end",
                             "use = function() return 'consumed', nil, {evolveTo = 'NOBODY'} end"})
    EXPECT_EQ(effect(fields).outcome, ItemResult::failed) << fields;

  effect("needsTarget = false");
  // The mod's answer is found through the dataset; without it the built-in rule for potions
  // applies.
  EXPECT_FALSE(ItemEffects::needsTarget("POTION", Item::of(data, "POTION"), data));
  EXPECT_TRUE(ItemEffects::needsTarget("POTION", Item::of(data, "POTION")));
}

}  // namespace
}  // namespace kirvane
