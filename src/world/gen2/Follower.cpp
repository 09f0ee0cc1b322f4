/*
 * Keeps a walker behind the player while a mod's predicate agrees. enter and step first offer the
 * work to a mod's function in module() and otherwise fall to onMapEntered and update. The walker
 * and its trail live in the world's records, while the predicate and the module table are shared
 * by every world on the same thread. update also mends: if the walker or trail is gone, or the
 * trail can't follow the player's move, it starts over through onMapEntered.
 */
#include "world/gen2/Follower.h"

#include "base/Logger.h"
#include "base/ModCode.h"
#include "core/Game.h"
#include "world/Stride.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"

namespace kirvane::gen2 {

namespace {

constexpr Name SHOULD_SPAWN{"shouldSpawn"};

Function spawnPredicate() {
  return Function(Follower::wishes().get(SHOULD_SPAWN));
}

}  // namespace

void Follower::setShouldSpawn(const Function& predicate) {
  wishes().set(SHOULD_SPAWN, predicate);
}

Table Follower::wishes() {
  static thread_local const Table kept = Table::make();
  return kept;
}

Table Follower::module() {
  static thread_local const Table shown = Table::make({{"SPRITE"_n, SPRITE}});
  return shown;
}

// True means that the mod's function ran to its end and ours must not run. One that throws is
// removed from the module, and the false lets ours take over in the same step.
bool Follower::doneByMod(const Name& operation, const Value& options) {
  const Function theirs(module().get(operation));
  if (theirs.absent()) return false;
  try {
    ModCode::run(theirs, {world_.game().face(), world_.face(), options});
    return true;
  } catch (const std::exception& error) {
    Logger::error("gen2 world: the follower's %s failed, and is not called again: %s", operation.text(), error.what());
    module().set(operation, {});
    return false;
  }
}

void Follower::enter(bool keep) {
  if (!doneByMod("onMapEntered"_n, Table::make({{"keepFollower"_n, keep}}))) onMapEntered(keep);
}

void Follower::step() {
  if (!doneByMod("update"_n)) update();
}

Monster Follower::starterInParty(const Save& save) {
  for (const Monster& monster : save.party())
    if (!monster.isEgg() && !monster.isFainted()) return monster;
  return {};
}

// A predicate that throws is cleared, so later calls end at the first line and the follower is put
// away.
bool Follower::shouldSpawn() {
  if (spawnPredicate().absent()) return false;
  try {
    return ModCode::run(spawnPredicate(), {world_.game().face(), world_.face()})[0].truthy();
  } catch (const std::exception& error) {
    Logger::error("gen2 world: the follower's predicate failed, and is not asked again: %s", error.what());
    setShouldSpawn({});
    return false;
  }
}

// The walker must leave the people's list before the record is cleared, because current() reads
// that record.
void Follower::putAway() {
  if (current().absent()) return;
  world_.people().list(current(), false);
  world_.set("follower"_n, {});
}

void Follower::onMapEntered(bool keep) {
  constexpr int BEYOND_ANY_MAPS = 255;
  // Taken before putAway, which clears the record that current() reads; a walker to be kept would
  // be lost after it.
  Npc walker = keep ? current() : Npc();
  putAway();
  if (!shouldSpawn()) return;
  const Npc player = world_.player();
  if (walker.absent()) {
    const Value sprite = module().get("SPRITE"_n);
    walker = Npc::make(world_.map().id(), ObjectDef(Table::make({{"index"_n, BEYOND_ANY_MAPS}, {"sprite"_n, sprite}})));
    walker.set("passable"_n, true);
    walker.dress(world_.numbers().sprite(sprite));
  }
  // It begins hidden on the player's cell. update shows it once either of them moves or their
  // cells differ.
  walker.place(player.cell());
  walker.face(player.facing());
  walker.hidden(true);
  world_.set("follower"_n, walker);
  world_.set("followerTrail"_n, Trail::behind(player));
  world_.set("bramblitTrail"_n, trail());  // as the first generation calls it
  world_.people().list(walker, true);
}

void Follower::setVisible(bool visible) {
  visible_ = visible;
  if (!current().absent() && !visible) current().hidden(true);
}

// Walker and trail must shift by the same amount, or the trail would lead back to cells counted
// from the old map.
void Follower::rebase(Cell by) {
  if (current().absent() || trail().absent()) return;
  Stride::shift(current(), by);
  trail().shift(by);
}

// On the player's own cell it would show around the edges.
void Follower::update() {
  // The quick way out needs both to be absent. With the predicate gone but a walker still out, the
  // next line puts it away.
  if (spawnPredicate().absent() && current().absent()) return;
  if (!shouldSpawn()) return putAway();
  const Npc player = world_.player();
  Npc walker = current();
  if (walker.absent() || trail().absent() || !trail().watch(player)) return onMapEntered();
  // A new step is chosen only when the last one is done. The land test looks across seams, so the
  // walker can follow onto a neighbouring map.
  if (!walker.moving())
    trail().lead(walker, player,
                 {[&](Cell cell) { return Permissions::isLand(world_.entry().cellCollisionAcross(cell)); }});
  walker.hidden(!visible_ || (!player.moving() && !walker.moving() && walker.cell() == player.cell()));
}

}  // namespace kirvane::gen2
