#pragma once
#include <array>

#include "audio/chip/Program.h"

namespace kirvane::chip {

// The noise channel's shift register. Its parameter byte holds a shift, a bit for the short, metallic mode and a
// divisor, from the top down.
class NoiseGenerator {
 public:
  static double stepsPerSample(int parameter) {
    constexpr double CLOCK = 4194304;
    constexpr std::array<int, 8> DIVISORS = {8, 16, 32, 48, 64, 80, 96, 112};
    const int shift = parameter >> 4;
    return shift >= 14 ? 0 : CLOCK / (DIVISORS[parameter & 7] << shift) / SAMPLE_RATE;
  }
  static bool isShort(int parameter) { return parameter & 8; }

  // Whether the output is high after these steps; fractions of a step add up.
  bool advance(double steps, bool shortMode) {
    constexpr double ALMOST_ONE = 1 - 1e-12;
    for (clock_ += steps; clock_ >= ALMOST_ONE; clock_ -= 1) {
      const int feedback = (bits_ ^ bits_ >> 1) & 1;
      bits_ = bits_ >> 1 | feedback << 14;
      if (shortMode) bits_ = (bits_ & ~0x40) | feedback << 6;
    }
    return (bits_ & 1) == 0;
  }

 private:
  int bits_ = 0x7FFF;
  double clock_ = 0;
};

}  // namespace kirvane::chip
