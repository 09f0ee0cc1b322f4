/*
 * Puts the player on a map and brings everything that hangs on the map along: neighbours, light,
 * people, callbacks, follower, sounds and roamers. setMap does this in a fixed order, and
 * crossSeam and mods' reloads go through it. An entry over a seam is the gentle kind, for it keeps
 * the movements under way and shifts the follower instead of placing it anew. Lookups past the
 * edge read the `neighbors` that the last rebuild stored. A scene becomes due on entry and is
 * spent by startScene.
 */
#include "world/gen2/Entry.h"

#include "core/Game.h"
#include "core/gen2/Clock.h"
#include "hooks/Runtime.h"
#include "systems/gen2/wild/Roamers.h"
#include "world/Connections.h"
#include "world/gen2/Calls.h"
#include "world/gen2/Follower.h"
#include "world/gen2/Movements.h"
#include "world/gen2/People.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/Steps.h"
#include "world/gen2/StoneTable.h"
#include "world/gen2/Walking.h"

namespace kirvane::gen2 {

namespace {

const char* viaOf(EntryMethod method) {
  return method == EntryMethod::boot ? "boot" : method == EntryMethod::connection ? "connection" : "warp";
}

// A palette named by the map wins over the clock. A dark map ignores the clock as well: it is dark
// until flash is used, and then night at any hour.
Daytime lightOf(const MapDef& def, Daytime byTheClock, bool flashUsed) {
  const std::string palette = def.palette();
  if (palette == "PALETTE_DARK") return flashUsed ? Daytime::night : Daytime::dark;
  for (const Daytime fixed : {Daytime::morning, Daytime::day, Daytime::night})
    if (palette == std::string("PALETTE_") + daytimeWord(fixed)) return fixed;
  return byTheClock;
}

}  // namespace

// The error is raised before anything is written, so a failed load leaves the world on its old
// map. `left` has to be read here too, because storing the new map replaces what world_.map()
// gives.
void Entry::setMap(const Place& place, EntryMethod method, const EntryWishes& wishes) {
  const Map next = Map::load(world_.game().data(), place.map), left = world_.map();
  if (next.absent()) throw Error("unknown map '" + place.map + "'");
  const bool overSeam = method == EntryMethod::connection;
  if (!overSeam) world_.movements().abandon();
  world_.set("map"_n, next);
  rebuildNeighbors(overSeam ? left : Map());

  Routines& routines = world_.routines();
  // Strength ends with every entry, but flash only on reaching an outdoor map, so a cave of
  // several maps stays lit. Both are settled before applyPalettes, which reads flashUsed.
  routines.strengthActive = false;
  if (next.def().isOutdoor()) routines.flashUsed = false;
  // Read before arrive moves the player, since the follower is shifted by the new cell less the
  // old one. From {20, 4} to {0, 8} that is {-20, 4}.
  const Cell before = world_.player().cell();
  world_.walking().arrive(place, overSeam);
  if (overSeam) world_.follower().rebase({place.cell.x - before.x, place.cell.y - before.y});
  world_.steps().forgetArrival();
  world_.stoneTable().clear();
  world_.people().onMapEntered(overSeam);
  applyPalettes();

  // The callbacks run in this order, after the new map is stored and before the people are
  // rebuilt, so the rebuild comes after whatever they have changed.
  for (const char* kind : {"MAPCALLBACK_NEWMAP", "MAPCALLBACK_TILES", "MAPCALLBACK_OBJECTS", "MAPCALLBACK_SPRITES",
                           "MAPCALLBACK_CMDQUEUE"})
    world_.scripts().runCallbacks(kind);
  world_.people().rebuild();
  world_.walking().suitState();
  // Over a seam the follower has been rebased above; entering here would put it back under the
  // player.
  if (!overSeam) world_.follower().enter(wishes.follower);
  if (!wishes.music) world_.sounds().onMapEntered(method != EntryMethod::boot);
  // Without a script machine no scene falls due, no call is considered and the roamers stay where
  // they are.
  if (world_.scripts().vm()) {
    sceneDue_ = true;
    if (!overSeam) world_.calls().onMapLoad();  // or nobody would ring who walks on
    moveRoamers(method);
  }
  if (!Runtime::wants("map.entered"_n)) return;
  Runtime::emit("map.entered"_n, Table::make({{"mapId"_n, place.map},
                                              {"map"_n, next},
                                              {"fromMapId"_n, left.get("id"_n)},
                                              {"via"_n, wishes.via.empty() ? viaOf(method) : wishes.via}}));
}

// The map that was left over a seam stays in sight as it was.
void Entry::rebuildNeighbors(const Map& left) {
  // Offsets are kept in pixels from the loaded map's corner, so a neighbour 20 cells to the left
  // has an `ox` of -20 * Cell::PIXELS. Maps that can't be loaded are left out, so the list may be
  // shorter than the connections suggest.
  Table neighbors = Table::make();
  for (const auto& [id, corner] : Connections::around(world_.data().maps(), world_.map().id(), NEIGHBOR_HOPS)) {
    const Map map = id == left.id() ? left : Map::load(world_.game().data(), id);
    if (map.absent()) continue;
    neighbors.append(Table::make(
        {{"id"_n, id}, {"map"_n, map}, {"ox"_n, corner.x * Cell::PIXELS}, {"oy"_n, corner.y * Cell::PIXELS}}));
  }
  world_.set("neighbors"_n, neighbors);
}

void Entry::refreshNeighbors() {
  rebuildNeighbors({});
  world_.people().rebuild();
}

// Walking on moves the roamers by one update, while flight and teleport make them all jump. Boot
// and reload do neither, so loading a map again doesn't stir them.
void Entry::moveRoamers(EntryMethod method) {
  Roamers roamers(world_.save(), world_.game().data());
  if (method == EntryMethod::connection || method == EntryMethod::door || method == EntryMethod::fall)
    roamers.update(world_.map().id());
  else if (method == EntryMethod::flight || method == EntryMethod::teleport)
    roamers.jumpAll(world_.map().id());
}

void Entry::crossSeam() {
  if (const auto landing = Connections::beyond(world_.data().maps(), world_.map().id(), world_.player().cell()))
    setMap({landing->id, landing->cell}, EntryMethod::connection);
}

// The loaded map's record stays, and no scene falls due. With setup, only the callbacks for tiles
// and sprites run again, not those for new maps, objects or the command queue.
void Entry::reload(bool withSetup) {
  if (withSetup) {
    for (const char* kind : {"MAPCALLBACK_TILES", "MAPCALLBACK_SPRITES"}) world_.scripts().runCallbacks(kind);
    world_.sounds().onReload();
  }
  world_.people().dress();
  applyPalettes();
}

// The mark is cleared before the script is looked up, so an entry gets one try even if nothing
// starts. A map without a scene of its own falls back on number 0.
bool Entry::startScene() {
  if (!std::exchange(sceneDue_, false)) return false;
  const Map map = world_.map();
  return world_.scripts().start(MapEvent(map.def().sceneScripts().get(scene(map.id()).value_or(0))).script());
}

// A connection alone is not enough: the landing map must also be among the `neighbors`. Otherwise
// the answer is no map and the cell as it was given.
std::pair<Map, Cell> Entry::locate(Cell cell) const {
  if (Map here = world_.map(); here.inBounds(cell)) return {here, cell};
  if (const auto landing = Connections::beyond(world_.data().maps(), world_.map().id(), cell))
    for (const Neighbor& neighbor : ListOf<Neighbor>(world_.get("neighbors"_n)))
      if (neighbor.map().id() == landing->id) return {neighbor.map(), landing->cell};
  return {Map(), cell};
}

int Entry::cellCollisionAcross(Cell cell) const {
  const auto [map, there] = locate(cell);
  return map.cellCollision(there);
}

// A stored scene counts even for a map that defines none. With nothing stored, a map that has
// scene scripts or coordinate events is in scene 0.
std::optional<int> Entry::scene(const std::string& mapId) const {
  const Value stored = Table(world_.get("mapScenes"_n)).get(Value(mapId));
  if (!stored.absent()) return stored.integer();
  const MapDef def(world_.data().maps().get(Value(mapId)));
  return def.sceneScripts().empty() && def.coordEvents().empty() ? std::nullopt : std::optional(0);
}

void Entry::setScene(const std::string& mapId, int scene) {
  if (!mapId.empty()) world_.face().ensure("mapScenes"_n).set(Value(mapId), scene);
}

// `tod` is the clock's time and `daytime` the light shown. In an unlit cave by day they are day
// and dark. Only a change of the light makes the result true.
bool Entry::applyPalettes() {
  const Daytime byTheClock = Clock::daytime(world_.save());
  const Daytime before = std::exchange(daytime_, lightOf(world_.map().def(), byTheClock, world_.routines().flashUsed));
  world_.set("tod"_n, daytimeWord(byTheClock));
  world_.set("daytime"_n, daytimeWord(daytime_));
  return daytime_ != before;
}

}  // namespace kirvane::gen2
