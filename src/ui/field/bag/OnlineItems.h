#pragma once
#include <string>

namespace kirvane {

class BagMenu;
class Game;

// What the bag does with an item while a server owns it. Nothing changes here: the player's choice is sent, and the
// answer comes later and renews the bag. What only shows something, such as the map, runs as ever.
struct OnlineItems {
  static void use(Game& game, BagMenu& bag, const std::string& item);
};

}  // namespace kirvane
