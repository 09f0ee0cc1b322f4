#pragma once
#include <cstdint>

namespace kirvane {

// The remainder from 0 to modulus - 1, as counters that wrap have it: one below 0 is the highest.
constexpr int flooredMod(int64_t value, int modulus) {
  return static_cast<int>((value % modulus + modulus) % modulus);
}

}  // namespace kirvane
