/*
 * Builds the entities of a map's objects from its definition and the save, and lets them look
 * about and stroll while the player is free. `leaveMap` has to come before `npcsOf`: it sets the
 * old pool aside, and `npcsOf` takes back from it whoever stays in sight. After that `update` runs
 * once per step, carrying on strides and counting down each idle entity's pause, and `mayStep`
 * decides where a wanderer may go.
 */
#include "world/People.h"

#include <algorithm>

#include "base/Random.h"
#include "base/Tables.h"
#include "map/Collision.h"
#include "world/OverworldController.h"
#include "world/Stride.h"

namespace kirvane {

namespace {

// The cartridge draws a pause of up to 128 of its ticks, each two steps long.
int drawPause() {
  // Gives an even number of steps from 2 to 256.
  return 2 * gameRandom().between(1, 128);
}

// Where an object of this range may look or go of its own accord.
std::vector<Direction> directionsOf(const std::string& range) {
  if (range == "UP_DOWN") return {Direction::up, Direction::down};
  if (range == "LEFT_RIGHT") return {Direction::left, Direction::right};
  if (range == "ANY_DIR" || range == "NONE") return {std::begin(DIRECTIONS), std::end(DIRECTIONS)};
  // With a range not known here, an object neither turns nor steps by itself.
  return {};
}

bool wanders(const Entity& npc) {
  return npc.def().get("movement"_n).text() == "WALK";
}

// The larger of the two distances counts, so the roaming area is a square: from home (5, 5), the
// cell (7, 4) is 2 away.
int cellsFromHome(const Entity& npc, Cell cell) {
  const Cell home = Cell::of(npc.def());
  return std::max(std::abs(cell.x - home.x), std::abs(cell.y - home.y));
}

}  // namespace

void People::leaveMap(bool keepsSight) {
  // Without a seam the former pool is empty, so everyone is made anew at their own place.
  formerPool_ = keepsSight ? world_.face().table("npcPool"_n) : Table();
  world_.face().set("npcPool"_n, Table::make());
  // Those in mid-step are remembered, because `update` otherwise moves only the loaded map's own
  // entities and they would freeze in their stride.
  leftWalking_.clear();
  if (!keepsSight) return;
  for (const Entity& npc : recordsOf<Entity>(world_.npcs()))
    if (npc.moving()) leftWalking_.push_back(npc);
}

// A taken item is gone whatever its toggle says. A toggle in the save, even a false one, outweighs
// the map's `hidden`, which decides only when there is none.
bool People::isPresent(const std::string& mapId, const Table& object) const {
  const Table save = world_.game().save();
  if (save.table("itemsTaken"_n).get(Value(NPC::idOf(mapId, object))).truthy()) return false;
  const Value toggle = save.table("objectToggles"_n).table(Value(mapId)).get(object.get("name"_n));
  return toggle.absent() ? !object.get("hidden"_n).truthy() : toggle.truthy();
}

Table People::npcsOf(const Map& map) {
  const std::string mapId = map.id();
  Table npcs = Table::make(), pool = world_.face().table("npcPool"_n);
  for (const Table& object : recordsOf(map.def().table("objects"_n))) {
    if (!isPresent(mapId, object)) continue;
    const Value id(NPC::idOf(mapId, object));
    Entity npc(formerPool_.get(id));
    // The same id is not enough: an entity is kept only if it was made from this very object
    // table, so changed map data gives a new one.
    if (!npc.def().is(object)) npc = NPC::make(mapId, object);
    pool.set(id, npc);
    npcs.append(npc);
  }
  return npcs;
}

void People::makeRoomForPlayer() {
  const Entity player = world_.player();
  Entity npc = Collision::occupied(world_.npcs(), player.cell(), player);
  // With nobody on the player's cell the entity is empty, does not count as a wanderer, and
  // nothing happens.
  if (!wanders(npc)) return;
  for (Direction direction : directionsOf(npc.def().get("range"_n).text()))
    if (mayStep(npc, direction)) return npc.place(npc.cell().toward(direction));
}

void People::update(bool mayWander) {
  const Table npcs = world_.npcs();
  const bool anyScripted = world_.scriptMoves().length() > 0;
  // Someone now listed on the loaded map is dropped before `Stride::advance` is reached, or the
  // loop below would move them twice in one step.
  std::erase_if(leftWalking_,
                [&](const Entity& npc) { return !npc.moving() || isListed(npcs, npc) || Stride::advance(npc); });
  for (int i = 1, last = npcs.length(); i <= last; i++) {  // whoever joins meanwhile begins in the next step
    const Entity npc(npcs.get(i));
    if (npc.moving()) {
      // Whoever a script is walking is moved by `ScriptedMoves`, so they are passed over here.
      if (!anyScripted || !world_.moves().isWalking(npc)) Stride::advance(npc);
    } else if (mayWander && !npc.absent()) {
      idle(npc);
    }
  }
}

// A new entity has no timer: it draws a pause and does not stir, so a map's people do not all move
// on arrival. Later a timer of 1 reaches 0, draws the next pause and stirs. The frozen keep
// counting but stay still.
void People::idle(Entity npc) {
  const Value timer = npc.get("timer"_n);
  const double left = timer.number() - 1;
  npc.set("timer"_n, left > 0 ? left : drawPause());
  if (left <= 0 && !timer.absent() && !npc.get("frozen"_n).truthy()) stir(npc);
}

void People::stir(Entity npc) {
  const auto directions = directionsOf(npc.def().get("range"_n).text());
  if (directions.empty()) return;
  const Direction direction = directions[gameRandom().below(static_cast<int>(directions.size()))];
  // The turn happens even when the step is refused, and it is all that those who do not wander do.
  npc.face(direction);
  if (wanders(npc) && mayStep(npc, direction)) Stride::begin(npc, direction);
}

// Whoever a script has led astray may walk back.
bool People::mayStep(const Entity& npc, Direction direction) const {
  const Map map = world_.map();
  const Cell to = npc.cell().toward(direction);
  // At home the limit is 3. Someone led 5 cells away may step to 5 or 4 but not to 6.
  if (cellsFromHome(npc, to) > std::max(ROAM_RADIUS, cellsFromHome(npc, npc.cell()))) return false;
  // Doors, mats and the cell before a door are where the player turns up unannounced.
  if (!map.warpAtCell(to).absent() || map.isDoorTileCell(to.toward(Direction::up))) return false;
  // The follower stops nobody, but nobody treads on it for a stroll.
  const Entity follower = world_.following().follower();
  if (!follower.absent() && (follower.cell() == to || follower.target() == to)) return false;
  return !wouldTrapPlayer(npc, to) && Collision::canMove(map, world_.entities(), npc, direction);
}

// True when a step onto this cell would close the player's last way out. It reckons from where the
// player's own step will end, and only a neighbouring cell can matter. The cell that the entity
// leaves counts as open, since it will be empty.
bool People::wouldTrapPlayer(const Entity& npc, Cell cell) const {
  const Entity player = world_.player();
  const Cell stands = player.destination();
  if (cell.stepsTo(stands) != 1) return false;
  return std::ranges::none_of(DIRECTIONS, [&](Direction way) {
    const Cell exit = stands.toward(way);
    if (exit == cell || !Collision::carries(world_.map(), exit, player)) return false;
    const Entity there = Collision::occupied(world_.entities(), exit, player);
    return there.absent() || there.is(npc);
  });
}

}  // namespace kirvane
