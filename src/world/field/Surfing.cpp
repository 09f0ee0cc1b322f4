/*
 * Decides whether SURF can be used and moves the player onto the water or off it. `verdict` only
 * answers; `mount` and `dismount` act without asking it again, so callers are expected to have
 * checked. Both go through `setAfloat`, which keeps the surfing state, the bicycle and the music
 * in step.
 */
#include "world/field/Surfing.h"

#include "audio/Music.h"
#include "core/RomText.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"
#include "world/field/Floors.h"
#include "world/field/Verdicts.h"

namespace kirvane {

bool Surfing::mayFloatAhead() const {
  const Entity player = world_.player();
  // Collision is asked about a surfing entity on the player's cell with the player's facing, so
  // the real player needn't be changed to find out.
  Entity afloat(Table::make({{"surfing"_n, true}}));
  afloat.place(player.cell());
  afloat.face(player.facing());
  return static_cast<bool>(Collision::canMove(world_.map(), world_.entities(), afloat, player.facing()));
}

bool Surfing::facesLand() const {
  if (const auto answer = world_.byMod<bool>("facingIsLandDismount"_n)) return *answer;
  const Entity player = world_.player();
  return player.surfing() && !world_.map().isWaterCell(player.facingCell()) && mayFloatAhead();
}

FieldActions::SurfVerdict Surfing::verdict() const {
  using enum FieldActions::SurfVerdict;
  // A word from a mod that is not among SURF_WORDS counts as `noWater`.
  if (const auto word = world_.byMod<std::string>("useSurfFieldMove"_n)) return verdictOf(SURF_WORDS, *word, noWater);
  const Entity player = world_.player();
  if (!world_.field().partyKnows("SURF")) return noBadge;
  if (world_.game().save().get("forcedBike"_n).truthy()) return forcedBike;
  // Must come before the water test below: a surfing player who faces land gets `dismount`, and
  // would otherwise be told `noWater`.
  if (player.surfing()) return facesLand() ? FieldActions::SurfVerdict::dismount : noPlace;
  if (!world_.map().isWaterCell(player.facingCell()) || !mayFloatAhead()) return noWater;
  return Floors::hasCurrent(world_, player.facingCell()) ? current : ok;
}

void Surfing::setAfloat(bool afloat) {
  world_.player().set("surfing"_n, afloat);
  // Going afloat takes the player off the bicycle; coming ashore doesn't put them back on.
  if (afloat) world_.game().save().set("onBike"_n, false);
  Music::playMap(world_.game().data(), world_.map().id(), false, afloat);
}

void Surfing::mount(Cell water, const Function& onDone) {
  if (world_.byMod("trySurf"_n, water, onDone)) return;
  world_.play([this, water, onDone](Sequence& then) {
    const Table data = then.game().data();
    const Monster carrier(world_.field().knowerOf("SURF"));
    then.say(romText(data, "_SetsSailText", "{PLAYER} got on\n%s!", {carrier.displayName(data)}));
    // The player is set afloat before the step, because the cell they move to is water.
    setAfloat(true);
    callBack(onDone);
    world_.scriptMove(world_.player(), world_.player().cell().directionTo(water), 1);
  });
}

void Surfing::dismount(const Function& onDone) {
  if (world_.byMod("stopSurfing"_n, onDone)) return;
  setAfloat(false);
  callBack(onDone);
  world_.scriptMove(world_.player(), world_.player().facing(), 1);
}

}  // namespace kirvane
