#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

class Game;

enum class ClerkLine {
  greeting,
  anythingElse,
  buyingGreeting,
  buyPrice,  // with the item's name and the total
  notEnoughMoney,
  bagFull,
  bought,
  sellingGreeting,
  nothingToSell,
  unsellable,
  sellPrice,  // with the total
  thankYou,
};

// What the clerk of a shop says: the cartridge's own words where it has them, with their tokens filled in.
std::string clerkSays(const Game& game, ClerkLine line, const Values& values = {});

}  // namespace kirvane
