// What scripts and mods call on the overworld, and how their arguments are read.
#include "display/ZoneBlit.h"
#include "world/OnWorld.h"
#include "world/Steps.h"
#include "world/field/Computer.h"
#include "world/field/DexRating.h"

namespace kirvane {

namespace {

using World = OverworldController;

// Entering calls it as well, when there is a player but no map yet.
Values setMap(Object& object, const Values& given) {
  auto& world = static_cast<World&>(object);
  // `onWorld` would ask for a map, which may not be there yet. The player must be, because the
  // facing below falls back on theirs.
  if (world.player().absent()) throw Error(NOT_ENTERED);
  // The arguments are map id, x, y, facing and options. A facing that names no direction keeps the
  // player's present one, where `enter` would turn them down.
  world.setMap(given[0].text(), cellAt(given, 1), directionNamed(given[3].text()).value_or(world.player().facing()),
               Arrival::from(Table(given[4])));
  return {};
}

// The arguments are entity, direction, count, callback and options. Without a count the entity
// goes one cell, and without options it does not collide.
void scriptMove(World& world, const Values& given) {
  world.scriptMove(Entity(given[0]), neededDirection(given[1]), given[2].integer(1), Function(given[3]),
                   Table(given[4]).get("collide"_n).truthy());
}

// Here a facing that names no direction is passed on as none at all, so the choice is left to the
// warp. The music is kept only when the options in the sixth argument say so.
void startWarpTo(World& world, const Values& given) {
  world.startWarpTo(given[0].text(), cellAt(given, 1), directionNamed(given[3].text()), Function(given[4]),
                    Table(given[5]).get("keepMusic"_n).truthy());
}

}  // namespace

// The names in this table are what scripts and mods call, so renaming a C++ method must not change
// them. A private member such as `talk_` or `warps_` can be reached here because this function
// belongs to the class.
const ObjectClass& OverworldController::type() {
  using Given = const Values&;
  // Built on the first call in each thread and then shared, which is why a reference can be
  // returned. Entries wrapped in `onWorld` raise an error until a map is loaded; `setMap` is left
  // unwrapped because it can be what loads the first one. The table of field methods is handed
  // over for the names not listed here.
  static thread_local const ObjectClass shown(
      {{"captureSave"_n, method(&World::captureSave)},
       {"setMap"_n, kirvane::setMap},
       {"replaceBlock"_n, method(&World::replaceBlock)},
       {"bikeAllowed"_n, method(&World::bikeAllowed)},
       {"sgbWorldZones"_n, onWorld([](World& world, Given) { return zonesRecord(world.sgbWorldZones()); })},
       {"npcByIndex"_n, method(&World::npcByIndex)},
       {"npcAtCell"_n, onWorld([](World& world, Given given) { return world.npcAtCell(cellAt(given, 0)); })},
       {"queueScript"_n, onWorld([](World& world, Given given) { world.scripts_.queue(given[0], Table(given[1])); })},
       {"startParallel"_n, method(&World::startParallel)},
       {"killParallel"_n, method(&World::killParallel)},
       {"scriptMove"_n, onWorld(kirvane::scriptMove)},
       {"marchInPlace"_n, onWorld([](World& world, Given given) { world.moves_.marchInPlace(Entity(given[0])); })},
       {"checkLedgeHop"_n,
        onWorld([](World& world, Given given) { return world.checkLedgeHop(neededDirection(given[0])); })},
       {"onStepComplete"_n, onWorld([](World& world, Given) { Steps::complete(world); })},
       {"interact"_n, onWorld([](World& world, Given) { return world.talk_.interact(); })},
       {"talkTo"_n, onWorld([](World& world, Given given) { world.talk_.talkTo(Entity(given[0])); })},
       {"showMapText"_n, onWorld([](World& world, Given given) {
          // An entity or callback left out arrives as an empty one, the same as the defaults of
          // the C++ method.
          world.showMapText(given[0].text(), Entity(given[1]), Function(given[2]));
        })},
       {"openPC"_n, onWorld([](World& world, Given given) { Computer::turnOn(world, Function(given[0])); })},
       {"dexRating"_n, onWorld([](World& world, Given given) { showDexRating(world.game_, Function(given[0])); })},
       {"startWarpTo"_n, onWorld(kirvane::startWarpTo)},
       {"takeWarp"_n, onWorld([](World& world, Given given) { world.takeWarp(Table(given[0])); })},
       {"rememberOutdoor"_n,
        onWorld([](World& world, Given given) { world.rememberOutdoor(given[0].text(), cellAt(given, 1)); })},
       {"placeFollower"_n, onWorld([](World& world, Given) { world.placeFollower(); })},
       {"followerMakeWay"_n,
        onWorld([](World& world, Given given) { return world.followerMakeWay(Function(given[0])); })},
       {"healPoint"_n, onWorld([](World& world, Given) { return world.warps_.healPoint(); })},
       {"warpToHealPoint"_n, onWorld([](World& world, Given given) { world.warps_.toHealPoint(Function(given[0])); })}},
      &fieldMethods());
  return shown;
}

}  // namespace kirvane
