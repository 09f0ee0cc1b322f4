/*
 * Changes and compares the player's coins: giving and taking reckon in 64 bits, so that no amount
 * overflows, and keepCoins bounds the result and stores it.
 */
#include "save/gen2/CoinCase.h"

#include <algorithm>

namespace kirvane::gen2 {

namespace {

CoinCase::Change keepCoins(Save::Player player, int64_t balance, bool atLimit) {
  if (player.absent()) return {};
  player.coins(static_cast<int>(std::clamp<int64_t>(balance, 0, CoinCase::MAX_COINS)));
  return {player.coins(), atLimit};
}

}  // namespace

CoinCase::Change CoinCase::giveCoins(const Save& save, int amount) {
  const int64_t sum = int64_t{coins(save)} + amount;
  return keepCoins(save.player(), sum, sum >= MAX_COINS);
}

CoinCase::Change CoinCase::takeCoins(const Save& save, int amount) {
  const int64_t rest = int64_t{coins(save)} - amount;
  // Taking exactly what is held is no limit: 50 less 50 gives 0 and false, 50 less 60 gives 0 and
  // true.
  return keepCoins(save.player(), rest, rest < 0);
}

CoinCase::Comparison CoinCase::checkCoins(const Save& save, int amount) {
  const int held = coins(save);
  return held < amount ? HAVE_LESS : held == amount ? HAVE_AMOUNT : HAVE_MORE;
}

}  // namespace kirvane::gen2
