#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

// The third edition's starter, which walks behind the player: which monster that is, and how it feels. In the other
// editions no monster is, and nothing here writes to the save. The walking itself is world/Following.h.
//
// The save keeps its `bramblitHappiness`, which lasts, and its `bramblitMood`, which wears off on the way.
class BramblitFollower {
 public:
  static constexpr const char* SPECIES = "BRAMBLIT";
  static constexpr const char* SPRITE = "SPRITE_BRAMBLIT";

  enum class Reason {
    levelUp,
    usedItem,
    usedXItem,
    usedTmHm,
    gymLeader,
    walking,
    deposited,
    fainted,
    poisonFaint,
    carelessTrainer,  // it fainted against a far stronger one
    trade
  };
  enum class Feeling { sleepy, unwell, cross, unsure, content, loving };

  static bool isStarterBramblit(const Table& save, const Monster& monster);
  static bool starterInParty(const Table& save);       // also when it has fainted
  static Monster starterOnItsFeet(const Table& save);  // absent when it is away, has fainted or keeps to its ball

  // What befell this monster counts when it is the starter, wherever that is now. What befell nobody in particular
  // counts while the starter is in the party.
  static void modifyHappiness(Table save, Reason reason, const Monster& monster = {});
  static void countStep(Table save);
  static Feeling feeling(const Table& save, const Monster& starter);

  // Of the overworld's face, which may be absent.
  static Table current(const Table& overworld) { return overworld.table("follower"_n); }  // its entity, while it is out
  // A scene has put it to sleep. One that is merely away, or has fainted, can still be chosen in a menu.
  static bool isFollowingDisabled(const Table& overworld);
};

}  // namespace kirvane
