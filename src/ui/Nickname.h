#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;

// What the player calls a monster that has just become theirs.
struct Nickname {
  static constexpr int LONGEST = 10;
  // Pushes the naming screen. `onDone` gets the name, or an empty one. Raises what that screen's constructor raises.
  static void ask(Game& game, const Function& onDone);
};

}  // namespace kirvane
