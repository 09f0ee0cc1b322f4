#pragma once
#include <functional>

#include "base/Random.h"

namespace kirvane::gen2 {

// Never negative, as a byte of the cartridge goes round: wrapped(0 - 1, 256) is 255.
constexpr int wrapped(int64_t value, int period) {
  return static_cast<int>((value % period + period) % period);
}

// Where a rule takes its random bytes from. An empty one stands for the game's generator.
using ByteRoller = std::function<int()>;

inline int randomByte(const ByteRoller& roller = {}) {
  return roller ? wrapped(roller(), 256) : gameRandom().between(0, 255);
}

}  // namespace kirvane::gen2
