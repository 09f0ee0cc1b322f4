#pragma once
#include <algorithm>
#include <optional>

namespace kirvane::gen2::wire {

// How many seconds to wait before something is asked for again: each time twice as long, and 4 at most.
constexpr double backOff(int attempt) {
  return 0.5 * (1 << std::clamp(attempt - 1, 0, 3));
}

// Something that the server was too busy for, and that goes out once more after a while.
class Retry {
 public:
  void refused(double time) { at_ = time + backOff(++refusals_); }
  bool isDue(double time) {
    if (!at_ || time < *at_) return false;
    at_.reset();
    return true;
  }

 private:
  int refusals_ = 0;
  std::optional<double> at_;
};

}  // namespace kirvane::gen2::wire
