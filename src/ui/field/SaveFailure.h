#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;

// Tells the player that the game was not saved.
void tellSaveFailed(Game& game, const Value& onDone = {});

}  // namespace kirvane
