/*
 * Measures how far along an approved path is and which cells it joins, from ticks and coordinates
 * alone and with no state kept. Coordinates are compared exactly, so a place between two cells
 * matches none.
 */
#include "online/client/movement/Paths.h"

namespace kirvane::online {

static double lengthInTicks(const PlayerMovement& movement) {
  return static_cast<double>(movement.endTick - movement.startTick);
}

double movementProgress(const PlayerMovement& movement, double renderTick) {
  const double length = lengthInTicks(movement);
  // A path without length counts as finished, which also avoids a division by zero. From tick 100
  // to 104, a renderTick of 101 gives 0.25.
  return length <= 0 ? 1 : std::clamp((renderTick - movement.startTick) / length, 0.0, 1.0);
}

int movementAnimationFrames(const PlayerMovement& movement) {
  constexpr double MOST = 1 << 20;
  const double frames = lengthInTicks(movement) * RENDER_FRAMES_PER_SERVER_TICK;
  // Clamped before the cast, because a double beyond the range of int has no defined result; 4
  // ticks give 12 frames.
  return static_cast<int>(std::clamp(frames, 1.0, MOST));
}

int framesAt(double progress, int frames) {
  constexpr double ROUNDING = 0.000001;  // a product that ought to be whole may fall just short of it
  return static_cast<int>(progress * frames + ROUNDING);
}

std::optional<Direction> movementDirection(const PlayerMovement& movement) {
  const double across = movement.toX - movement.fromX, down = movement.toY - movement.fromY;
  for (Direction direction : DIRECTIONS)
    if (const Cell step = Cell{}.toward(direction); step.x == across && step.y == down) return direction;
  return std::nullopt;
}

bool movementLeads(const PlayerMovement& movement, Cell from, Cell to) {
  return movement.fromX == from.x && movement.fromY == from.y && movement.toX == to.x && movement.toY == to.y;
}

bool standsOn(const PlayerState& player, Cell cell) {
  return player.x == cell.x && player.y == cell.y;
}

std::optional<Cell> cellOf(const PlayerState& player) {
  // At 3.5 the cast gives 3, which standsOn then refuses.
  const Cell cell{static_cast<int>(player.x), static_cast<int>(player.y)};
  return standsOn(player, cell) ? std::optional(cell) : std::nullopt;
}

}  // namespace kirvane::online
