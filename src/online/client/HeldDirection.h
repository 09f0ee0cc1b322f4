#pragma once
#include <optional>

#include "core/Direction.h"

namespace kirvane {

class Input;

namespace online {

// Where the player means to go. Mods may say otherwise, as they may in any game.
std::optional<Direction> heldDirection(const Input& input);

}  // namespace online
}  // namespace kirvane
