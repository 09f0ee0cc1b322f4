#pragma once
#include <optional>
#include <string>
#include <vector>

#include "kirvane/Item.h"
#include "kirvane/rules/BattleBasics.h"

namespace kirvane {

// One use of an item. What it lacks is absent: the target, the battle's face, the overworld's.
struct ItemUse {
  // What counts of the player's place on a map.
  struct Around {
    bool surfing = false;
    bool followerSleeps = false;  // and is right beside the player
    std::string mapId{};
    Table sleeper{};  // who sleeps in the way, right beside the player
  };
  Table data, save;
  std::string item;
  Monster target;
  BattleBasics battle;
  std::optional<int> moveIndex;
  Table overworld;  // for mods
  Around around{};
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

  std::string sound;  // that goes with it at once
  std::string cry;    // or the voice of that species
  bool useJingle = false;
  std::vector<std::string> afterMessages;  // for a box of their own
  std::optional<int> healedFrom, leveledTo;
  bool revived = false;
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
  static bool needsTarget(const std::string& id, const Item& item, const Table& data = {});
  static bool needsMove(const std::string& id);  // one of the target's

  static ItemResult use(const ItemUse& use);

  static std::string notTime(const Table& data, const Table& save);  // the professor's refusal
};

}  // namespace kirvane
