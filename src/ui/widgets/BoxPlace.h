#pragma once
#include "ui/widgets/TileBox.h"

namespace kirvane {

class Game;

// Where a box stands. Above a battle in the wide layout that isn't its place on the console's screen: talk fills the
// wide window, a large box covers the player's status, and a small one stands beside that.
struct BoxPlace {
  static constexpr TileBox TALK{0, 13, 38, 5}, STATUS{23, 7, 15, 5};  // of the wide layout

  // For a box of this screen, in tiles of the console's screen, which lies in the middle of the wide one.
  static TileBox of(const Game& game, const Table& screen, const TileBox& usual);
};

}  // namespace kirvane
