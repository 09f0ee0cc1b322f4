#pragma once
#include "core/Strings.h"
#include "kirvane/gen2/Monster.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// What came of using an item; a mod's `use` answers with the same record. Only one that was used is spent.
class ItemUseResult : public Record {
 public:
  using Record::Record;
  bool used() const { return get("used"_n).truthy(); }
  std::optional<std::string> text() const { return optionalText("text"_n); }   // a stone that works has none
  EvolutionRow evolution() const { return EvolutionRow(get("evolution"_n)); }  // of a stone
  // Of the level candy: the new level, the moves to offer there, and the sound that goes with the text.
  std::optional<int> level() const { return optionalInteger("level"_n); }
  ListOf<Value> learned() const { return ListOf<Value>(get("learned"_n)); }
  std::optional<std::string> sfx() const { return optionalText("sfx"_n); }
};

// What the pack's items do to a member of the party, and what held items do as mods see it. The screens pick the
// target, print the text and take the item away.
struct ItemEffects {
  static constexpr const char* TEXT_NO_EFFECT = Strings::source("It won't have any\neffect.");
  static constexpr const char* TEXT_CANT_USE_ON_EGG = Strings::source("That can't be used\non an EGG.");
  static constexpr const char* TEXT_PP_RESTORED = Strings::source("PP was restored.");
  static constexpr const char* TEXT_PP_MAXED = Strings::source("%s's PP\nis maxed out.");
  static constexpr const char* TEXT_PP_INCREASED = Strings::source("%s's PP\nincreased.");
  // The families, which tell a screen what to ask for.
  static constexpr const char *HEAL = "heal", *STATUS = "status", *REVIVE = "revive", *CANDY = "candy",
                              *VITAMIN = "vitamin", *STONE = "stone", *PP = "pp";

  static const BuiltInRecords& records();                              // ours, as records of `item_effects`
  static Table recordFor(const std::string& item, const Table& data);  // a mod's before ours
  static std::optional<std::string> partyAction(const std::string& item, const Table& data);
  static bool restoresEveryMove(std::string_view item);  // so no move has to be picked
  static bool curesEveryAilment(std::string_view item);  // in a battle, confusion too
  static ItemUseResult useOnMon(const std::string& item, const Monster& monster, const Table& data);  // all but PP
  static ItemUseResult usePpItem(const std::string& item, const Monster& monster, std::optional<int> slot,
                                 const Table& data);

  // Mods merge `held_items` into a view of {heldEffect, heldParameter} by item. Take a snapshot of it before they do;
  // afterwards `applyHeldItems` writes what they changed, and only that, onto the items, and gives how many those are.
  static Table heldItemsFrom(const Table& items);
  static Table heldSnapshot(const Table& view);
  static int applyHeldItems(const Table& data, const Table& snapshot);
};

}  // namespace kirvane::gen2
