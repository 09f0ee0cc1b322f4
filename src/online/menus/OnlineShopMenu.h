#pragma once
#include "base/Value.h"

namespace kirvane {
class Game;
}

namespace kirvane::online {

// The counter of a shop in an online game: the stock is a list of item ids, and what is bought and sold changes hands
// only when the server says so. `onQuit` is called when the player leaves.
Table onlineShopMenu(Game& game, const Table& stock, const Value& onQuit, bool buysToo);

}  // namespace kirvane::online
