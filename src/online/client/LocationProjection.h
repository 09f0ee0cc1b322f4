#pragma once
#include "online/client/PlayerLocation.h"

namespace kirvane::online {

class AuthoritativeClient;

// How a location reaches the screen.
struct LocationChange {
  enum class Kind {
    warp,     // the map is loaded, even when it is the one in sight
    landing,  // the end of the step that the snapshot still shows under way, on this map or through a door
    inPlace,  // nobody moves: only what goes with the place is news
  };
  Kind kind = Kind::warp;
  std::optional<int> repelSteps = std::nullopt;  // how many the location must have left
  bool mayKeepNextStep = false;                  // the player may be drawn on the way to the next cell already
  bool handoffPending = false;                   // it lies on another shard, whose welcome will show it
};

// Raises Error, and has changed nothing, for a location that doesn't fit the snapshot or the dataset.
void preflightPlayerLocationProjection(AuthoritativeClient& client, const PlayerLocation& location,
                                       const LocationChange& change = {});
// Checks the same, and then puts the player there. Input waits until the snapshots have caught up.
void projectPlayerLocation(AuthoritativeClient& client, const PlayerLocation& location,
                           const LocationChange& change = {});

// Whether a step from that player's cell, as the snapshot has it, may have ended here.
bool completedStepLocationMatches(const Table& data, const Snapshot& snapshot, const PlayerState& player,
                                  const PlayerLocation& location);

}  // namespace kirvane::online
