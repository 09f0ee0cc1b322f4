#include "online/client/RenderClock.h"

namespace kirvane::online {

namespace {

constexpr double TICKS_PER_SECOND = 20, STEP_SECONDS = 1.0 / 60;
constexpr Tick TICKS_AHEAD = 2;  // that may be drawn before the server has told of them

// A path that has been announced is drawn to its end, even if no other snapshot comes meanwhile.
double authoritativeRenderCeiling(const Snapshot& snapshot) {
  Tick ceiling = snapshot.serverTick + TICKS_AHEAD;
  for (const PlayerState& player : snapshot.players)
    if (player.movement) ceiling = std::max(ceiling, player.movement->endTick);
  return static_cast<double>(ceiling);
}

}  // namespace

RenderClock::Path RenderClock::pathIn(const Snapshot& snapshot, PlayerId localPlayerId) {
  const PlayerState* player = snapshot.player(localPlayerId);
  const bool isMoving = player && player->movement;
  return {snapshot.zone, snapshot.shard, snapshot.routeEpoch,
          isMoving ? std::optional(player->movement->startTick) : std::nullopt};
}

void RenderClock::start(const Snapshot& snapshot, PlayerId localPlayerId) {
  path_ = pathIn(snapshot, localPlayerId);
  tick_ = static_cast<double>(snapshot.serverTick);
  isHeld_ = true;
}

void RenderClock::take(const Snapshot& snapshot, PlayerId localPlayerId) {
  const Path now = pathIn(snapshot, localPlayerId);
  const bool isNew = std::exchange(path_, now) != now;
  // Several snapshots of one path don't hurry it.
  if (isNew || !now.startTick)
    tick_ = std::max(tick_, static_cast<double>(now.startTick.value_or(snapshot.serverTick)));
  isHeld_ |= isNew;
}

void RenderClock::advance(double seconds, const Snapshot& snapshot) {
  if (std::exchange(isHeld_, false)) seconds = std::max(0.0, seconds - STEP_SECONDS);
  tick_ = std::min(tick_ + seconds * TICKS_PER_SECOND, authoritativeRenderCeiling(snapshot));
}

}  // namespace kirvane::online
