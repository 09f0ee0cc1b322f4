/*
 * Keeps avatars for the other players of a snapshot, and the followers behind them. First sync
 * brings the avatars up to date, adding and dropping as the snapshot says, and then it picks the
 * followers from the owners that are left; drawPlayers hands out both as they stand. When the
 * snapshot isn't newer, only players who are under way are presented again.
 */
#include "online/client/OtherPlayers.h"

#include "core/FieldDefaults.h"
#include "core/Game.h"

namespace kirvane::online {

// As the overworld dresses its own player.
static Value spriteOf(const Table& data, const PlayerState& player) {
  // Surfing wins if both flags are set.
  return FieldDefaults::fieldValue(data, "playerSprites"_n,
                                   player.surfing  ? "surf"_n
                                   : player.onBike ? "bike"_n
                                                   : "walk"_n);
}

void OtherPlayers::sync(const Snapshot& snapshot, PlayerId localPlayerId, double renderTick, bool isNewer) {
  const Table data = game_.data();
  for (const PlayerState& player : snapshot.players) {
    if (player.playerId == localPlayerId || (!isNewer && !player.movement)) continue;
    // A player can be new here though the snapshot isn't, for instance after forget; the avatar
    // then still has to take in the state before it's presented.
    const auto [entry, isNew] = remoteById_.try_emplace(player.playerId);
    Avatar& avatar = entry->second;
    if (isNew)
      avatar = Avatar(makePlayer(data, {static_cast<int>(player.x), static_cast<int>(player.y)}, player.facing));
    if (isNewer || isNew) {
      avatar.take(player, snapshot.routeEpoch, snapshot.shard);
      Entity(avatar.entity()).set("spriteId"_n, spriteOf(data, player));
    }
    avatar.present(player, renderTick);
  }
  // Dropped before the followers are chosen, so a follower goes together with its owner.
  if (isNewer)
    std::erase_if(remoteById_,
                  [&](const auto& entry) { return entry.first == localPlayerId || !snapshot.player(entry.first); });
  for (auto& [id, avatar] : remoteById_) avatar.countHop();
  syncFollowers(snapshot, renderTick);
}

void OtherPlayers::syncFollowers(const Snapshot& snapshot, double renderTick) {
  std::vector<OnlineFollowers::Followed> followed;
  for (const Snapshot::Follower& follower : snapshot.followers) {
    // No avatar is made for the local player in sync, so that player's follower is passed over
    // here too.
    const PlayerState* owner = remoteById_.contains(follower.playerId) ? snapshot.player(follower.playerId) : nullptr;
    if (!owner || owner->mode != PlayerState::Mode::world || owner->surfing || owner->onBike) continue;
    OnlineFollowers::Followed one{{owner->playerId, owner->x, owner->y, owner->facing, {}},
                                  {follower.speciesId, follower.shiny}};
    if (const auto& step = owner->movement)
      one.movement = TrailStep{step->startTick, step->endTick, step->fromX, step->fromY, step->toX, step->toY};
    followed.push_back(std::move(one));
  }
  followers_.sync(game_, {snapshot.world, snapshot.zone, snapshot.shard, snapshot.routeEpoch}, followed, renderTick);
}

void OtherPlayers::forget() {
  remoteById_.clear();
  followers_.reset();
}

std::vector<Table> OtherPlayers::drawPlayers() const {
  std::vector<Table> all;
  for (const auto& [id, avatar] : remoteById_) all.push_back(avatar.entity());
  for (const Entity& follower : followers_.entities()) all.push_back(follower);
  return all;
}

}  // namespace kirvane::online
