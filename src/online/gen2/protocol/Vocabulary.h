#pragma once
#include "core/Cell.h"
#include "online/wire/Forms.h"
#include "world/gen2/field/FieldMoves.h"

// What the second generation's server and client say to each other, as structs. So `wire::BattleState` is what the
// server tells of a battle, and `BattleState` the screen that shows one.
namespace kirvane::gen2::wire {

using namespace online;

enum class TravelMode { walk, surf, bike };
enum class Ailment { sleep, poison, toxic, burn, freeze, paralyze };

using FieldAction = FieldMoves::Id;  // what the player can do on the map besides walking
constexpr bool leadsToAnotherMap(FieldAction action) {
  return action == FieldAction::fly || action == FieldAction::dig || action == FieldAction::teleport ||
         action == FieldAction::rope;
}

}  // namespace kirvane::gen2::wire
