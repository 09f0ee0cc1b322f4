#pragma once
#include <algorithm>

namespace kirvane::gen2::wire {

// How many seconds to wait before something is asked for again: each time twice as long, and 4 at most.
constexpr double backOff(int attempt) {
  return 0.5 * (1 << std::clamp(attempt - 1, 0, 3));
}

}  // namespace kirvane::gen2::wire
