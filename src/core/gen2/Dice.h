#pragma once
#include <functional>

#include "base/Random.h"

namespace kirvane::gen2 {

// What the rules of the world draw from. How often, in which order and of how many they draw is part of them.
class Dice {
 public:
  using Source = std::function<int(int count)>;  // from 0 to count - 1
  Dice() = default;                              // the game's own luck
  explicit Dice(Source source) : source_(std::move(source)) {}

  int below(int count) const { return source_ ? source_(count) : gameRandom().below(count); }
  int oneTo(int count) const { return below(count) + 1; }
  int byte() const { return below(256); }
  // Draws until a byte is below the limit.
  int byteBelow(int limit) const {
    for (;;)
      if (const int drawn = byte(); drawn < limit) return drawn;
  }

 private:
  Source source_;
};

}  // namespace kirvane::gen2
