#pragma once
#include "online/protocol/Snapshot.h"

namespace kirvane::online {

// The tick of the server, with its fraction, that is on the screen. It runs evenly between the snapshots, and never
// beyond what they foretell.
class RenderClock {
 public:
  double renderTick() const { return tick_; }

  void start(const Snapshot& snapshot, PlayerId localPlayerId);  // of a welcome
  void take(const Snapshot& snapshot, PlayerId localPlayerId);
  void advance(double seconds, const Snapshot& snapshot);

 private:
  // What is under way, as the last snapshot had it.
  struct Path {
    std::string zone, shard;
    int64_t routeEpoch = 0;
    std::optional<Tick> startTick;  // none while the player stands
    bool operator==(const Path&) const = default;
  };
  static Path pathIn(const Snapshot& snapshot, PlayerId localPlayerId);

  Path path_;
  double tick_ = 0;
  bool isHeld_ = false;  // what has just begun is drawn from its very start
};

}  // namespace kirvane::online
