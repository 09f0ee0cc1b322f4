#pragma once
#include <optional>
#include <string>
#include <vector>

#include "kirvane/rules/BattleBasics.h"

namespace kirvane {

// An entry of the dataset's items.
class ItemDef : public Record {
 public:
  // What a machine teaches.
  struct Machine : Record {
    using Record::Record;
    std::string move() const { return get("move"_n).text(); }
    bool isHidden() const { return get("kind"_n).is("HM"); }  // such a one is never used up
  };
  using Record::Record;
  static ItemDef of(const Table& data, const std::string& id) { return ItemDef(data.table("items"_n).get(id)); }
  Machine machine() const { return Machine(get("machine"_n)); }
  Value effect() const { return get("effect"_n); }  // a key of the dataset's `item_effects`
};

// One use of an item. What it lacks is absent: the target, the battle's face, the overworld's.
struct ItemUse {
  Table data, save;
  std::string item;
  Monster target;
  BattleBasics battle;
  std::optional<int> moveIndex;
  Table overworld;
};

// What a use has done, and what it asks of the bag.
struct ItemResult {
  enum Outcome {
    failed,
    consumed,
    consumedEscape,
    kept,
    ball,
    flute,
    fluteField,
    fluteWake,
    fluteWakeBramblit,
    learn,
    learnKept,
    fish,
    bicycle,
    dozuzeVare,
    townMap,
    itemFinder
  };
  Outcome outcome = failed;
  std::vector<std::string> messages;
  std::string move;  // to learn

  bool useJingle = false;
  std::vector<std::string> afterMessages;  // for a box of their own
  std::optional<int> healedFrom, leveledTo;
  std::string evolveTo;
  std::string mapId;  // where the flute has woken `npc`
  Table npc;
};

std::string asPages(const std::vector<std::string>& messages);  // as the text of one box

// What the first generation's items do. A use changes monster, battler or save, but shows nothing and leaves the bag's
// counts alone. A mod takes an item over with a record of `item_effects`.
struct ItemEffects {
  static bool isBall(const std::string& id);
  static bool isStone(const std::string& id);
  static bool healsHP(const std::string& id);
  static bool keepsPartyMenuOpen(const std::string& id);
  static bool isBattleMedicine(const std::string& id);
  static bool needsTarget(const std::string& id, const ItemDef& item, const Table& data = {});
  static bool needsMove(const std::string& id);  // one of the target's

  static ItemResult use(const ItemUse& use);

  static std::string notTime(const Table& data, const Table& save);  // the professor's refusal
};

}  // namespace kirvane
