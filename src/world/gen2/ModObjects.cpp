/*
 * Carries out what mods ask of a map's objects: adding, removing and walking them, replacing
 * blocks and loading the map again. Objects are written to the map's definition through
 * ModRequests, and the people are then told, at once where the loaded map is concerned and by a
 * later rebuild. Walks become movement bytes that Movements plays. Requests that can't be met
 * return a reason through ModRequests, before anything is moved.
 */
#include "world/gen2/ModObjects.h"

#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "core/Game.h"
#include "hooks/Runtime.h"
#include "world/ModRequests.h"
#include "world/gen2/Entry.h"
#include "world/gen2/ModScripts.h"
#include "world/gen2/Movements.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Walking.h"

namespace kirvane::gen2 {

namespace {

// For STAY, `range` names the way to look, and the direction's number is added to FACE_DOWN. This
// needs the facing types to follow one another in the order of Direction. An unknown word looks
// down.
int movementOfWords(const std::string& movement, const std::string& range) {
  if (movement == "STAY")
    return movementType("FACE_DOWN") + static_cast<int>(directionNamed(lowerCase(range)).value_or(Direction::down));
  if (range == "UP_DOWN") return movementType("PACE_UP_DOWN");
  return range == "LEFT_RIGHT" ? movementType("PACE_LEFT_RIGHT") : movementType("WANDER");
}

}  // namespace

// The copy is shallow, so `def` may be given new fields freely, but tables inside it are still the
// mod's own. A numeric movement is taken as this generation's, and its radius is then left alone.
ObjectDef ModObjects::translated(const Table& data, const Table& object) {
  constexpr int USUAL_RADIUS = 3;
  ObjectDef def(Merge::shallowCopy(object));
  if (const Value movement = def.get("movement"_n); movement.kind() != Kind::number) {
    def.set("movement"_n, movementOfWords(movement.text("STAY"), def.get("range"_n).text()));
    // A plain radius of 2 becomes {x = 2, y = 2}, and a missing one 3 each way. A table is kept as
    // it is.
    const int radius = def.get("radius"_n).integer(USUAL_RADIUS);
    if (def.table("radius"_n).absent()) def.set("radius"_n, Table::make({{"x"_n, radius}, {"y"_n, radius}}));
  }
  // Only sprites given by name are checked. An unknown one takes the id that `fallbackSpriteDef`
  // offers, or else the player's sprite.
  if (def.sprite().kind() == Kind::text && Numbers(data).sprite(def.sprite()).absent()) {
    const Function fallback(Npc::methods().get("fallbackSpriteDef"_n));
    def.set("sprite"_n, Table(fallback.absent() ? Value() : fallback({})[0]).get("id"_n).text(Walking::PLAYER_SPRITE));
  }
  return def;
}

Values ModObjects::add(const Value& mapId, const Table& object, const std::string& owner) {
  const Table mapDef = world_.data().maps().table(mapId);
  if (mapDef.absent()) return ModRequests::unknownMap(mapId);
  if (object.absent()) return ModRequests::notDone("an object is needed");
  ObjectDef wanted = translated(world_.game().data(), object);
  if (const Table script = wanted.table("scriptKey"_n); !script.absent())
    wanted.set("scriptKey"_n, ModScripts::translatedWhereKnown(world_, script, owner));
  // The id returned below is built from the definition that addObject gives back, not from
  // `wanted`. Its script has to be translated by then, since this is what goes into the map.
  const ObjectDef def(ModRequests::addObject(mapDef, wanted, owner));
  world_.people().rebuildLater();
  if (mapId.is(world_.map().id())) world_.people().admit(world_.people().pooledNpc(mapId.text(), def));
  return {NPC::idOf(mapId.text(), def)};
}

// A refused removal returns before the pool is touched. After that, the person is taken off the
// list before the pool forgets the id, as the pool is where it is found.
Values ModObjects::remove(const Value& id, const std::string& owner) {
  if (const auto removed = ModRequests::removeObject(world_.data().maps(), id, owner); !removed)
    return ModRequests::notDone(removed.message());
  Table pool = world_.face().ensure("npcPool"_n);
  if (const Npc npc(pool.get(id)); !npc.absent()) world_.people().list(npc, false);
  pool.set(id, {});
  world_.people().rebuildLater();
  return {true};
}

// Water carries only the player, and only while surfing. The ground, the permission to leave
// `from` that way and the absence of a blocker must all agree.
bool ModObjects::mayStep(const Npc& entity, Cell from, Direction direction) const {
  const Map map = world_.map();
  const Cell to = from.toward(direction);
  const bool carries =
      map.isWalkableCell(to) || (entity.is(world_.player()) && world_.isSurfing() && map.isWaterCell(to));
  return carries && map.stepPermitted(from, direction) && world_.people().blocker(to, entity).absent();
}

Values ModObjects::walk(const Npc& entity, const Value& direction, const Value& cells, const Function& onDone,
                        bool collides) {
  constexpr int LONGEST_WALK = 1024;
  if (world_.get("moveState"_n).truthy()) return ModRequests::notDone("a movement is already running");
  const auto way = directionNamed(direction.text());
  if (!way) return ModRequests::notDone("unknown direction: " + direction.shown());
  const bool mapped = entity.def().index() > 0 && entity.def().index() + 1.0 != Npc::LAST_TALKED;
  // One that a mod has made itself, or the follower, is in no map's list.
  Npc walker = isListed(world_.entities(), entity) ? entity
               : mapped                            ? world_.people().objectEntity(entity.objectId())
                                                   : Npc();
  // The player passes without an index. Anyone else needs both a mapped index and a person found
  // for it, so the follower is turned away here.
  if (!entity.is(world_.player()) && (!mapped || walker.absent()))
    return ModRequests::notDone(
        "no Gen 2 objectId for that entity: only the player and a mapped object (def.index) can be moved");

  // No count means one cell, a negative one none, and anything above 1024 is cut to 1024.
  const int wanted = std::clamp(cells.integer(1), 0, LONGEST_WALK);
  Movements::Bytes bytes;
  // Counting starts at the destination, so a step already under way is not walked twice. With
  // collisions, the first blocked step turns the walker and ends the list: of five cells with the
  // third blocked, two steps remain.
  for (Cell at = walker.destination(); std::ssize(bytes) < wanted; at = at.toward(*way)) {
    if (collides && !mayStep(walker, at, *way)) {
      walker.face(*way);
      break;
    }
    bytes.push_back(Movement::stepByte(*way));
  }
  // The end byte is added even when no step is, so a walk of no cells still goes through Movements
  // with its callback.
  bytes.push_back(Movement::STEP_END);
  // No script's end will let go of them.
  const bool frozen = walker.frozen();
  world_.movements().begin(walker, std::move(bytes), world_.later([walker, frozen, onDone](const Values&) mutable {
    walker.frozen(frozen);
    if (!onDone.absent()) onDone({});
  }));
  return {true};
}

// Reload is no connection, so setMap abandons running movements and takes every neighbour from the
// dataset. The wishes keep the music and the follower's record.
void ModObjects::reloadMap() {
  world_.entry().setMap({world_.map().id(), world_.player().cell()}, EntryMethod::reload,
                        {.via = "reload", .music = true, .follower = true});
}

// The event is sent even when setBlock changed nothing, so listeners can't take it as proof of a
// change.
bool ModObjects::replaceBlock(int bx, int by, int block) {
  const bool changed = world_.map().setBlock(bx, by, block);
  if (Runtime::wants("world.block_replaced"_n))
    Runtime::emit("world.block_replaced"_n,
                  Table::make({{"mapId"_n, world_.map().id()}, {"bx"_n, bx}, {"by"_n, by}, {"block"_n, block}}));
  return changed;
}

}  // namespace kirvane::gen2
