/*
 * Brings the map the player is on into line with states handed in from outside: felled trees,
 * boulders, story flags, and objects added or taken away while the game runs. An object's id leads
 * to its figure through `npcOf` and to its record through `objectOfId`, and `show` uses both to
 * add or remove the figure. `serversSpecies_` is remembered, so that a later change of the story
 * does not bring back figures that were hidden for their species.
 */
#include "world/online/ServersMap.h"

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "world/ModRequests.h"
#include "world/OverworldController.h"
#include "world/Stride.h"
#include "world/field/Fixtures.h"

namespace kirvane {

void ServersMap::runEntryScript(const Value& from) {
  world_.callHookWithoutScenes("onEnter"_n, {from});
}

// The world must already be on the new map, since it is compared with the one left. The door
// sounds only on a change between outside and inside.
void ServersMap::comeIntoSight(const std::string& fromMapId) {
  const Table data = world_.game().data();
  const bool wasOutside = Map::load(data, fromMapId).isOutside(data), isOutside = world_.map().isOutside(data);
  if (wasOutside != isOutside) Sound::play(data, isOutside ? "Door_Out" : "Door_In");
  world_.face().set("arrivalFade"_n, FADE_STEPS);
}

void ServersMap::advanceFade() {
  if (const int left = world_.face().get("arrivalFade"_n).integer(); left > 0)
    world_.face().set("arrivalFade"_n, left - 1);
}

void ServersMap::reloadInPlace() {
  const Entity player = world_.player();
  // Read before the map is set anew and put back afterwards, so that the reload leaves it as it
  // was.
  const Value strength = world_.face().get("strengthActive"_n);
  world_.setMap(world_.map().id(), player.cell(), player.facing(),
                {.via = Arrival::SERVERS_RELOAD, .seamless = true, .keepMusic = true, .checkpoint = true});
  world_.face().set("strengthActive"_n, strength);
}

void ServersMap::applyAuthoritativeCut(Cell tree, bool animate) {
  // The animation plays only when `fell` reports success, so a cut it turns down shows nothing.
  if (world_.field().trees.fell(tree) && animate) world_.field().trees.startCutTreeAnim(tree, {});
}

Entity ServersMap::npcOf(const std::string& objectId) const {
  return Entity(world_.face().table("npcPool"_n).get(Value(objectId)));
}

Table ServersMap::objectOfId(const std::string& objectId) const {
  const Map map = world_.map();
  for (const Table& object : recordsOf(map.def().table("objects"_n)))
    if (NPC::idOf(map.id(), object) == objectId) return object;
  return {};
}

void ServersMap::show(const std::string& objectId, bool visible) {
  const Entity npc = npcOf(objectId);
  // Stops when the figure is already as wanted: there and to be visible, or absent and to be
  // hidden.
  if (npc.absent() != visible) return;
  if (!visible) return world_.removeNpc(npc);
  if (const Table object = objectOfId(objectId); !object.absent()) world_.addNpc(NPC::make(world_.map().id(), object));
}

void ServersMap::applyAuthoritativeBoulders(const std::vector<Boulder>& boulders, bool slide) {
  for (const Boulder& boulder : boulders) {
    // Comes first, so that a boulder which has just become visible is there to be placed.
    show(boulder.objectId, boulder.visible);
    Entity npc = npcOf(boulder.objectId);
    if (npc.absent() || !world_.map().inBounds(boulder) || npc.destination() == boulder) continue;
    // Only a resting boulder one cell away slides: from (4, 4) to (5, 4) it does, while to (6, 4)
    // it is set down at once. One already bound for its cell was skipped above and finishes its
    // stride.
    if (slide && !npc.moving() && npc.cell().stepsTo(boulder) == 1) {
      Sound::play(world_.game().data(), "Boulder_Slide");
      Stride::begin(npc, npc.cell().directionTo(boulder));
    } else {
      npc.place(boulder);
    }
  }
}

void ServersMap::applyAuthoritativeStoryObject(const std::string& objectId) {
  const Table object = objectOfId(objectId);
  if (!object.absent()) show(objectId, !isServers(object) && world_.people().isPresent(world_.map().id(), object));
}

// A boulder in its hole shuts it for all, and lies on the floor below.
static void showSunkenBoulders(const OverworldController& world, const std::map<std::string, bool>& flags) {
  // Only holes whose flag is among `flags` are touched. The boulder on the floor below takes the
  // flag's value, so a cleared flag switches it off again.
  Table save = world.game().save();
  for (const auto& [mapId, waters] : Data(world.game().data()).field().table("wavrel"_n).entries())
    for (const Table& hole : recordsOf(Table(waters).table("holes"_n)))
      if (const auto flag = flags.find(hole.get("flag"_n).text()); flag != flags.end())
        save.ensure("objectToggles"_n).ensure(hole.get("toMap"_n)).set(hole.get("object"_n), flag->second);
}

void ServersMap::applyAuthoritativeFieldStory(const std::map<std::string, bool>& flags) {
  const Table save = world_.game().save();
  bool anyNew = false;
  for (const auto& [flag, isSet] : flags) {
    if (Flags::get(save, flag) == isSet) continue;
    isSet ? Flags::set(save, flag) : Flags::clear(save, flag);
    anyNew = true;
  }
  // The same flags may come again: without a change the entry script does not run a second time.
  if (!anyNew) return;
  // The order matters: boulders, doors and the entry script come before the objects, so that each
  // object's presence is judged by the state they leave.
  showSunkenBoulders(world_, flags);
  Fixtures::stampClosedDoors(world_);
  runEntryScript(world_.map().id());
  for (const Table& object : recordsOf(world_.map().def().table("objects"_n)))
    applyAuthoritativeStoryObject(NPC::idOf(world_.map().id(), object));
}

bool ServersMap::isServers(const Table& object) const {
  // An object with an `owner` does not count, even when its species is in the set.
  return object.get("owner"_n).absent() && serversSpecies_.contains(object.get("kirvane"_n).text());
}

void ServersMap::hideAuthorityStaticLegendaries(const std::set<std::string>& species) {
  serversSpecies_ = species;
  for (const Entity& npc : recordsOf<Entity>(world_.npcs()))
    if (isServers(npc.def())) world_.removeNpc(npc);
}

std::string ServersMap::addRuntimeObject(const std::string& mapId, const Table& object, const std::string& owner) {
  const Table def = Data(world_.game().data()).maps().table(Value(mapId));
  if (def.absent()) throw Error("unknown map: " + mapId);
  const Table added = ModRequests::addObject(def, object, owner);
  // The record joins the map's definition in any case, but a figure is made only on the map the
  // player is on.
  if (world_.map().id() == mapId) world_.addNpc(NPC::make(mapId, added));
  return NPC::idOf(mapId, added);
}

void ServersMap::removeRuntimeObject(const std::string& objectId, const std::string& owner) {
  // When no record is removed for this id and owner, the figure stays too.
  if (!ModRequests::removeObject(Data(world_.game().data()).maps(), Value(objectId), owner)) return;
  if (const Entity npc = npcOf(objectId); !npc.absent()) world_.removeNpc(npc);
}

}  // namespace kirvane
