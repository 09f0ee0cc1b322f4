#pragma once
#include "online/protocol/Snapshot.h"

// The paths that a server approves, at the client's `renderTick`: a count of server ticks with a fraction.
namespace kirvane::online {

constexpr double SERVER_TICKS_PER_SECOND = 20, PRESENTATION_STEP_SECONDS = 1.0 / 60;
constexpr int RENDER_FRAMES_PER_SERVER_TICK = 3;

double movementProgress(const PlayerMovement& movement, double renderTick);  // 0 to 1
int movementAnimationFrames(const PlayerMovement& movement);                 // 1 at least
int framesAt(double progress, int frames);                                   // how many of them have gone by
// None for a path that doesn't lead into the next cell, such as a hop.
std::optional<Direction> movementDirection(const PlayerMovement& movement);
bool movementLeads(const PlayerMovement& movement, Cell from, Cell to);
bool standsOn(const PlayerState& player, Cell cell);
std::optional<Cell> cellOf(const PlayerState& player);  // none between two cells

}  // namespace kirvane::online
