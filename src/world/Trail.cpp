/*
 * Makes a follower step onto the cells the player leaves. watch() notes where the player is headed
 * and makes the cell before that the goal; lead() then sends the walker there. The walker should
 * be standing when lead() is called, since a new step resets its progress.
 */
#include "world/Trail.h"

#include "world/Stride.h"

namespace kirvane {

namespace {

constexpr int HOP_CELLS = 2;

}  // namespace

Trail Trail::behind(const Entity& player) {
  Trail trail(Table::make());
  trail.last(player.destination());
  return trail;
}

void Trail::last(Cell cell) {
  set("x"_n, cell.x);
  set("y"_n, cell.y);
}

std::optional<Cell> Trail::goal() const {
  const Value x = get("goalX"_n);
  return x.absent() ? std::nullopt : std::optional(Cell::from(x, get("goalY"_n)));
}

void Trail::goal(std::optional<Cell> cell) {
  set("goalX"_n, cell ? cell->x : Value());
  set("goalY"_n, cell ? cell->y : Value());
}

bool Trail::watch(const Entity& player) {
  // The destination counts, not the present cell, so the goal changes as the player sets out: a
  // step from (3,3) to (4,3) makes it (3,3) at once.
  const Cell before = Cell::of(*this), next = player.destination();
  if (next == before) return true;
  last(next);
  goal(before);
  return next.stepsTo(before) <= HOP_CELLS;
}

void Trail::shift(Cell by) {
  const auto moved = [&](Cell cell) { return Cell{cell.x + by.x, cell.y + by.y}; };
  last(moved(Cell::of(*this)));
  if (const auto cell = goal()) goal(moved(*cell));
}

// With more than a cell to go it hurries, so that a hop of its own ends with the player's next step.
void Trail::lead(Entity walker, const Entity& player, const Ground& ground) {
  const std::optional<Cell> to = goal();
  if (!to) return;
  const Cell here = walker.cell();
  const int steps = here.stepsTo(*to);
  const Direction way = here.directionTo(*to);
  const bool hop = here.toward(way, HOP_CELLS) == to && !ground.walkable(here.toward(way));
  walker.set("stepFrames"_n, player.get("stepFramesCur"_n).integer(player.get("stepFrames"_n).integer()));
  if (steps == 0)
    walker.face(player.facing());
  else if (steps == 1 || hop)
    Stride::begin(walker, way, steps);
  else if (const auto first = ground.detour ? ground.detour(*to) : std::nullopt)
    Stride::begin(walker, *first);
  else
    walker.place(*to);
  // At 16 frames a cell it gets 8, so its hop of 2 cells takes 16, as long as one step of the
  // player.
  if (steps > 1 && walker.moving())
    walker.set("stepFramesCur"_n, std::max(1, walker.get("stepFrames"_n).integer() / 2));
  // After the first step of a detour the goal stands, and the next lead() goes on from there.
  if (walker.destination() == to) goal({});
}

}  // namespace kirvane
