/*
 * Works out how long the HP bar is and how many steps its movement takes.
 */
#include "core/Timing.h"

#include <algorithm>
#include <cstdlib>

namespace kirvane {

int Timing::hpBarPixels(int hp, int maxHP) {
  if (maxHP <= 0 || hp <= 0) return 0;
  // Widened before multiplying, so large values do not overflow. 1 of 200 rounds down to 0 and is
  // raised to 1.
  return std::max(1, static_cast<int>(static_cast<long long>(hp) * HP_BAR_PIXELS / maxHP));
}

int Timing::hpDrainStepFrames(int fromHP, int toHP, int maxHP, bool playerSide) {
  const int pixels = std::abs(hpBarPixels(toHP, maxHP) - hpBarPixels(fromHP, maxHP));
  return pixels * HP_BAR_PIXEL_STEP + (playerSide ? HP_BAR_HP_STEP : 0);
}

int Timing::hpDrainClosingFrames(bool playerSide) {
  return HP_BAR_PIXEL_STEP + DELAY3 + (playerSide ? HP_BAR_HP_STEP : 0);
}

int Timing::hpDrainFrames(int fromHP, int toHP, int maxHP, bool playerSide) {
  // The bar only ever moves one way, so its pixels need no walk.
  const int pixels = std::abs(hpBarPixels(toHP, maxHP) - hpBarPixels(fromHP, maxHP));
  const int points = playerSide ? std::abs(toHP - fromHP) * HP_BAR_HP_STEP : 0;
  // From 100 to 50 of 100 on the player's side: 24 pixels cost 48, the points 50, the closing 6,
  // together 104.
  return pixels * HP_BAR_PIXEL_STEP + points + hpDrainClosingFrames(playerSide);
}

}  // namespace kirvane
