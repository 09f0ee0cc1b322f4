/*
 * Carries out walks kept as records in the world's `scriptMoves` table. A record waits until
 * setOut() begins its next cell, walks while advance() carries the entity on, and on arrival waits
 * again or is over. Adding a move starts nothing by itself: the next setOut() does, and advance()
 * later takes finished records out and calls their onDone.
 */
#include "world/ScriptedMoves.h"

#include <algorithm>

#include "base/Tables.h"
#include "map/Collision.h"
#include "map/Overworld.h"
#include "world/CallBack.h"
#include "world/Stride.h"

namespace kirvane {

namespace {

class Move : public Record {
 public:
  // add() writes no state, so a new record has to read as `waiting`, which must therefore stay
  // first, at 0.
  enum class State { waiting, walking, over };
  using Record::Record;
  Entity entity() const { return Entity(get("entity"_n)); }
  Direction direction() const { return directionNamed(get("dir"_n).text()).value_or(entity().facing()); }
  int remaining() const { return get("remaining"_n).integer(); }  // cells not yet begun
  void remaining(int cells) { set("remaining"_n, cells); }
  State state() const { return static_cast<State>(get("state"_n).integer()); }
  void state(State state) { set("state"_n, static_cast<int>(state)); }
};

// Turns the entity even if it then goes nowhere: with 0 cells the move is a mere turn, and a
// blocked one drops the cells it had left. Both are over at once, and the next advance() calls
// their onDone.
void nextCell(const Overworld& world, Move move) {
  Entity entity = move.entity();
  entity.face(move.direction());
  const bool blocked = move.remaining() > 0 && move.get("collide"_n).truthy() &&
                       !Collision::canMove(world.map(), world.entities(), entity, move.direction());
  if (move.remaining() <= 0 || blocked) return move.state(Move::State::over);
  move.remaining(move.remaining() - 1);
  move.state(Move::State::walking);
  Stride::begin(entity, move.direction());
}

}  // namespace

void ScriptedMoves::add(const Entity& entity, Direction direction, int cells, const Function& onDone, bool collide) {
  const auto options = [&] { return Table::make({{"collide"_n, collide}}); };
  if (world_.byMod("scriptMove"_n, entity, direction, cells, onDone, options)) return;
  if (entity.absent()) throw Error("a scripted move needs someone to move");
  world_.scriptMoves().append(Table::make({{"entity"_n, entity},
                                           {"dir"_n, directionName(direction)},
                                           {"remaining"_n, cells},
                                           {"onDone"_n, onDone},
                                           {"collide"_n, collide}}));
}

bool ScriptedMoves::hasMove(const Entity& entity) const {
  return std::ranges::any_of(recordsOf<Move>(world_.scriptMoves()),
                             [&](const Move& move) { return move.entity().is(entity); });
}

bool ScriptedMoves::isWalking(const Entity& entity) const {
  return std::ranges::any_of(recordsOf<Move>(world_.scriptMoves()), [&](const Move& move) {
    return move.state() == Move::State::walking && move.entity().is(entity);
  });
}

void ScriptedMoves::marchInPlace(const Entity& npc) {
  if (world_.byMod("marchInPlace"_n, npc)) return;
  if (!npc.absent() && !npc.moving() && !hasMove(npc)) Stride::begin(npc, npc.facing(), 0);
}

void ScriptedMoves::cutShort() {
  // No callback runs here; the next advance() finds these records over and sees to them.
  for (Move& move : recordsOf<Move>(world_.scriptMoves())) move.state(Move::State::over);
  world_.face().set("marchers"_n, Table::make());
}

void ScriptedMoves::setOut() {
  std::vector<Entity> taken;
  for (Move& move : recordsOf<Move>(world_.scriptMoves())) {
    const Entity entity = move.entity();
    if (move.state() == Move::State::over) continue;
    if (std::ranges::any_of(taken, [&](const Entity& other) { return other.is(entity); })) continue;
    // The first unfinished move claims its entity, even while already walking, so a second one for
    // the same entity stands back until the first is done.
    taken.push_back(entity);
    if (move.state() != Move::State::waiting) continue;
    // Nobody else would finish the step of someone who has left the map.
    if (entity.moving() && !entity.is(world_.player()) && !isListed(world_.npcs(), entity)) Stride::advance(entity);
    // Someone still in another step finishes it first; the move stays waiting and is tried again
    // at the next setOut().
    if (!entity.moving()) nextCell(world_, move);
  }
  for (const auto& [npc, marches] : world_.face().table("marchers"_n).entries())
    if (marches.truthy()) marchInPlace(Entity(npc));
}

// All arrive before anyone is told, so that a script finds them where they are going.
void ScriptedMoves::advance() {
  auto moves = recordsOf<Move>(world_.scriptMoves());
  for (Move& move : moves) {
    if (move.state() != Move::State::walking) continue;
    if (move.entity().moving() && !Stride::advance(move.entity())) continue;
    // A move of 2 cells has 1 remaining after its first step and waits for the next setOut();
    // after the second it has 0 and is over.
    move.state(move.remaining() > 0 ? Move::State::waiting : Move::State::over);
  }
  // A callback may take other moves out of the table, so each one is told only if its record was
  // still there to remove.
  for (const Move& move : moves)
    if (move.state() == Move::State::over && removeFrom(world_.scriptMoves(), move)) callBack(move.get("onDone"_n));
}

}  // namespace kirvane
