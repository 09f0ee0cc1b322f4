#pragma once
#include "base/Value.h"

namespace kirvane {
class Game;
}

namespace kirvane::online {

// The storage computer of an online game. It shows what the server holds and asks it for one change at a time; the
// answer, which comes later, changes the lists.
Table onlineBoxMenu(Game& game);

}  // namespace kirvane::online
