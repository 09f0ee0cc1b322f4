#pragma once
#include "base/Value.h"
#include "input/GamepadMap.h"

namespace kirvane {

// Which keys, and which buttons of a controller by name or by number, are which button of the handheld.
struct ButtonMap {
  // With the player's `bindings` from the options. Each adds a trigger; the defaults of its button stay.
  static ButtonMap of(const Table& bindings, const GamepadMap& ours = {});

  NamedBindings keys, pads;
  RawBindings numbers;
};

}  // namespace kirvane
