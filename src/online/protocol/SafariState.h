#pragma once
#include "base/Value.h"

namespace kirvane::online {

// What is left of a stay in the timed catching area. Snapshots, battles and results carry it.
struct SafariState {
  static constexpr int MOST_BALLS = 30, MOST_STEPS = 500;
  bool active = false;
  int ballsRemaining = 0, stepsRemaining = 0;
};

SafariState validateSafariState(const Value& record);

}  // namespace kirvane::online
