/*
 * Uses items on monsters and compares the text, the answer and the whole record afterwards, so
 * that a refusal is shown to change nothing. Medicine, candy and stones go through one call, while
 * PP items go through another that takes a move's slot. Mods can replace an item's use or copy its
 * record, and the held effects have a table of their own whose changes are written back to the
 * items. That last step needs a snapshot taken before the mods run.
 */
#include "kirvane/gen2/ItemEffects.h"

#include "Menagerie.h"

namespace kirvane::gen2 {
namespace {

using Gen2Items = Menagerie;
const std::string NO_EFFECT = "It won't have any\neffect.";

TEST_F(Gen2Items, ChangeWhatTheySayAndARefusalNothing) {
  // One status of a mod names a class that an item heals, the other names none and so is cured by
  // nothing here.
  mods.lua("data.gen2Statuses = {rusty = {healClass = 'par'}, doomed = {}}");
  const struct {
    const char *item, *before;
    std::string text;
    const char* after = nullptr;  // none for a refusal
  } CASES[] = {
      {"SUPER_POTION", "hp = 30", "Pup\nrecovered 15 HP!", "hp = 45"},
      {"BERRY", "hp = 1, status = 'burn', nickname = '%d'", "%d\nrecovered 10 HP!", "hp = 11"},
      {"GNARL_ROOT", "hp = 1", "Pup\nrecovered 44 HP!", "hp = 45, happiness = 60"},
      {"POTION", "hp = 0", NO_EFFECT},
      {"POTION", "status = 'burn'", NO_EFFECT},
      {"POTION", "hp = 0, isEgg = true", "That can't be used\non an EGG."},
      {"FULL_RESTORE", "status = 'paralyze'", "Pup's\nhealth returned.", "status = false"},
      {"FULL_RESTORE", "status = 'poison', hp = 44", "Pup\nrecovered 1 HP!", "status = false, hp = 45"},
      {"FULL_RESTORE", "", NO_EFFECT},
      {"ANTIDOTE", "status = 'toxic', toxicCounter = 3", "Pup's\ncured of poison.",
       "status = false, toxicCounter = false"},
      {"EMBER_BERRY", "status = 'FRZ'", "Pup\nwas defrosted.", "status = false"},
      {"PARLYZ_HEAL", "status = 'Rusty'", "Pup's\nrid of paralysis.", "status = false"},
      {"YARROW_DUST", "status = 'sleep'", "Pup's\nhealth returned.", "status = false, happiness = 65"},
      {"BURN_HEAL", "status = 'poison'", NO_EFFECT},
      {"FULL_HEAL", "status = 'doomed'", NO_EFFECT},
      {"FULL_HEAL", "status = 'burn', hp = 0", NO_EFFECT},
      {"REVIVE", "hp = 0, status = 'burn'", "Pup\nis revitalized.", "hp = 22, status = false"},
      {"REVIVE", "hp = 0, maxHp = 1", "Pup\nis revitalized.", "hp = 1"},
      {"ROUSE_HERB", "hp = 0", "Pup\nis revitalized.", "hp = 45, happiness = 55"},
      {"MAX_REVIVE", "hp = 1", NO_EFFECT},
      {"RARE_CANDY", "level = 100", NO_EFFECT},
      {"HP_UP", "statExp = {hp = 25599}", "Pup's\nHEALTH rose.",
       "statExp = {hp = 28159}, happiness = 75, maxHp = 52, "
       "stats = {hp = 52, attack = 22, defense = 22, speed = 22, specialAttack = 25, specialDefense = 29}"},
      {"CALCIUM", "statExp = {special = 25600}", NO_EFFECT},
      {"MOON_STONE", "", NO_EFFECT},
      {"ETHER", "moves = {{id = 'A', pp = 0, maxPp = 9}}", NO_EFFECT},
      {"ROD", "hp = 1", NO_EFFECT},
  };
  // The monster has 45 HP at most: base 50 and an HP value of 3 at level 17 give 18, plus 27. So
  // SUPER_POTION heals 15 of 30, REVIVE gives 22, and a maximum of 1 still revives with 1. The
  // bitter medicines cost friendship from 70. HP_UP adds 2560 and refuses from 25600 on, and it
  // raises the maximum to 52 while HP stays 45. The nickname `%d` must come out as it is, not be
  // read as a format.
  for (const auto& each : CASES) {
    SCOPED_TRACE(std::string(each.item) + " on " + each.before);
    const Monster monster = changed(make("PUP", 17, 0x0011), each.before);
    // Parsed from text to get a record of its own, as a copy would share the table that the item
    // is about to change.
    Monster expected = changed(Monster(literal(spelled(monster))), each.after ? each.after : "");
    const ItemUseResult result = ItemEffects::useOnMon(each.item, monster, data);
    // `false` in a case only means no status. `cure` brings the expected record to the form that
    // the item leaves, or the texts would differ.
    if (!expected.status()) expected.cure();
    EXPECT_EQ(result.text(), each.text);
    EXPECT_EQ(result.used(), each.after != nullptr);
    EXPECT_EQ(spelled(monster), spelled(expected));
  }
}

TEST_F(Gen2Items, TheCandyAndAStoneTellWhatComesNext) {
  const Monster fainted = changed(make("PUP", 8), "hp = 0");
  EXPECT_EQ(spelled(ItemEffects::useOnMon("RARE_CANDY", fainted, data)),
            spelled(literal("{used = true, level = 9, learned = {'D'}, sfx = 'Sfx_DexFanfare5079', "
                            "text = 'Pup grew to\\nlevel 9!'}")));
  // The maximum grows from 26 to 28, and the fainted monster gets those 2 HP and so stands again.
  // The experience is that of level 9, 9 cubed.
  EXPECT_EQ(std::tuple(fainted.hp(), fainted.experience(), fainted.happiness()), std::tuple(2, 729, 75));
  const ItemUseResult stone = ItemEffects::useOnMon("MOON_STONE", make("DOG"), data);
  // A stone counts as used and names the evolution, but has no text of its own.
  EXPECT_TRUE(stone.used() && !stone.text());
  EXPECT_EQ(stone.evolution().into(), "WOLF");
}

TEST_F(Gen2Items, ACopyOfAStonesRecordMakesAStoneOfAnother) {
  mods.lua("data.kirvane.DOG.evolutions = {{method = 'EVOLVE_ITEM', item = 'TIDE_GLASS', into = 'WOLF'}}");
  // The species' row alone is not enough: until the item has a record, it does nothing.
  EXPECT_EQ(ItemEffects::useOnMon("TIDE_GLASS", make("DOG"), data).text(), NO_EFFECT);
  data.set("gen2ItemEffects"_n, Table::make({{"TIDE_GLASS"_n, ItemEffects::recordFor("MOON_STONE", data)}}));
  EXPECT_EQ(ItemEffects::partyAction("TIDE_GLASS", data), ItemEffects::STONE);
  // The copied record is matched by the name of the item in use, not by MOON_STONE, so DOG's new
  // row is found. PUP has no such row and refuses.
  EXPECT_EQ(ItemEffects::useOnMon("TIDE_GLASS", make("DOG"), data).evolution().into(), "WOLF");
  EXPECT_EQ(ItemEffects::useOnMon("TIDE_GLASS", make("PUP"), data).text(), NO_EFFECT);
}

TEST_F(Gen2Items, RestoreAndRaisePp) {
  const Monster monster =
      changed(make("PUP"), R"(moves = {{id = 'A', pp = 1, maxPp = 40}, {id = 'B', pp = 9, maxPp = 10},
                                                           {id = 'SKETCH', pp = 1, maxPp = 1}})");
  const struct {
    const char* item;
    std::optional<int> slot;
    std::string text, pp;
  } USES[] = {
      {"ZEST_BERRY", 1, "PP was restored.", "6 9 1"},
      {"ETHER", 3, NO_EFFECT, "6 9 1"},
      {"ELIXER", {}, "PP was restored.", "16 10 1"},
      {"PP_UP", 1, "Aim's PP\nincreased.", "23 10 1"},
      {"PP_UP", 1, "Aim's PP\nincreased.", "30 10 1"},
      {"PP_UP", 1, "Aim's PP\nincreased.", "37 10 1"},
      {"PP_UP", 1, "Aim's PP\nis maxed out.", "37 10 1"},
      {"PP_UP", 3, "SKETCH's PP\nis maxed out.", "37 10 1"},
      {"PP_UP", 4, NO_EFFECT, "37 10 1"},
      {"MAX_ETHER", 1, "PP was restored.", "61 10 1"},
      {"MAX_ELIXER", {}, NO_EFFECT, "61 10 1"},
      {"RARE_CANDY", 1, NO_EFFECT, "61 10 1"},
  };
  // The uses run in order on the same monster, so each row starts from the PP of the one before.
  // ELIXER restores 10 to each move but stops at its maximum, and succeeds if any move gains.
  // PP_UP adds 7 to both values, not 8, a fifth of 40: three of them make the maximum 61, and the
  // fourth is refused. SKETCH with its single PP is refused at once, and so is a slot with no
  // move.
  for (const auto& use : USES) {
    EXPECT_EQ(ItemEffects::usePpItem(use.item, monster, use.slot, data).text(), use.text) << use.item;
    EXPECT_EQ(each(monster.moves(), "pp"_n), use.pp) << use.item;
  }
}

TEST_F(Gen2Items, AModsUseComesFirstAndItsAnswerIsChecked) {
  mods.lua(R"(data.gen2ItemEffects = {
    BELL = {action = 'ring', use = function(c) return {used = true, text = c.item .. c.mon.name} end},
    ROD = {use = function() return true end}, BERRY = {use = function() return {} end},
    POTION = {use = error}, TWIG = {use = error}})");
  EXPECT_EQ(ItemEffects::partyAction("BELL", data), "ring");
  // Only an error falls back to the built-in use: POTION then heals 19, from 1 to the maximum of
  // 20. BERRY's empty answer and ROD's `true` are answers, so they count as no effect although
  // BERRY would have healed. TWIG has nothing to fall back on.
  for (const auto& [item, text] : {std::pair<const char*, std::string>{"BELL", "BELLPup"},
                                   {"ROD", NO_EFFECT},
                                   {"BERRY", NO_EFFECT},
                                   {"TWIG", NO_EFFECT},
                                   {"POTION", "Pup\nrecovered 19 HP!"}})
    EXPECT_EQ(ItemEffects::useOnMon(item, changed(make("PUP"), "hp = 1"), data).text(), text) << item;
}

