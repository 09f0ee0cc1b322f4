// What mods see of the world.
#include "base/BoundForMods.h"
#include "base/Tables.h"

#include "core/Game.h"
#include "core/gen2/Clock.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Presses.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Warps.h"

namespace kirvane::gen2 {

namespace {

// Makes a method for mods from any callable that takes the world and the arguments, and wraps its
// result into a list of values. The cast is unchecked, so such a method may be called on a world
// only.
template <class Run>
ObjectClass::Method ofWorld(Run run) {
  return [run](Object& self, const Values& given) { return asValues(run(static_cast<World&>(self), given)); };
}

// With the fades of a door. False for a map that there is not, and while a scene has the player.
bool warpToMapId(World& world, const Values& given) {
  // Mods give the map, the two coordinates and the name of a direction, in this order.
  const Place place{given[0].text(), Cell::from(given[1], given[2]), directionNamed(given[3].text())};
  if (world.isBusy() || Map::load(world.game().data(), place.map).absent()) return false;
  // The place is copied into the scene, which may go on after this call has returned.
  world.play([&world, place](Sequence& then) { world.warps().travel(then, place, EntryMethod::warp); });
  return true;
}

}  // namespace

const ObjectClass& World::type() {
  static thread_local const ObjectClass shown{
      {"stepBody"_n, method(&World::stepBody)},
      {"acceptsMenuInput"_n, method(&World::acceptsMenuInput)},
      {"terrainAtlasFor"_n, method(&World::terrainAtlasFor)},
      {"fitScale"_n, method(&World::fitScale)},
      {"zoomScale"_n, method(&World::zoomScale)},
      {"zoomStep"_n, method(&World::zoomStep)},
      {"zoomCycle"_n, method(&World::zoomCycle)},
      {"hour"_n, ofWorld([](World& world, const Values&) { return Clock::hour(world.save()); })},
      {"interactBody"_n, ofWorld([](World& world, const Values&) { return world.presses().interactBody(); })},
      {"warpToMapId"_n, ofWorld(warpToMapId)},
      {"npcAt"_n,
       ofWorld([](World& world, const Values& given) { return world.npcAt(Cell::from(given[0], given[1])); })}};
  return shown;
}

// Fills the face with what mods read as plain fields, where the table of methods above serves
// calls.
void World::showDataset() {
  const Table events = Vm::eventStore(save());
  // The save is fetched once, here, and kept by the function. Its events are read anew in each
  // call, so later changes show, but a different save would need this method to run again.
  const Function serialize([save = save()](const Values&) { return Values{save.table("events"_n)}; });
  // Gets the world from its first argument and captures none, so a call that finds no world
  // answers false instead of reaching for one that is gone.
  const Function isRunning = boundForMods(face(), [](const Values& given) {
    const World* world = objectOf<World>(given[0]);
    return Values{world && world->scripts().running()};
  });
  with(face(), {{"game"_n, game_.face()},
                {"maps"_n, data().maps()},
                {"tilesets"_n, data().tilesets()},
                {"landmarks"_n, data().landmarks()},
                {"encounters"_n, data().encounters()},
                {"text"_n, data().scriptText()},
                {"events"_n, with(events, {{"serialize"_n, serialize}})},
                {"flagNames"_n, engineFlags().names()},
                {"runner"_n, Table::make({{"isRunning"_n, isRunning}})},
                {"camera"_n, Table::make({{"x"_n, 0}, {"y"_n, 0}})},
                {"playerState"_n, Save::PLAYER_NORMAL},
                {"battleActive"_n, false}});
}

}  // namespace kirvane::gen2
