#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The player's coins, which the games of the game corner and the scripts all share. A save without a player has none
// and gets none.
struct CoinCase {
  static constexpr int MAX_COINS = Save::MAX_COINS;
  enum Comparison { HAVE_MORE, HAVE_AMOUNT, HAVE_LESS };  // as scripts hear it
  struct Change {
    int balance = 0;
    bool atLimit = false;  // the case is full, or it held less than was taken
    bool operator==(const Change&) const = default;
  };

  static int coins(const Save& save) { return save.player().coins(); }
  static Change giveCoins(const Save& save, int amount);
  static Change takeCoins(const Save& save, int amount);
  static Comparison checkCoins(const Save& save, int amount);
  static bool canAfford(const Save& save, int cost) { return checkCoins(save, cost) != HAVE_LESS; }
};

}  // namespace kirvane::gen2
