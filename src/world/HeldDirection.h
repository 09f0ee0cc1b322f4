#pragma once
#include "core/Cell.h"
#include "input/Input.h"

namespace kirvane {

constexpr Button buttonOf(Direction direction) {
  constexpr Button PRESSED[] = {Button::down, Button::up, Button::left, Button::right};
  return PRESSED[static_cast<int>(direction)];
}

// Where the player wants to go. A tap that is over already counts too.
inline std::optional<Direction> heldDirection(const Input& input) {
  for (Direction direction : DIRECTIONS)
    if (input.isDown(buttonOf(direction)) || input.wasPressed(buttonOf(direction))) return direction;
  return std::nullopt;
}

}  // namespace kirvane
