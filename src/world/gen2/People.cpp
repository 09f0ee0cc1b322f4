/*
 * Keeps a record for each object of the loaded map and its neighbours, and moves the people while
 * no script does. `rebuild` fetches the records from `npcPool`, dresses them and sorts those
 * present into `npcs`, `ghosts` and `entities`. `show` and `setVariableSprite` mark these lists
 * stale, and `update` rebuilds them once the world is not busy; `scriptEnded` does so at once.
 * `update` then steps the `npcs`: one who is moving goes on with the stride, another picks in
 * `act` what the movement type asks for.
 */
#include "world/gen2/People.h"

#include "base/Random.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/gen2/Clock.h"
#include "kirvane/gen2/Breeding.h"
#include "map/Collision.h"
#include "map/gen2/NpcFace.h"
#include "world/Stride.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Follower.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Steps.h"

namespace kirvane::gen2 {

namespace {

constexpr int STROLL_FRAMES = 32, SHORTEST_REST = 16, LONG_REST = 128, SHORT_REST = 32, TURN_REST = 32;
constexpr int MAN_BOARDER_SLOT = 5, LADY_BOARDER_SLOT = 6;  // variable sprites that no script fills

// From one hour to another, both included; or, without a first hour, at the times of day of a mask.
bool isOnDuty(const Table& hours, int hour) {
  const int first = hours.get(1).integer(-1), last = hours.get(2).integer(-1);
  // With neither a first hour nor a mask, the person is on duty at any hour.
  if (first < 0) return last < 0 || timeMatches(last, clockDaytime(hour));
  // From 9 to 17 takes in both 9 and 17. From 18 to 4 runs past midnight, so 22 and 3 pass and 10
  // does not.
  return first <= last ? hour >= first && hour <= last : hour >= first || hour <= last;
}

Direction turnedClockwise(Direction facing) {
  // Indexed by the value of the facing, so it turns clockwise only while `Direction` runs down,
  // up, left, right. The ranges given to `anyOf` in `act` rest on the same order.
  constexpr Direction NEXT[] = {Direction::left, Direction::right, Direction::up, Direction::down};
  return NEXT[static_cast<int>(facing)];
}

}  // namespace

Table People::iconSprite(const Table& data, const std::string& species) {
  const Table icons = data.table("gen2Icons"_n);
  const Table icon = icons.table("icons"_n).table(icons.table("species"_n).get(Value(species)));
  if (icon.absent()) return {};
  return Table::make({{"id"_n, icon.get("id"_n)},
                      {"image"_n, icon.get("image"_n)},
                      {"frames"_n, 2},
                      {"spriteType"_n, "KIRVANE_SPRITE"}});
}

void People::onMapEntered(bool overSeam) {
  outOfSight_ = false;
  for (const Npc& npc : recordsOf<Npc>(world_.npcs()))
    if (npc.get(GUEST).truthy()) list(npc, false);
  // Without a seam `before` is empty, nobody is carried over, and `pooledNpc` makes the records
  // afresh.
  const Table before = overSeam ? Table(world_.get("npcPool"_n)) : Table();
  Table pool = Table::make();
  const auto carryOver = [&](const Map& map) {
    for (const ObjectDef& object : map.def().objects()) {
      const Value id = NPC::idOf(map.id(), object);
      Npc npc(before.get(id));
      if (npc.absent()) continue;
      // One caught in the middle of a step is put on the cell it was heading for.
      npc.place(npc.destination());
      pool.set(id, npc);
    }
  };
  carryOver(world_.map());
  for (const Neighbor& neighbor : ListOf<Neighbor>(world_.get("neighbors"_n))) carryOver(neighbor.map());
  world_.set("npcPool"_n, pool);
}

// The record is made on the first request and kept in the pool, so later calls find the same
// person with its changes.
Npc People::pooledNpc(const std::string& mapId, const ObjectDef& object) {
  Table pool = world_.face().ensure("npcPool"_n);
  const Value id = NPC::idOf(mapId, object);
  if (pool.table(id).absent()) pool.set(id, Npc::make(mapId, object));
  return Npc(pool.get(id));
}

Table People::spriteOf(const Npc& npc) const {
  if (const Value given = npc.get("spriteOverride"_n); !given.absent()) return world_.numbers().sprite(given);
  const Value sprite = npc.def().sprite();
  // Sprite 239 gives a negative slot and is an ordinary sprite; 245 gives slot 5 and shows the
  // monster of the first breeding side, 246 that of the second.
  const int slot = sprite.integer() - FIRST_VARIABLE_SPRITE;
  if (slot < 0) return world_.numbers().sprite(sprite);
  if (slot == MAN_BOARDER_SLOT || slot == LADY_BOARDER_SLOT)
    return iconSprite(world_.game().data(),
                      Breeding::side(world_.save(), Breeding::SIDES[slot - MAN_BOARDER_SLOT]).mon().species());
  return world_.numbers().sprite(Table(world_.get("variableSprites"_n)).get(slot));
}

bool People::isPresent(const Npc& npc) const {
  const ObjectDef def = npc.def();
  if (const auto flag = def.eventFlag(); flag && world_.events().get(*flag)) return false;
  // This reads the sprite that `dress` has set, so a person must be dressed before being asked
  // about, as `rebuild` and `admit` do.
  if (def.sprite().integer() >= FIRST_VARIABLE_SPRITE && npc.spriteDef().absent()) return false;
  // A `shown` mark overrules the hours, but not the event flag tested above.
  return npc.shown().value_or(isOnDuty(def.hours(), Clock::hour(world_.save())));
}

void People::rebuild() {
  stale_ = false;
  const auto gather = [&](const Map& map, Point offset, Table list) {
    for (const ObjectDef& object : map.def().objects()) {
      Npc npc = pooledNpc(map.id(), object);
      npc.dress(spriteOf(npc));
      npc.offset(offset);
      if (isPresent(npc)) list.append(npc);
    }
  };
  Table npcs = Table::make(), ghosts = Table::make();
  gather(world_.map(), {}, npcs);
  for (const Neighbor& neighbor : ListOf<Neighbor>(world_.get("neighbors"_n)))
    gather(neighbor.map(), neighbor.offset(), ghosts);
  // Guests are taken over from the old `npcs`, so this has to come before that list is replaced
  // below.
  for (const Npc& npc : world_.npcs())
    if (npc.get(GUEST).truthy()) npcs.append(npc);
  if (const Npc follower = world_.follower().current(); !follower.absent()) npcs.append(follower);
  // The player goes into `entities` only, where `blocker` finds them, and is therefore not stepped
  // by `update`.
  Table entities = Table::list({world_.player()});
  for (const Npc& npc : ListOf<Npc>(npcs)) entities.append(npc);
  world_.set("npcs"_n, npcs);
  world_.set("ghosts"_n, ghosts);
  world_.set("entities"_n, entities);
}

void People::list(const Npc& npc, bool present) {
  for (Table all : {Table(world_.npcs()), Table(world_.entities())}) {
    if (!present) removeFrom(all, npc);
    if (present && !all.absent() && !isListed(all, npc)) all.append(npc);
  }
}

void People::admit(Npc npc) {
  npc.dress(spriteOf(npc));
  list(npc, isPresent(npc));
}

void People::dress() {
  for (Npc npc : world_.npcs())
    if (!npc.is(world_.follower().current()) && !npc.get(GUEST).truthy()) npc.dress(spriteOf(npc));
}

Npc People::objectEntity(int objectId) const {
  if (outOfSight_) return {};
  // Both ids mean whoever the script state holds as last talked to; `Presses::talkTo` sets that
  // before it starts a script.
  if (objectId == Npc::TALKED_TO || objectId == Npc::LAST_TALKED)
    objectId = world_.scripts().state().lastTalked().integer(Npc::TALKED_TO);
  if (objectId == Npc::PLAYER) return world_.player();
  const Map map = world_.map();
  // Ids count from 1: object 3 is the one with index 2.
  for (const ObjectDef& object : map.def().objects())
    if (object.index() + 1 == objectId) return world_.people().pooledNpc(map.id(), object);
  return {};
}

Npc People::blocker(Cell cell, const Npc& mover) const {
  // Beyond the edge of the loaded map only the ghosts can stand in the way.
  const bool here = world_.map().inBounds(cell);
  for (const Npc& npc : here ? world_.entities() : ListOf<Npc>(world_.get("ghosts"_n))) {
    const Point offset = here ? Point{} : npc.offset();
    // A ghost's cells count from its own map, so the offset is taken off in cells: with an offset
    // of 20 cells, x 23 here is x 3 there.
    const Cell there = Cell::from(cell.x - offset.x / Cell::PIXELS, cell.y - offset.y / Cell::PIXELS);
    if (npc.blocks(there) && !npc.is(mover)) return npc;
  }
  return {};
}

// Only this one changes at once: what flags say of the others waits for the end of the script.
void People::show(const Npc& given, bool present) {
  Npc npc = given;
  // One without an object definition is only hidden or unhidden; the lists and flags stay as they
  // are.
  if (npc.def().absent()) return npc.absent() ? void() : npc.hidden(!present);
  const auto flag = npc.def().eventFlag();
  if (flag) world_.events().set(*flag, !present);
  // When a flag does the hiding, the mark is cleared. If the flag is cleared later, the hours
  // decide again, while a mark left at false would keep the person away.
  npc.shown(flag && !present ? std::nullopt : std::optional(present));
  npc.dress(spriteOf(npc));
  npc.spriteYOffset(0);
  list(npc, present);
  rebuildLater();
}

void People::setVariableSprite(int slot, const Value& sprite) {
  world_.face().ensure("variableSprites"_n).set(slot, sprite);
  // Those present change their looks at once; who is present under the new sprite is settled by
  // the rebuild.
  dress();
  rebuildLater();
}

void People::hold(Npc npc) {
  // One who is frozen already is not added, so `held_` has nobody twice, and `scriptEnded` does
  // not thaw a person that something else froze.
  if (npc.def().absent() || npc.frozen()) return;
  npc.frozen(true);
  held_.push_back(std::move(npc));
}

void People::scriptEnded() {
  outOfSight_ = false;
  for (Npc& npc : held_) npc.frozen(false);
  held_.clear();
  rebuild();
  world_.entry().applyPalettes();
}

void People::update() {
  // While the world is busy people still turn, rest and finish their strides, but begin no walk.
  const bool free = !world_.isBusy();
  if (stale_ && free) rebuild();
  const ListOf<Npc> npcs = world_.npcs();
  for (int i = 1, last = npcs.length(); i <= last; i++)  // whoever joins meanwhile begins in the next step
    if (const Npc npc = npcs.at(i); !npc.absent() && !NpcFace::updatedByMod(npc, world_)) step(npc, free);
}

// One who is `marching` takes a step on the spot.
void People::step(Npc npc, bool mayWalk) {
  constexpr Name MARCHING{"marching"};
  if (!npc.moving()) return npc.get(MARCHING).truthy() ? Stride::begin(npc, npc.facing(), 0) : act(npc, mayWalk);
  if (!Stride::advance(npc)) return;
  // The mark lasts through the stride and goes with its end, so it buys a single step on the spot.
  npc.set(MARCHING, {});
  world_.steps().lookAround();
}

void People::act(Npc npc, bool mayWalk) {
  // A timer of 16 is used up by 16 calls, and the person acts on the 17th. A negative one is set
  // to 0 and costs one call.
  if (const int timer = npc.timer(); timer != 0) return npc.timer(timer > 0 ? timer - 1 : 0);
  const auto anyOf = [](int count, int first = 0) { return static_cast<Direction>(first + gameRandom().below(count)); };
  // With LONG_REST this gives 16 to 143 steps, with SHORT_REST 16 to 47.
  const auto rest = [&](int longest) { npc.timer(SHORTEST_REST + gameRandom().below(longest)); };
  const auto turn = [&](Direction facing) {
    npc.face(facing);
    world_.steps().lookAround();
  };
  // The timer also delays one who is thawed meanwhile, by up to SHORT_REST steps.
  if (npc.frozen()) return npc.timer(SHORT_REST);
  switch (const int movement = npc.movement()) {
    case movementType("WANDER"):
    case movementType("SWIM"):
    case movementType("PACE_UP_DOWN"):
    case movementType("PACE_LEFT_RIGHT"):
      // The rest is set before `mayWalk` is looked at, so in a busy world the person loses this
      // turn instead of trying again in each step.
      rest(LONG_REST);
      if (!mayWalk) return;
      return stroll(npc, movement == movementType("PACE_UP_DOWN")      ? anyOf(2)
                         : movement == movementType("PACE_LEFT_RIGHT") ? anyOf(2, 2)
                                                                       : anyOf(4));
    case movementType("LOOK_AROUND"):
    case movementType("LOOK_AROUND_FAST"):
      rest(movement == movementType("LOOK_AROUND") ? LONG_REST : SHORT_REST);
      return turn(anyOf(4));
    case movementType("TURN_RIGHTWARDS"):
      npc.timer(TURN_REST);
      return turn(turnedClockwise(npc.facing()));
    case movementType("TURN_LEFTWARDS"):
      npc.timer(TURN_REST);
      // The opposite of a clockwise turn is the turn the other way: from down, clockwise is left,
      // so this gives right.
      return turn(opposite(turnedClockwise(npc.facing())));
    default:
      return npc.timer(LONG_REST);
  }
}

// One whom a script has led away from their place may still walk back towards it.
void People::stroll(Npc npc, Direction direction) {
  // The person turns even when the step is refused further down.
  npc.face(direction);
  world_.steps().lookAround();
  const Map map = world_.map();
  const Cell from = npc.cell(), to = from.toward(direction), home = npc.def().cell(), radius = npc.def().radius();
  const bool near = std::abs(to.x - home.x) <= radius.x && std::abs(to.y - home.y) <= radius.y;
  // With home at x 10 and a radius of 2, one at x 15 may go to 14, which is outside but nearer,
  // and not to 16.
  if (!near && to.stepsTo(home) > from.stepsTo(home)) return;

  const int ground = map.cellCollision(to);
  // Swimmers keep to water; the others keep to land and off warps.
  const bool carries = npc.movement() == movementType("SWIM")
                           ? ground == collision("WATER")
                           : Permissions::isLand(ground) && !Permissions::isWarp(ground);
  Collision::Verdict verdict;
  // The first test that fails names the reason. The verdict then goes to the mods, and their
  // answer decides whether the stride begins.
  if (!map.inBounds(to))
    verdict = {false, "bounds"};
  else if (!carries || !map.stepPermitted(from, direction))
    verdict = {false, "tile"};
  else if (!blocker(to, npc).absent())
    verdict = {false, "entity"};
  if (!Collision::askMods(verdict, map, npc, direction)) return;
  Stride::begin(npc, direction);
  npc.pace(STROLL_FRAMES);
}

}  // namespace kirvane::gen2