TEST_F(Gen2Items, OnlyHeldRowsThatModsChangedGoBackToTheItems) {
  data.set("gen2HeldItems"_n, ItemEffects::heldItemsFrom(data.table("items"_n)));
  // Has to be taken before the mods run, and hold values of its own, because the last step changes
  // a row in place and that must be noticed.
  const Table snapshot = ItemEffects::heldSnapshot(data.table("gen2HeldItems"_n));
  mods.lua("data.items.BERRY.heldParameter = 99");
  // The mod wrote to the item itself. The held row is as it was in the snapshot, so it is not
  // written back over the 99.
  EXPECT_EQ(ItemEffects::applyHeldItems(data, snapshot), 0);
  mods.lua(
      "local held = data.gen2HeldItems held.BELL, held.ROD, held.GHOST = nil, {heldEffect = 'DIP'}, {heldEffect = "
      "'X'}");
  // Counts BELL, whose effect is taken away, and ROD, which gets 0 for the parameter it lacks.
  // GHOST is no item and is passed over.
  EXPECT_EQ(ItemEffects::applyHeldItems(data, snapshot), 2);
  expect({{"return data.items.BELL, data.items.ROD, data.items.BERRY.heldParameter",
           "{}, {heldEffect = 'DIP', heldParameter = 0}, 99"}});
  mods.lua("data.gen2HeldItems.BERRY.heldParameter = 5");
  // Now the held row itself differs from the snapshot, so its 5 replaces the item's 99.
  ItemEffects::applyHeldItems(data, snapshot);
  expect({{"return data.items.BERRY.heldParameter", "5"}});
}

}  // namespace
}  // namespace kirvane::gen2
