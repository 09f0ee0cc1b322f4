/*
 * Decides whether an entity may take one step in a direction, without moving it. The map's edge,
 * the ground, barred pairs of tiles and other entities are tested in that order, and the first
 * refusal gives the reason. That verdict then goes through a hook, which can turn it either way.
 */
#include "map/Collision.h"

#include "hooks/Runtime.h"

namespace kirvane {

namespace {

Collision::Verdict judge(const Map& map, const Table& entities, const Entity& mover, Direction direction) {
  const Cell from = mover.cell(), to = from.toward(direction);
  if (!map.inBounds(to)) return {false, "bounds"};
  if (!Collision::carries(map, to, mover)) return {false, "tile"};
  // Both cells may be walkable and the step between them still barred. -1 stands for a cell
  // without a tile.
  if (map.barsStep(map.cellTile(from).value_or(-1), map.cellTile(to).value_or(-1), mover.surfing()))
    return {false, "tile"};
  if (!Collision::occupied(entities, to, mover).absent()) return {false, "entity"};
  return {};
}

}  // namespace

Entity Collision::occupied(const Table& entities, Cell cell, const Entity& mover) {
  for (int i = 1, count = entities.length(); i <= count; i++) {
    Entity entity(entities.get(i));
    // Someone walking from (3, 4) to (3, 5) blocks both cells until the step ends.
    if (entity.absent() || (entity.cell() != cell && entity.target() != cell)) continue;
    if (!entity.is(mover) && !entity.passable()) return entity;
  }
  return {};
}

bool Collision::carries(const Map& map, Cell cell, const Entity& mover) {
  // A surfer is carried by land too, or he could never step ashore.
  return map.isWalkableCell(cell) || (mover.surfing() && map.isWaterCell(cell));
}

Collision::Verdict Collision::canMove(const Map& map, const Table& entities, const Entity& mover, Direction direction) {
  return askMods(judge(map, entities, mover, direction), map, mover, direction);
}

Collision::Verdict Collision::askMods(Verdict verdict, const Table& map, const Entity& mover, Direction direction) {
  // Without a listener the context table is not built at all.
  if (!Runtime::wantsHook("movement.collision"_n)) return verdict;
  const Cell from = mover.cell(), to = from.toward(direction);
  const Table context = Table::make({{"map"_n, map},
                                     {"mover"_n, mover},
                                     {"dir"_n, directionName(direction)},
                                     {"fromX"_n, from.x},
                                     {"fromY"_n, from.y},
                                     {"toX"_n, to.x},
                                     {"toY"_n, to.y},
                                     {"reason"_n, verdict ? Value() : Value(verdict.reason)}});
  if (Runtime::call("movement.collision"_n, Runtime::unchanged, {verdict.allowed, context})[0].truthy()) return {};
  // The reason is read back from the context, where the hook may have written its own.
  return {false, context.get("reason"_n).text()};
}

}  // namespace kirvane
