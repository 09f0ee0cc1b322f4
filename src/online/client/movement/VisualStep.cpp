#include "online/client/movement/VisualStep.h"

#include "map/Collision.h"
#include "online/client/movement/Paths.h"

namespace kirvane::online {

// Collision, and mods with it, judge the player as they would stand there. What is written stays on this view.
static Entity playerSeenAt(const Entity& player, Cell cell) {
  Table view = Table::make({{"cellX"_n, cell.x}, {"cellY"_n, cell.y}, {"surfing"_n, player.surfing()}});
  // Fields that the view doesn't set are looked up in the real player.
  view.meta(Table::make({{"__index"_n, player}}));
  return Entity(view);
}

bool canPredictVisualStep(const Overworld& world, const Snapshot& snapshot, PlayerId localPlayerId, Cell from,
                          Direction direction) {
  const Map map = world.map();
  const Cell to = from.toward(direction);
  if (map.absent() || !map.warpAtCell(from).absent() || !map.warpAtCell(to).absent()) return false;
  const auto isTaken = [&](const PlayerState& other) {
    const auto& movement = other.movement;
    // Another player bars the cell they stand on and also the one their path leads to.
    return other.playerId != localPlayerId &&
           (standsOn(other, to) || (movement && movement->toX == to.x && movement->toY == to.y));
  };
  return std::ranges::none_of(snapshot.players, isTaken) &&
         Collision::canMove(map, world.entities(), playerSeenAt(world.player(), from), direction).allowed;
}

}  // namespace kirvane::online
