#pragma once
#include "core/Cell.h"
#include "online/wire/Forms.h"

// What the second generation's server and client say to each other, as structs. So `wire::BattleState` is what the
// server tells of a battle, and `BattleState` the screen that shows one.
namespace kirvane::gen2::wire {

using namespace online;

enum class TravelMode { walk, surf, bike };
enum class Ailment { sleep, poison, toxic, burn, freeze, paralyze };

// What the player can do on the map besides walking. Those from `bike` on are done with an item.
enum class FieldAction {
  cut,
  flash,
  surf,
  fly,
  strength,
  whirlpool,
  waterfall,
  rockSmash,
  headbutt,
  sweetScent,
  vuzedarure,  // the move that shares HP
  milkDrink,
  dig,
  teleport,
  bike,
  dozuzeVare,  // the rope out of a cave
  itemfinder,
  oldRod,
  goodRod,
  superRod,
};
constexpr bool isDoneWithItem(FieldAction action) {
  return action >= FieldAction::bike;
}
constexpr bool leadsToAnotherMap(FieldAction action) {
  return action == FieldAction::fly || action == FieldAction::dig || action == FieldAction::teleport ||
         action == FieldAction::dozuzeVare;
}

}  // namespace kirvane::gen2::wire
