/*
 * Translates between movement bytes and actions, and computes the pose of a shaken tree and the
 * offset of a teleport. Nothing here keeps state: each result depends on the arguments alone.
 */
#include "script/gen2/Movement.h"

#include <cmath>
#include <numbers>

#include "base/Numbers.h"

namespace kirvane::gen2 {

MovementAction Movement::decodeByte(int byte) {
  using enum MovementAction::Kind;
  constexpr int STEPS = 0x04, SPINS = 0x20, JUMPS = 0x2c, SLEEPS = 0x3e, SLEEP_FRAMES = 16;
  if (isEnd(byte)) return {end};
  if (byte < 0) return {nop};
  if (byte < STEPS) return {turn, dir(byte)};
  // The low two bits are the direction: 0x0e steps in direction 2, 0x25 spins in direction 1. The
  // ranges rise, and this test relies on those above it.
  if (byte < JUMPS) return {step, dir(byte), byte >= SPINS};
  if (byte < REMOVE_SLIDING) return {jump, dir(byte)};
  if (byte <= SET_SLIDING) return {.kind = sliding, .on = byte == SET_SLIDING};
  if (byte <= FIX_FACING) return {.kind = fixFacing, .on = byte == FIX_FACING};
  // 0x3e sleeps 16 frames, 0x46 sleeps 144.
  if (byte >= SLEEPS && byte < STEP_END) return {.kind = sleep, .frames = (byte - SLEEPS + 1) * SLEEP_FRAMES};
  if (byte == TELEPORT_FROM) return {.kind = teleportFrom, .frames = 2 * TELEPORT_BEAT_FRAMES};
  if (byte == TELEPORT_TO) return {.kind = teleportTo, .frames = 3 * TELEPORT_BEAT_FRAMES};
  if (byte == TREE_SHAKE) return {.kind = treeShake, .frames = TREE_SHAKE_FRAMES};
  return {nop};
}

int Movement::stepByte(Direction direction) {
  return 0x0c + static_cast<int>(direction);
}

std::array<int, 7> Movement::forcedMovementBytes(Direction back) {
  const int turn = static_cast<int>(back), spinningStep = 0x24 + turn;
  // Each STEP_DIG must keep its length behind it. Passed to `decodeByte`, that 16 would read as a
  // step.
  return {STEP_DIG, STEP_DIG_FRAMES, spinningStep, STEP_DIG, STEP_DIG_FRAMES, turn, STEP_END};
}

int Movement::treeShakeIndex(int frame) {
  // Frames 0 to 2 give pose 0, 3 to 6 pose 1, and 15 is back at 0. The sum is 64 bits wide so that
  // the largest int doesn't overflow.
  return flooredMod(frame + int64_t{1}, 16) / 4;
}

int Movement::teleportYOffset(int height) {
  constexpr int LIFT = 96;
  // Height 16 gives 0, height 0 gives -96, and height 48 the highest point, -192.
  return static_cast<int>(std::floor(LIFT * std::sin(flooredMod(height, 64) * std::numbers::pi / 32))) - LIFT;
}

}  // namespace kirvane::gen2
