#pragma once
#include "base/Record.h"

namespace kirvane::gen2 {

// What the world hands to the two screens of a battle. It starts the battle's song and shows the wipe; when that is
// done it pops the wipe and shows the battle, and when that is done it pops the battle. Neither pops itself.
//
//   Screens::push(game, WipeSetting::SCREEN_ID, {Table::make({{"trainer"_n, true}, {"onDone"_n, showBattle}})});
//   Screens::push(game, BattleSetting::SCREEN_ID, {Table::make({{"battle"_n, battle.face()}, {"onDone"_n, over}})});
class WipeSetting : public Record {
 public:
  using Record::Record;
  static constexpr const char* SCREEN_ID = "Gen2BattleTransition";
  bool trainer() const { return get("trainer"_n).truthy(); }
  bool cave() const { return get("cave"_n).truthy(); }          // also a dungeon
  bool stronger() const { return get("stronger"_n).truthy(); }  // the foe is three levels or more above the player's
  Value onDone() const { return get("onDone"_n); }
};

// The screen plays the victory song, stores a catch, counts the contest's balls, clears what the battle hung on the
// party, and after a win lets berries ripen, the virus spread and monsters evolve. The world keeps the rest: the
// roamer's HP, the mother's purchases, whiteout, the map's song, and the lesson's bracket and outer stream.
class BattleSetting : public Record {
 public:
  using Record::Record;
  static constexpr const char* SCREEN_ID = "Gen2BattleState";
  Table battle() const { return table("battle"_n); }  // the face of a Battle; its save is the one that is shown
  bool contest() const { return get("contest"_n).truthy(); }
  bool tutorial() const { return get("tutorial"_n).truthy(); }  // the battle's party may then be empty
  // Where a catch is made: the records of the map and, for the rooms that all towns share, of the map before it.
  Table map() const { return table("map"_n); }
  Table backupMap() const { return table("backupMap"_n); }
  Value onDone() const { return get("onDone"_n); }  // gets the outcome, one of `battleOutcome`
};

}  // namespace kirvane::gen2
