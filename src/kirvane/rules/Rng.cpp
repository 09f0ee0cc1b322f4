/*
 * Draws whole numbers for a battle from the function it holds, or from the game's generator when
 * there is none or it throws.
 */
#include "kirvane/rules/Rng.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/ModCode.h"
#include "base/Random.h"

namespace kirvane {

Rng Rng::game() {
  // The Rng made inside is absent, so it draws from the generator instead of calling this function
  // again.
  static thread_local const Function draw(
      [](const Values& bounds) { return Values{Rng()(bounds[0].integer(), bounds[1].integer())}; });
  return Rng(draw);
}

int Rng::operator()(int lowest, int highest) const {
  highest = std::max(lowest, highest);
  if (!absent()) {
    try {
      return std::clamp(ModCode::run(*this, {lowest, highest})[0].integer(lowest), lowest, highest);
    } catch (const std::exception& failure) {
      Logger::error("a battle's random source failed: %s", failure.what());
    }
  }
  return gameRandom().between(lowest, highest);
}

}  // namespace kirvane
