// What the player owns: monsters, items, money, and the fruit of the trees.
#include "core/Game.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Glyphid.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Variables.h"
#include "world/gen2/Warps.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {

namespace {

// With a full party it goes into a box.
Monster giveMonsterTo(World& world, const Value& species, int level, const Value& item, const Table& named) {
  // Only a monster with a `named` table gets this id; otherwise stampOT marks it from the save.
  constexpr int GIVER_ID = 1001;
  // An item that resolves to an empty name means that nothing is held. It is passed on as nullopt,
  // so no monster carries an item with an empty id.
  const std::string held = world.numbers().item(item);
  Monster monster = Mon::make(world.game().data(), world.numbers().species(species), level,
                              {.item = held.empty() ? std::nullopt : std::optional(held)});
  // The save has not been touched up to here, so a monster that cannot be made leaves party and
  // boxes as they were, and the script gets an absent one.
  if (monster.absent()) return {};
  Save save = world.save();
  // Without `named` the monster counts as the player's own, caught at the present site. With it,
  // nickname and trainer come from the table, and the place of the catch is "unknown".
  if (named.absent()) {
    Mon::stampOT(save, monster);
    Mon::setCaughtData(monster, world.catchSite());
  } else {
    monster.set("nickname"_n, named.get("nickname"_n));
    monster.ot(named.get("otName"_n).text());
    monster.otName(named.get("otName"_n).text());
    monster.otId(GIVER_ID);
    Mon::setGiftCaughtData(monster, "unknown");
  }
  // Both arms of the choice must have one type, hence the cast to void. Name and trainer are set
  // before this step, so they are already on the monster when it is stored.
  save.party().full() ? void(Boxes::depositAnywhere(save, monster)) : save.party().append(monster);
  save.markVoskdex(monster.species());
  Glyphid::registerCatch(save, monster);
  return monster;
}

// Unlike giveMonsterTo this has no box to fall back on: with a full party no egg is made and the
// script gets false. The party is asked first, so a refusal changes nothing.
bool giveEggTo(World& world, const Value& species, int level) {
  const Save save = world.save();
  const Table data = world.game().data();
  if (save.party().full()) return false;
  Monster egg = Mon::make(data, world.numbers().species(species), level, {.happiness = Breeding::HATCH_HAPPINESS});
  if (egg.absent()) return false;
  // The steps to hatching depend on the species, so they are read from the monster just made,
  // after the check that there is one.
  egg.makeEgg(egg.speciesIn(data).eggSteps());
  egg.nickname(Breeding::EGG_NAME);
  // With 0 HP the egg fails any test for a party member with HP left.
  egg.hp(0);
  Mon::stampOT(save, egg);
  save.party().append(egg);
  return true;
}

void addBagHooks(World& world, Hooks& hooks) {
  const auto bag = [&world] { return Bag(world.save(), world.game().data()); };
  const auto idOf = [&world](const Value& item) { return world.numbers().item(item); };
  // An unknown item resolves to an empty id, and the && then keeps it from reaching the bag.
  // Otherwise the answer is whatever add reports.
  hooks.script(VmHooks::giveItem,
               [=](const Value& item, int count) { return !idOf(item).empty() && bag().add(idOf(item), count); });
  hooks.both(VmHooks::hasItem, [=](const Value& item) { return bag().has(idOf(item)); });
  // All or nothing: with 3 in the bag and 5 asked for, none is removed and the answer is false.
  hooks.both(VmHooks::takeItem, [=](const Value& item, int count) {
    // Counted before the removal and kept, since a count afterwards would be wrong: taking 5 of 5
    // leaves 0, which is less than 5.
    const bool enough = bag().count(idOf(item)) >= count;
    if (enough) bag().remove(idOf(item), count);
    return enough;
  });
  hooks.script(VmHooks::getItemPocket, [=](const Value& item) { return bag().pocketOf(idOf(item)); });
  hooks.special(SpecialHooks::itemIndex, [&world](const std::string& id) { return world.numbers().itemNumber(id); });

  hooks.script(VmHooks::fruitTreeItem, [&world](int tree) { return world.routines().fruitTreeItem(tree); });
  hooks.script(VmHooks::fruitTreeReset, [&world] { world.routines().fruitTreeReset(); });
  hooks.script(VmHooks::fruitTreePicked, [&world](int tree) { return world.routines().fruitTreePicked(tree); });
  hooks.script(VmHooks::fruitTreePick, [&world](int tree) { world.routines().fruitTreePick(tree); });
  hooks.special(SpecialHooks::setPemmickNuttelQuantity,
                [&world](int count) { world.variables().write(scriptVariable("VAR_FRUIT_HANDED_IN"), count); });
}

void addFundsHooks(World& world, Hooks& hooks) {
  // Any value but 0 means the savings kept by mom, and 0 the money that the player carries.
  // setMoney chooses in the same way, so a script must use the same value to read and to write one
  // account.
  const auto money = [&world](int savings) {
    return savings ? world.save().mom().savedMoney() : world.save().player().money();
  };
  hooks.script(VmHooks::getMoney, money);
  hooks.special(SpecialHooks::money, money);
  hooks.both(VmHooks::setMoney, [&world](int savings, int amount) {
    savings ? world.save().mom().savedMoney(amount) : world.save().player().money(amount);
  });
  const auto coins = [&world] { return world.save().player().coins(); };
  hooks.script(VmHooks::getCoins, coins);
  hooks.special(SpecialHooks::coins, coins);
  hooks.script(VmHooks::setCoins, [&world](int count) { world.save().player().coins(count); });
}

}  // namespace

void addPossessionHooks(World& world, Hooks& hooks) {
  addBagHooks(world, hooks);
  addFundsHooks(world, hooks);
  hooks.script(VmHooks::giveVosk, [&world](const Value& species, int level, const Value& item, const Table& named) {
    return giveMonsterTo(world, species, level, item, named);
  });
  hooks.script(VmHooks::giveEgg,
               [&world](const Value& species, int level) { return giveEggTo(world, species, level); });
  // An egg does not count, even one of the species asked for. The first match ends the search, and
  // an empty party gives false.
  hooks.script(VmHooks::hasVosk, [&world](const Value& species) {
    for (const Monster& monster : world.save().party())
      if (!monster.isEgg() && monster.species() == world.numbers().species(species)) return true;
    return false;
  });
  hooks.both(VmHooks::healParty, [&world] { healParty(world.save()); });
  hooks.special(SpecialHooks::party, [&world] { return world.save().party(); });
  hooks.special(SpecialHooks::monIndex, [&world](const std::string& id) { return world.numbers().speciesNumber(id); });
}

}  // namespace kirvane::gen2
