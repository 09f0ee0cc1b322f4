/*
 * Calls the effects of items directly, without any menu, and checks the outcome, the texts and
 * what changed in monster, battle or save. meet() makes the target and fight() builds a battle
 * around it; until fight() is called, use() acts on the field. Tests prepare and read their values
 * through Lua, where an expression such as `a or b` shows in one look that the first is gone and
 * the second is left.
 */
#include "ui/field/bag/ItemEffects.h"

#include "base/Fields.h"
#include "core/GameVersion.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Save.h"
#include "support/Logged.h"
#include "support/WidgetTest.h"

namespace kirvane {
namespace {

using Outcome = ItemResult::Outcome;

// Its Lua knows the target as `mon`, and a battle's record as `battle`.
class Items : public WidgetTest {
 protected:
  Items() {
    game.data().set("text"_n, Table::make());
    meet("NIBBIN");
  }
  // The lowest roll is taken each time, so a species comes out the same in every round. Call it
  // before fight(), whose battler is built from the present `mon`.
  void meet(const std::string& species) {
    mon = Kirvane::make(game.data(), species, 20, [](int lowest, int) { return lowest; });
    game.save().set("party"_n, Table::list({mon}));
    game.globals.set("mon"_n, mon);
  }
  void fight(const char* kind) {
    const Monster foe = Kirvane::make(game.data(), "PECKIT", 5), benched = Kirvane::make(game.data(), "QUIB", 5);
    // The fighting foe is also first in `enemyParty`, so place 2 is the one on the bench.
    battle = Table::make({{"kind"_n, kind},
                          {"player"_n, Battler::make(game.data(), mon, true, game.save())},
                          {"enemy"_n, Battler::make(game.data(), foe, false)},
                          {"enemyParty"_n, Table::list({foe, benched})}});
    game.globals.set("battle"_n, battle);
  }
  // Without `move`, an item for a single move goes to the first one.
  ItemResult use(const std::string& item, std::optional<int> move = {}) {
    return ItemEffects::use({game.data(), game.save(), item, mon, BattleBasics(battle), move, overworld});
  }
  std::string shown(const std::string& expression) { return game.lua("return " + expression).shown(); }

