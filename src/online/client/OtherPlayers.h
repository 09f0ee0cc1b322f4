#pragma once
#include "online/client/movement/Avatar.h"
#include "online/followers/OnlineFollowers.h"

namespace kirvane::online {

// The others on the map in sight, and the monsters behind them.
class OtherPlayers {
 public:
  explicit OtherPlayers(const Game& game) : game_(game) {}

  // Who stands still is looked at again only when there is a newer snapshot.
  void sync(const Snapshot& snapshot, PlayerId localPlayerId, double renderTick, bool isNewer);
  void forget();
  std::vector<Table> drawPlayers() const;

 private:
  void syncFollowers(const Snapshot& snapshot, double renderTick);

  const Game& game_;
  std::map<PlayerId, Avatar> remoteById_;
  OnlineFollowers followers_;
};

}  // namespace kirvane::online
