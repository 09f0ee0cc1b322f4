#pragma once
#include <algorithm>
#include <functional>

#include "host/Clock.h"
#include "online/wire/Rules.h"

namespace kirvane::online {

// Real time from one update to the next, whatever the game's speed. A game that was stopped has not waited.
class Pulse {
 public:
  explicit Pulse(std::function<double()> now = monotonicSeconds) : now_(std::move(now)), last_(now_()) {}
  double beat() {
    constexpr double MOST = 1;
    const double now = now_();
    return std::min(now - std::exchange(last_, now), MOST);
  }

 private:
  std::function<double()> now_;
  double last_;
};

// For how long nothing at all has come from the server. One that says anything may take its time with everything else.
class Silence {
 public:
  // For each update. A server that is pinged must answer; before the welcome it may take long. Raises Error at the end.
  void pass(double seconds, bool isHeard, bool isPinged) {
    constexpr double MOST = 30, MOST_UNASKED = 300;
    lasts_ = isHeard ? 0 : lasts_ + seconds;
    require(lasts_ < (isPinged ? MOST : MOST_UNASKED), "the server has stopped responding");
  }

 private:
  double lasts_ = 0;
};

}  // namespace kirvane::online
