/*
 * Applies the items that work only within a battle, and the held one that goes off by itself.
 * Using an item checks first whether it is known and would do something, then tells its use and
 * hands over to the shared effect, which checks nothing and so serves either side. Two tables
 * drive it: one names the stat to raise by a stage, the other the mark to set.
 */
#include "battle/gen2/turn/ItemsInBattle.h"

#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/rules/Hits.h"
#include "battle/gen2/rules/Statuses.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Roles.h"

namespace kirvane::gen2 {

namespace {

constexpr int BERSERK_GENE_CONFUSE_TURNS = 256;

constexpr struct {
  std::string_view id;
  const char* stat;
} X_ITEM_STATS[] = {{"X_ATTACK", battleStats::ATTACK},
                    {"X_DEFEND", battleStats::DEFENSE},
                    {"X_SPEED", battleStats::SPEED},
                    {"X_SPECIAL", battleStats::SPECIAL_ATTACK}};

// Holding the accessor itself lets one row serve both to test the mark and to set it. A null tail
// means that no further message follows.
constexpr struct {
  std::string_view id;
  MarkSlot (Volatile::*mark)() const;
  const char* tail;
} SUBSTATUS_ITEMS[] = {{"X_ACCURACY", &Volatile::xAccuracy, nullptr},
                       {"DIRE_HIT", &Volatile::focusEnergy, " is getting pumped!"},
                       {"GUARD_SPEC", &Volatile::mist, "'s shrouded in MIST!"}};

}  // namespace

bool ItemsInBattle::isXItem(const std::string& item) {
  return rowWithId(X_ITEM_STATS, item);
}

Result<void> ItemsInBattle::useBattleItem(const std::string& item) {
  const auto* marking = rowWithId(SUBSTATUS_ITEMS, item);
  if (!marking && !isXItem(item)) return Failure{UNKNOWN};
  // Only an item that sets a mark is refused for having no effect. One that raises a stage is
  // accepted whatever the stage is, and the outcome of the raise isn't looked at.
  if (marking && (Volatile::peek(battle.player()).*marking->mark)()) return Failure{NO_EFFECT};
  battle.say("Used the " + Data(battle.data()).itemName(item) + ".");
  actOn(battle.player(), item);
  return {};
}

void ItemsInBattle::actOn(const Monster& monster, const std::string& item) {
  if (const auto* raising = rowWithId(X_ITEM_STATS, item)) Hits(battle).changeStage(monster, raising->stat, 1);
  if (const auto* marking = rowWithId(SUBSTATUS_ITEMS, item)) {
    (Volatile::of(monster).*marking->mark)() = true;
    if (marking->tail) battle.sayOf(monster, marking->tail);
  }
}

bool ItemsInBattle::checkBerserkGene(Monster monster) {
  if (monster.item() != roles::FRENZY_ITEM || monster.isFainted()) return false;
  // Names the item while it is still held; the next step takes it away, which also keeps a second
  // check from setting it off again.
  battle.sayOf(monster, "'s " + BattleStats(battle).heldItemName(monster, "BERSERK GENE") + " activated!");
  monster.item(std::nullopt);
  Hits(battle).changeStage(monster, battleStats::ATTACK, 2);
  Statuses(battle).applyConfusion(monster, BERSERK_GENE_CONFUSE_TURNS, {});
  return true;
}

}  // namespace kirvane::gen2
