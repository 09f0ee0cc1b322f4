/*
 * Carries out the use of an item and answers questions about items by their ids. A table sorts the
 * ids into kinds, and ItemEffects::use picks a handler by kind, but a record in `item_effects`
 * goes before all of that. Some uses change the save or the monster; others, such as fishing or
 * the town map, only come back as an outcome for the caller to act on.
 */
#include "kirvane/ItemEffects.h"

#include "core/Data.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "kirvane/ItemClass.h"
#include "kirvane/Save.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

using Is = ItemClass;

// Positional rows go by id, kind, amount and status; rows that need only a stat name their fields
// to skip the two between. The kind decides how an amount is read: 50 is HP for SUPER_POTION, but
// half of all HP for REVIVE.
constexpr ItemClass ITEM_CLASSES[] = {
    {"VOSK_BALL", Is::ball},
    {"GREAT_BALL", Is::ball},
    {"ULTRA_BALL", Is::ball},
    {"DIZOZE_VEVE", Is::ball},
    {"SAFARI_BALL", Is::ball},
    {"VOSK_FLUTE", Is::flute},
    {.id = "X_ATTACK", .kind = Is::statBoost, .stat = Stat::attack},
    {.id = "X_DEFEND", .kind = Is::statBoost, .stat = Stat::defense},
    {.id = "X_SPEED", .kind = Is::statBoost, .stat = Stat::speed},
    {.id = "X_SPECIAL", .kind = Is::statBoost, .stat = Stat::special},
    {"X_ACCURACY", Is::aim},
    {"DIRE_HIT", Is::nerve},
    {"GUARD_SPEC", Is::ward},
    {"VOSK_DOLL", Is::doll},
    {"ETHER", Is::ether, 10},
    {"MAX_ETHER", Is::ether, Is::ALL},
    {"ELIXER", Is::elixir, 10},
    {"MAX_ELIXER", Is::elixir, Is::ALL},
    {"POTION", Is::healing, 20},
    {"SUPER_POTION", Is::healing, 50},
    {"HYPER_POTION", Is::healing, 200},
    {"FRESH_WATER", Is::healing, 50},
    {"SODA_POP", Is::healing, 60},
    {"LEMONADE", Is::healing, 80},
    {"MAX_POTION", Is::healing, Is::ALL},
    {"FULL_RESTORE", Is::fullRestore, Is::ALL},
    {"ANTIDOTE", Is::cure, 0, Status::POISON},
    {"BURN_HEAL", Is::cure, 0, Status::BURN},
    {"ICE_HEAL", Is::cure, 0, Status::FREEZE},
    {"AWAKENING", Is::cure, 0, Status::SLEEP},
    {"PARLYZ_HEAL", Is::cure, 0, Status::PARALYSIS},
    {"FULL_HEAL", Is::cure},
    {"REVIVE", Is::revive, 50},
    {"MAX_REVIVE", Is::revive, 100},
    {"RARE_CANDY", Is::candy},
    {"FIRE_STONE", Is::stone},
    {"WATER_STONE", Is::stone},
    {"THUNDER_STONE", Is::stone},
    {"LEAF_STONE", Is::stone},
    {"MOON_STONE", Is::stone},
    {.id = "HP_UP", .kind = Is::vitamin, .stat = Stat::hp},
    {.id = "PROTEIN", .kind = Is::vitamin, .stat = Stat::attack},
    {.id = "IRON", .kind = Is::vitamin, .stat = Stat::defense},
    {.id = "CARBOS", .kind = Is::vitamin, .stat = Stat::speed},
    {.id = "CALCIUM", .kind = Is::vitamin, .stat = Stat::special},
    {"PP_UP", Is::ppUp},
    {"OLD_ROD", Is::rod},
    {"GOOD_ROD", Is::rod},
    {"SUPER_ROD", Is::rod},
    {"BICYCLE", Is::bicycle},
    {"DOZUZE_VARE", Is::escape},
    {"TOWN_MAP", Is::townMap},
    {"ITEMFINDER", Is::itemFinder},
    {"COIN_CASE", Is::coinCase},
    {"REPEL", Is::repel, 100},
    {"SUPER_REPEL", Is::repel, 200},
    {"MAX_REPEL", Is::repel, 250},
};

Table effectOf(const Item& item, const Table& data) {
  return data.table("item_effects"_n).table(item.effect());
}

// Gets what no other handler took, so an id that the table lacks ends in the default case and is
// refused.
ItemResult useTool(const ItemUse& use, const ItemClass& item) {
  const bool inBattle = !use.battle.absent(), afloat = use.around.surfing;
  // The outcome given here is the one for a use that is allowed. Rods and the bicycle are refused
  // on water as well as in battle, the others only in battle.
  const auto unless = [&](bool refused, ItemResult::Outcome outcome) {
    return refused ? notTimeFor(use) : ItemResult{outcome};
  };
  switch (item.kind) {
    case Is::rod:
      return unless(inBattle || afloat, ItemResult::fish);
    case Is::bicycle:
      return unless(inBattle || afloat, ItemResult::bicycle);
    case Is::escape:
      return unless(inBattle, ItemResult::dozuzeVare);
    case Is::townMap:
      return unless(inBattle, ItemResult::townMap);
    case Is::itemFinder:
      return unless(inBattle, ItemResult::itemFinder);
    // Neither this case nor repel looks at the battle, because ItemEffects::use has already
    // refused both kinds there.
    case Is::coinCase:
      // The count travels as a refusal, so the outcome is failed, not consumed, although the line
      // is what the player wanted.
      return refusal(romText(use.data, "_CoinCountText", "Coin count:\n%d", {use.save.get("coins"_n).integer()}));
    case Is::repel:
      // Replaces what is left instead of adding to it: a REPEL used with 180 steps to go leaves
      // 100.
      Table(use.save).set("repelSteps"_n, item.amount);
      return usedWithJingle(use);
    default:
      return notTimeFor(use);
  }
}

}  // namespace

