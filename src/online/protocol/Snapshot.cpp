/*
 * Finds a player in a snapshot and works out where to draw one at a given server tick.
 */
#include "online/protocol/Snapshot.h"

namespace kirvane::online {

const PlayerState* Snapshot::player(PlayerId id) const {
  const auto found = std::ranges::find(players, id, &PlayerState::playerId);
  return found == players.end() ? nullptr : &*found;
}

RenderPosition renderPosition(const PlayerState& player, double renderServerTick) {
  require(std::isfinite(renderServerTick), "render server tick must be finite");
  const auto& step = player.movement;
  if (!step) return {player.x, player.y};
  // From x 3 to 4 over ticks 100 to 104, tick 101 gives 0.25 and so 3.25. The clamp holds the
  // player at either end outside those ticks.
  const double progress =
      std::clamp((renderServerTick - step->startTick) / (step->endTick - step->startTick), 0.0, 1.0);
  return {std::lerp(step->fromX, step->toX, progress), std::lerp(step->fromY, step->toY, progress)};
}

}  // namespace kirvane::online
