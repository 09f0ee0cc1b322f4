#pragma once
#include "map/Overworld.h"
#include "online/protocol/Snapshot.h"

namespace kirvane::online {

// Whether the local player may be drawn walking on from this cell before the server has said so: where the game's own
// collision bars nothing, nobody else is or goes, and no warp is near. What is pending is for the caller to ask.
bool canPredictVisualStep(const Overworld& world, const Snapshot& snapshot, PlayerId localPlayerId, Cell from,
                          Direction direction);

}  // namespace kirvane::online
