#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;

// The lists that the rows of BoxMenu open, ready to push.
Table withdrawList(Game& game);  // of the active box, like the next one
Table releaseList(Game& game);
Table depositList(Game& game);  // of the party
Table boxChangeList(Game& game);

}  // namespace kirvane