// UNKNOWN is static because callers get a reference. Its kind matches no group, so every question
// about such an id is answered with no.
const ItemClass& ItemClass::of(std::string_view id) {
  static constexpr ItemClass UNKNOWN;
  const auto found = std::ranges::find(ITEM_CLASSES, id, &ItemClass::id);
  return found == std::end(ITEM_CLASSES) ? UNKNOWN : *found;
}

ItemResult refusal(std::string line) {
  return {ItemResult::failed, {std::move(line)}};
}

ItemResult notTimeFor(const ItemUse& use) {
  return refusal(ItemEffects::notTime(use.data, use.save));
}

ItemResult noEffectOf(const ItemUse& use) {
  return refusal(romText(use.data, "_NoUseText", "It won't have\nany effect."));
}

ItemResult usedWithJingle(const ItemUse& use) {
  const Values names{Save(use.save).player().name(), Data(use.data).itemName(use.item)};
  return {.outcome = ItemResult::consumed,
          .messages = {romText(use.data, "_ItemUsedText", "%s used\n%s!", names)},
          .useJingle = true};
}

std::string statLabel(Stat stat) {
  // Indexed by the value of Stat, so the labels must keep the order of that enum.
  constexpr const char* LABELS[] = {Strings::source("HP"), Strings::source("ATTACK"), Strings::source("DEFENSE"),
                                    Strings::source("SPEED"), Strings::source("SPECIAL")};
  return Strings::get(LABELS[static_cast<size_t>(stat)]);
}

std::string ItemEffects::notTime(const Table& data, const Table& save) {
  return romText(data, "_NotTheTimeText", "TOBRIN: %s!\nThis isn't the\ntime to use that!",
                 {Save(save).player().name()});
}

bool ItemEffects::isBall(const std::string& id) {
  return Is::of(id).kind == Is::ball;
}

bool ItemEffects::isStone(const std::string& id) {
  return Is::of(id).kind == Is::stone;
}

// A plain cure does not count: FULL_RESTORE gives true, FULL_HEAL false.
bool ItemEffects::healsHP(const std::string& id) {
  return Is::of(id).isAny({Is::healing, Is::fullRestore, Is::revive});
}

bool ItemEffects::keepsPartyMenuOpen(const std::string& id) {
  return healsHP(id) || Is::of(id).kind == Is::candy;
}

bool ItemEffects::isBattleMedicine(const std::string& id) {
  return Is::of(id).isMedicine();
}

// MAX_ETHER shares the kind of ETHER and so needs a move too, while the elixirs have a kind of
// their own and do not.
bool ItemEffects::needsMove(const std::string& id) {
  return Is::of(id).isAny({Is::ether, Is::ppUp});
}

// The item's own record is asked first, then its effect's, and only then the built-in kinds. A
// false that is written there counts as an answer, so a record can also switch the target off.
// Without a dataset the effect has no say.
bool ItemEffects::needsTarget(const std::string& id, const Item& item, const Table& data) {
  for (const Table& record : std::initializer_list<Table>{item, effectOf(item, data)})
    if (const Value told = record.get("needsTarget"_n); !told.absent()) return told.truthy();
  return !item.machine().absent() || Is::of(id).isForAMonster();
}

ItemResult ItemEffects::use(const ItemUse& use) {
  const Item record = Item::of(use.data, use.item);
  const bool inBattle = !use.battle.absent(), isMachine = !record.machine().absent();
  // Only an explicit false under "battle" or "field" refuses the use; a record that leaves the key
  // out is run. This stands before the built-in kinds, so that a mod can take over an item that
  // the table knows.
  if (const Table effect = effectOf(record, use.data); !effect.absent())
    return effect.get(inBattle ? "battle"_n : "field"_n).isFalse() ? notTimeFor(use) : useByMod(use, effect);

  const ItemClass& item = Is::of(use.item);
  // Has to come before the handlers are picked: candy, stones, vitamins and PP_UP also pass
  // isForAMonster and would otherwise reach useOnMonster in battle.
  if (inBattle && (isMachine || item.isAny({Is::vitamin, Is::stone, Is::ppUp, Is::candy, Is::coinCase, Is::repel})))
    return notTimeFor(use);
  if (item.kind == Is::ball) return {ItemResult::ball};
  if (item.kind == Is::flute) return playFlute(use);
  if (item.isAny({Is::statBoost, Is::aim, Is::nerve, Is::ward, Is::doll})) return useBattleItem(use, item);
  if (item.isForAMonster()) return useOnMonster(use, item);
  // The kinds above win over a machine entry, but a machine entry wins over the tools.
  return isMachine ? useMachine(use, record.machine()) : useTool(use, item);
}

std::string asPages(const std::vector<std::string>& messages) {
  std::string text;
  // The form feed goes between pages only: "A" and "B" become "A\fB", and a single page stays as
  // it is.
  for (const std::string& page : messages) text += (text.empty() ? "" : "\f") + page;
  return text;
}

}  // namespace kirvane
