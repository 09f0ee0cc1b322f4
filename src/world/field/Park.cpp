/*
 * Keeps track of a visit to the park through the save's `safari` table. `visit` hands it out only
 * on the maps listed in `stepMaps`, `isUsedUp` reads its counters, and `showOut` ends it.
 */
#include "world/field/Park.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "core/RomText.h"
#include "script/Scene.h"
#include "world/OverworldController.h"

namespace kirvane {

static Table parkOf(const OverworldController& world) {
  return Data(world.game().data()).field().table("safari"_n);
}

Table Park::visit(const OverworldController& world) {
  const Table going = world.game().save().table("safari"_n);
  return !going.absent() && isListed(parkOf(world).table("stepMaps"_n), world.map().id()) ? going : Table();
}

bool Park::isUsedUp(const Table& visit) {
  // Either counter at zero ends the visit; no visit at all doesn't count as used up.
  return !visit.absent() && (visit.get("steps"_n).number() <= 0 || visit.get("balls"_n).number() <= 0);
}

std::string Park::announcement(const Table& data) {
  return romText(data, "_ParkClosesText", "A whistle blows.\fYour time in the\npark is over!");
}

void Park::showOut(OverworldController& world) {
  // Cleared first, so the visit is over even when the dataset names no exit to warp to.
  world.game().save().set("safari"_n, {});
  const Spot gate = Spot::of(parkOf(world).table("exit"_n));
  if (gate.map.empty()) return;
  Scene::play(world, [gate](Scene& scene) {
    scene.warp(gate.map, {gate.x, gate.y}, Direction::down);
    scene.say("_ParkFarewellText");
  });
}

}  // namespace kirvane