  Monster mon;
  Table battle, overworld;
};

TEST_F(Items, ChangeAMonsterOrAreRefusedAndChangeNothing) {
  struct Case {
    const char *item, *before;
    Outcome outcome;
    const char *look, *after;
  };
  constexpr auto CONSUMED = ItemResult::consumed, FAILED = ItemResult::failed;
  // Amounts stop at the maximum, so 18 + 20 ends at 20, and half of 35 is rounded down to 17. Each
  // PP UP is worth a fifth of 35, so two of them make 35 + 2 * 7 = 49. For PROTEIN the limit of
  // 25600 is compared before 2560 is added, so 25599 may still grow to 28159. A fainted monster
  // that gets a candy gains just the growth of its maximum, and a repel replaces the steps that
  // are left.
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
      {"MAX_ETHER", "game.data.moves.BUMP.pp, mon.moves = 35, {{id = 'BUMP', pp = 1, ppUps = 2}}", CONSUMED,
       "mon.moves[1].pp", "49"},
      {"ETHER", "mon.moves[2].pp = 0", FAILED, "mon.moves[2].pp", "0"},
      {"ELIXER", "mon.moves[2].pp = 0", CONSUMED, "mon.moves[2].pp", "10"},
      {"PP_UP", "game.data.moves.BUMP.pp, mon.moves = 35, {{id = 'BUMP', pp = 1}}", CONSUMED,
       "mon.moves[1].pp .. ' ' .. mon.moves[1].ppUps", "8 1"},
      {"PP_UP", "mon.moves[1].ppUps = 3", FAILED, "mon.moves[1].ppUps", "3"},
      {"PROTEIN", "mon.statExp.attack = 25599", CONSUMED, "mon.statExp.attack", "28159"},
      {"PROTEIN", "mon.statExp.attack = 25600", FAILED, "mon.statExp.attack", "25600"},
      {"HP_UP", "full = mon.hp", CONSUMED, "mon.stats.hp > full and mon.hp == full", "true"},
      {"RARE_CANDY", "full, mon.hp = mon.hp, 0", CONSUMED, "mon.hp == mon.stats.hp - full and mon.level", "21"},
      {"RARE_CANDY", "game.data.constants.levelCap = 20", FAILED, "mon.level", "20"},
      {"SUPER_REPEL", "game.save.repelSteps = 50", CONSUMED, "game.save.repelSteps", "200"},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(std::string(each.item) + " after " + each.before);
    // Renews only the monster and the party. Changes to the game's data last into the following
    // cases, so the one that lowers the level cap has to come after the candy that works.
    meet("NIBBIN");
    game.lua(each.before);
    EXPECT_EQ(use(each.item).outcome, each.outcome);
    EXPECT_EQ(shown(each.look), each.after);
  }
}

TEST_F(Items, OfTheFieldAreRefusedInABattleAndThoseOfBattlesInTheField) {
  const std::vector<std::string> notTime{ItemEffects::notTime(game.data(), game.save())};
  for (const char* item : {"X_ATTACK", "DIRE_HIT", "VOSK_DOLL", "TOBRINS_PARCEL", "NO_SUCH"})
    EXPECT_EQ(use(item).messages, notTime) << item;
  // The doll is refused against a trainer as well, and accepted only in the wild battle below.
  fight("trainer");
  for (const char* item : {"RARE_CANDY", "MOON_STONE", "IRON", "PP_UP", "REPEL", "COIN_CASE", "HM_CUT", "OLD_ROD",
                           "BICYCLE", "DOZUZE_VARE", "TOWN_MAP", "ITEMFINDER", "VOSK_DOLL"})
    EXPECT_EQ(use(item).messages, notTime) << item;
  // A refused candy must not have raised the level on its way.
  EXPECT_EQ(mon.level(), 20);
  fight("wild");
  EXPECT_EQ(use("VOSK_DOLL").outcome, ItemResult::consumedEscape);
}

TEST_F(Items, StrengthenTheBattlerAndAreUsedUpAtTheHighestStageToo) {
  fight("wild");
  // One step below the highest stage: the first use reaches 6 and clears the haze mark, the second
  // changes nothing but is consumed all the same.
  game.lua("battle.player.stages.speed, battle.player.hazeStatReset = 5, true");
  EXPECT_THAT(use("X_SPEED").afterMessages, testing::ElementsAre("NIBBIN's\nSPEED rose!"));
  const ItemResult again = use("X_SPEED");
  EXPECT_EQ(again.outcome, ItemResult::consumed);
  EXPECT_THAT(again.afterMessages, testing::ElementsAre("Nothing happened!"));
  EXPECT_EQ(shown("battle.player.hazeStatReset or battle.player.stages.speed"), "6");

  for (const auto& [item, field] :
       {std::pair{"X_ACCURACY", "xAccuracy"}, {"DIRE_HIT", "focusEnergy"}, {"GUARD_SPEC", "mist"}}) {
    // Makes sure that the mark wasn't set before the item was used.
    EXPECT_EQ(shown(std::string("not battle.player.") + field), "true");
    EXPECT_TRUE(use(item).useJingle);
    EXPECT_EQ(shown(std::string("battle.player.") + field), "true");
  }
  // Curing the player's monster ends its own count of 3 and leaves the foe's 2, which is what the
  // expression then yields.
  game.lua("mon.status, battle.player.toxicCounter, battle.enemy.toxicCounter = 'PSN', 3, 2");
  use("ANTIDOTE");
  EXPECT_EQ(shown("battle.player.toxicCounter or battle.enemy.toxicCounter"), "2");
}

TEST_F(Items, TheFluteWakesTheBenchInABattleAndOnAMapOnlyASleeperRightBesideThePlayer) {
  overworld = record(R"(map = {id = 'PIER_ROAD'}, player = {cellX = 4, cellY = 4},
                        npcs = {{def = {name = 'PIER_ROAD_SLEEPER'}, cellX = 5, cellY = 5}})");
  // The sleeper at 5,5 lies diagonally from 4,4. Once the player is at 5,4 it answers, until its
  // flag says it was beaten.
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::fluteField);
  overworld.table("player"_n).set("cellX"_n, 5);
  EXPECT_TRUE(use("VOSK_FLUTE").npc.is(overworld.table("npcs"_n).get(1)));
  game.lua("game.save.flags = {EVENT_PIER_ROAD_SLEEPER_BEATEN = true}");
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::fluteField);

  // The map is still set, but the battle goes first: with nobody asleep the flute fails instead of
  // playing to the field.
  fight("trainer");
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::failed);
  game.lua("battle.enemyParty[2].status, mon.status = 'SLP', 'PAR'");
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::flute);
  // The benched foe is awake again, and the paralysis is left as it was, as the flute cures only
  // sleep.
  EXPECT_EQ(shown("battle.enemyParty[2].status or mon.status"), "PAR");
}

