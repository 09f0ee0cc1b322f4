// The overworld's change from one map to another.
#include "audio/Music.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/FixedStep.h"
#include "hooks/Runtime.h"
#include "world/Connections.h"
#include "world/Cues.h"
#include "world/OverworldController.h"
#include "world/field/Fixtures.h"
#include "world/field/Floors.h"

namespace kirvane {

Map OverworldController::loadMap(const std::string& mapId) const {
  Map loaded = Map::load(game_.data(), mapId);
  if (loaded.absent()) throw Error("unknown map '" + mapId + "'");
  return loaded;
}

// Knows only the maps that the last `fillMap` laid around this one; for others the result is
// absent, which `setMap` takes as "not in sight".
Table OverworldController::neighbor(const std::string& mapId) const {
  for (const Table& entry : recordsOf(face().table("neighbors"_n)))
    if (Map(entry.get("map"_n)).id() == mapId) return entry;
  return {};
}

// A mod's answer decides. Otherwise it is enough that either the map or its tileset is listed.
bool OverworldController::bikeAllowed(const std::string& mapId) const {
  if (const auto answer = byMod<bool>("bikeAllowed"_n, mapId)) return *answer;
  const Table allowed(FieldDefaults::field(game_.data(), "bikeRiding"_n));
  const Value tileset = Data(game_.data()).maps().table(Value(mapId)).get("tileset"_n);
  return isListed(allowed.table("maps"_n), mapId) || isListed(allowed.table("tilesets"_n), tileset);
}

// The order matters: the old map is left while it is still the current one, the new one is filled
// before the player is placed, and the follower comes after both. Music, events and entry scripts
// follow once everyone has a place.
void OverworldController::setMap(const std::string& mapId, Cell cell, Direction facing, const Arrival& arrival) {
  if (byMod("setMap"_n, mapId, cell, facing, arrival)) return;
  const Value from = map().get("id"_n);
  // A server only names the map. One that lies beside this one is reached on foot.
  const Table beside = arrival.seamless || arrival.via == Arrival::BY_SERVER ? neighbor(mapId) : Table();
  const Map inSight(beside.get("map"_n));
  const bool overSeam = !inSight.absent(), stays = arrival.via == Arrival::SERVERS_RELOAD;
  // An unknown map raises here, before `leaveMap` has touched anything.
  const Map next = overSeam ? inSight : loadMap(mapId);
  leaveMap(overSeam, stays);
  fillMap(next, overSeam);
  Fixtures::stampClosedDoors(*this);
  if (arrival.via == "checkpoint") callHook("onCheckpoint"_n, {});
  player().place(cell);
  player().face(facing);
  if (!overSeam && !arrival.byServer()) people_.makeRoomForPlayer();
  if (!arrival.checkpoint) settleIn(arrival);
  // True only for a real change of map: not for the first one, nor for the same id again, nor for
  // a checkpoint that isn't the server's.
  field_.darkness.arrive((!arrival.checkpoint || arrival.byServer()) && !from.absent() && !from.is(mapId));
  walking_.arrive(arrival.seamless);
  // `beside` was taken from the old neighbors, so it still tells where the new map lay. `fillMap`
  // stores corners in pixels, hence the division back into cells.
  if (overSeam)
    following_.crossSeam({beside.get("ox"_n).integer() / Cell::PIXELS, beside.get("oy"_n).integer() / Cell::PIXELS});
  else
    following_.warp();

  if (!arrival.keepMusic)
    Music::playMap(game_.data(), mapId, game_.save().get("onBike"_n).truthy(), player().surfing(),
                   arrival.freshBoot ? std::nullopt : std::optional(Music::MAP_FADE));
  // The record is built only if somebody listens.
  if (Runtime::wants("map.entered"_n))
    Runtime::emit("map.entered"_n,
                  Table::make({{"mapId"_n, mapId}, {"map"_n, next}, {"fromMapId"_n, from}, {"via"_n, arrival.via}}));
  if (arrival.byServer()) serversMap_.runEntryScript(from);
  if (arrival.via == Arrival::BY_SERVER && !overSeam && !from.absent()) serversMap_.comeIntoSight(from.text());
  if (!arrival.checkpoint) callHook("onEnter"_n, {from});
  if (!arrival.checkpoint && !arrival.seamless) Floors::checkWavrelCurrent(*this);
}

void OverworldController::leaveMap(bool overSeam, bool stays) {
  // The tileset gets back the animation that was kept in the override. This must come before
  // `fillMap`, because `map()` has to be the old map whose picture is rebuilt.
  if (const Table changed(get("tileAnimOverride"_n)); !changed.table("tileset"_n).absent()) {
    changed.table("tileset"_n).set("animation"_n, changed.get("animation"_n));
    map().rebuildPicture();
  }
  set("tileAnimOverride"_n, {});
  // `Cues` disregards a pan that has arrived, so its offset is dropped here unless a bubble is
  // showing. A pan still under way goes on into the next map.
  if (!overSeam && !Cues(face()).showing()) set("cameraPan"_n, {});
  if (!overSeam) set("poisonFlash"_n, {});
  set("strengthActive"_n, {});
  set("shipAnim"_n, {});
  field_.trees.regrow();
  scripts_.endParallel();
  moves_.cutShort();
  people_.leaveMap(overSeam || stays);
}

// Over a seam the maps that stay in sight stay the same records, with their pictures.
void OverworldController::fillMap(const Map& next, bool overSeam) {
  Table neighbors = Table::make();
  for (const auto& [id, corner] : Connections::around(game_.data(), next)) {
    // `map()` and `neighbor` still answer for the old map, as the fields are set after this loop.
    // Setting them earlier would lose the records to be reused.
    Map other(!overSeam ? Value() : id == map().id() ? map() : neighbor(id).get("map"_n));
    if (other.absent()) other = Map::load(game_.data(), id);
    // A neighbor that can't be loaded is left out; the change of map goes on.
    if (other.absent()) continue;
    neighbors.append(Table::make({{"map"_n, other},
                                  {"ox"_n, corner.x * Cell::PIXELS},
                                  {"oy"_n, corner.y * Cell::PIXELS},
                                  {"npcs"_n, people_.npcsOf(other)}}));
  }
  set("neighbors"_n, neighbors);
  set("map"_n, next);
  set("npcs"_n, people_.npcsOf(next));
  set("entities"_n, Table::list({player()}));
  for (const Table& npc : recordsOf(npcs())) entities().append(npc);
}

void OverworldController::settleIn(const Arrival& arrival) {
  const Map here = map();
  Entity walker = player();
  Table save = game_.save();
  // Only maps in `flyOrder` are noted as visited.
  if (isListed(Table(FieldDefaults::field(game_.data(), "flyOrder"_n)), here.id()))
    save.ensure("visited"_n).set(Value(here.id()), true);
  if (save.get("onBike"_n).truthy() && !bikeAllowed(here.id())) save.set("onBike"_n, false);
  Floors::keepCyclingRules(*this);
  // Surfing is changed only where the cell is clearly one or the other: water that can't be walked
  // on sets it, dry ground clears it. A cell that is both or neither leaves it as it was.
  if (here.isWaterCell(walker.cell()) != here.isWalkableCell(walker.cell()))
    walker.set("surfing"_n, here.isWaterCell(walker.cell()));
  // One step down takes the player off the door tile.
  if (arrival.throughDoor && here.isDoorTileCell(walker.cell())) scriptMove(walker, Direction::down, 1, {}, true);
}

void OverworldController::crossSeam() {
  // There is no landing while the player is still on the map, or where no map lies beyond the
  // edge.
  const auto landing = Connections::beyond(game_.data(), map(), player().cell());
  if (!landing) return;
  setMap(landing->id, landing->cell, player().facing(), {.via = "connection", .seamless = true});
  // The time that this took must not be made up for, or the picture would jump.
  if (auto* clock = objectOf<FixedStep>(game_.face().get("fixedStep"_n))) clock->discardCatchup();
}

}  // namespace kirvane
