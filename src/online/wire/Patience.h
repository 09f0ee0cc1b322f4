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

// How long something of the server's has been missing. After some seconds the player should read of it, and may do
// something else meanwhile. Whoever stays silent for half a minute is gone, unless he has asked for more time.
class Patience {
 public:
  static constexpr double TOLD_AFTER = 5, LOST_AFTER = 30;
  explicit Patience(double lostAfter = LOST_AFTER) : lostAfter_(lostAfter) {}
  // For each update in which it is missing. True in the one in which the player should be told; raises Error at the
  // end.
  bool wear(double seconds) {
    const bool wasShort = waited_ < TOLD_AFTER;
    waited_ += seconds;
    require(waited_ < lostAfter_, "the server has stopped responding");
    return wasShort && waited_ >= TOLD_AFTER;
  }
  void renew() { waited_ = 0; }

 private:
  double lostAfter_, waited_ = 0;
};

}  // namespace kirvane::online