TEST_F(Items, TheThirdEditionsStarterWakesAtTheFluteAndRefusesAStone) {
  GameVersion::set("corsel");
  meet("BRAMBLIT");
  // Name and id both match the player's, so the monster counts as the player's own and refuses.
  // With id 8 against 7 it evolves like others.
  game.lua("mon.ot, mon.otId, game.save.player.id = game.save.player.name, 7, 7");
  EXPECT_THAT(use("THUNDER_STONE").messages, testing::ElementsAre("BRAMBLIT\nis refusing!"));
  game.lua("mon.otId = 8");
  EXPECT_EQ(use("THUNDER_STONE").evolveTo, "BRAMBOLT");

  overworld = record(R"(map = {id = 'BRACKWELL_VOSKCENTER'}, player = {cellX = 4, cellY = 4},
                        follower = {cellX = 4, cellY = 5})");
  // The follower wakes only while the scene is on and it stands one cell away; at 4,3 the player
  // is two away.
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::fluteField);
  overworld.set("bramblitBrennockSleepScene"_n, true);
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::fluteWakeBramblit);
  overworld.table("player"_n).set("cellY"_n, 3);
  EXPECT_EQ(use("VOSK_FLUTE").outcome, ItemResult::fluteField);
}

TEST_F(Items, StonesAndMachinesNameWhatFollowsAndAStoneIsNotSpentOnAnUnknownSpecies) {
  // GONE has no data, so that stone fails and is logged, while LEAF_STONE fails merely because no
  // evolution names it.
  game.lua(
      "game.data.kirvane.NIBBIN.evolutions = {{method = 'ITEM', item = 'MOON_STONE', species = 'QUIB'},"
      "{method = 'ITEM', item = 'FIRE_STONE', species = 'GONE'}} mon.moves = {{id = 'BIDE'}}");
  EXPECT_EQ(use("MOON_STONE").evolveTo, "QUIB");
  EXPECT_EQ(use("LEAF_STONE").outcome, ItemResult::failed);
  EXPECT_EQ(use("FIRE_STONE").outcome, ItemResult::failed);
  EXPECT_EQ(timesLogged("unknown species GONE"), 1);

  // A machine that can be taught only names its outcome here; the move itself isn't added.
  EXPECT_EQ(use("HM_CUT").outcome, ItemResult::learnKept);
  EXPECT_THAT(use("TM_BIDE").messages, testing::ElementsAre("It knows that\nmove already!"));
  // A move already known is refused without a sound, one that can't be learnt with one.
  EXPECT_EQ(told(), "");
  EXPECT_THAT(use("HM_SURF").messages, testing::ElementsAre("NIBBIN can't\nlearn that move!"));
  EXPECT_EQ(told(), "Denied");
}

TEST_F(Items, OfAModAnswerForThemselvesButNeitherRaiseNorAskTheImpossible) {
  const auto effect = [&](const std::string& fields) {
    // Each call replaces the mod's effects as a whole, so nothing of the fields tried before is
    // left over.
    game.lua("game.data.items.POTION.effect = 'mine' game.data.item_effects = {mine = {" + fields + "}}");
    return use("POTION", 2);
  };
  const ItemResult kept =
      effect("use = function(ctx) return 'kept', {ctx.itemId, ctx.moveIndex}, {healedFrom = 0/0} end");
  EXPECT_EQ(kept.outcome, ItemResult::kept);
  EXPECT_THAT(kept.messages, testing::ElementsAre("POTION", "2"));
  EXPECT_FALSE(kept.healedFrom);
  // Refused outside a battle, raising an error, having no function, and naming an outcome, a move
  // or a species that doesn't exist all end as a failure, not as an exception.
  for (const char* fields : {"field = false, use = function() return 'consumed' end", "use = error", "",
                             "use = function() return 'whatever' end", "use = function() return 'learn', 'NO_MOVE' end",
                             "use = function() return 'consumed', nil, {evolveTo = 'NOBODY'} end"})
    EXPECT_EQ(effect(fields).outcome, ItemResult::failed) << fields;

  effect("needsTarget = false");
  // Only with the game's data at hand can the mod's own answer be found; without it POTION needs a
  // target as usual.
  EXPECT_FALSE(ItemEffects::needsTarget("POTION", ItemDef::of(game.data(), "POTION"), game.data()));
  EXPECT_TRUE(ItemEffects::needsTarget("POTION", ItemDef::of(game.data(), "POTION")));
}

}  // namespace
}  // namespace kirvane
