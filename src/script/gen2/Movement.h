#pragma once
#include <array>

#include "core/Direction.h"

namespace kirvane::gen2 {

// What one byte of a movement asks of an object. The last four kinds take no time.
struct MovementAction {
  enum class Kind { turn, step, jump, sleep, teleportFrom, teleportTo, treeShake, sliding, fixFacing, nop, end };
  Kind kind = Kind::nop;
  Direction dir = Direction::down;  // of a turn, a step, or a jump over two cells
  bool spin = false;                // of a step
  bool on = false;                  // sliding, or the fixed facing
  int frames = 0;                   // of a sleep, a teleport or a shake
  bool operator==(const MovementAction&) const = default;
};

// The bytes by which scripts move objects. The world steps through them.
struct Movement {
  static constexpr int STEP_END = 0x47, STEP_WAIT_END = 0x48;
  static constexpr int REMOVE_SLIDING = 0x38, SET_SLIDING = 0x39, REMOVE_FIXED_FACING = 0x3a, FIX_FACING = 0x3b;
  static constexpr int TELEPORT_FROM = 0x4c, TELEPORT_TO = 0x4d, TELEPORT_BEAT_FRAMES = 16;
  static constexpr int TELEPORT_RISE_HEIGHT = 0x10, TELEPORT_FALL_HEIGHT = 0;
  static constexpr int TREE_SHAKE = 0x56, TREE_SHAKE_FRAMES = 24;
  // The byte after it is its length, and no action: the stepper takes both.
  static constexpr int STEP_DIG = 0x4f, STEP_DIG_FRAMES = 16;

  static constexpr Direction dir(int byte) { return static_cast<Direction>(byte & 3); }
  static constexpr bool isEnd(int byte) { return byte == STEP_END || byte == STEP_WAIT_END; }
  static MovementAction decodeByte(int byte);
  static int stepByte(Direction direction);
  static std::array<int, 7> forcedMovementBytes(Direction back);  // thrown back by a whirlpool

  static int treeShakeIndex(int frame);    // which of four poses
  static int teleportYOffset(int height);  // pixels; above the ground is below 0
};

}  // namespace kirvane::gen2
