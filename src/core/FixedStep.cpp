#include "core/FixedStep.h"

#include <algorithm>
#include <numeric>

namespace kirvane {

namespace {
constexpr double SMOOTH_MAX = 2.5 * FixedStep::STEP;  // a longer frame is a hitch, not jitter
constexpr double EARLY = 0.02 * FixedStep::STEP;      // this close to a whole step counts as one
constexpr double RESEED = 0.5 * FixedStep::STEP;      // equally far from a dropped and a doubled step
}  // namespace

const ObjectClass& FixedStep::type() {
  static thread_local const ObjectClass shown{{"update"_n, method(&FixedStep::update)},
                                              {"discardCatchup"_n, method(&FixedStep::discardCatchup)}};
  return shown;
}

FixedStep::FixedStep() : Object(type()) {
  face().set("STEP"_n, STEP);
  face().set("accum"_n, 0);
  allow(MAX_ACCUM);
}

void FixedStep::init(std::function<void(double)> step) {
  step_ = std::move(step);
  accum_ = 0;
  suppressCatchup_ = false;
  frames_ = 0;
}

void FixedStep::discardCatchup() {
  accum_ = 0;
  suppressCatchup_ = true;
}

double FixedStep::smooth(double seconds) {
  if (seconds <= 0 || seconds > SMOOTH_MAX) {
    frames_ = 0;
    return seconds;
  }
  recent_[frames_++ % recent_.size()] = seconds;
  const auto count = std::min<size_t>(frames_, recent_.size());
  return std::accumulate(recent_.begin(), recent_.begin() + count, 0.0) / count;
}

void FixedStep::update(double seconds) {
  if (suppressCatchup_) {
    suppressCatchup_ = false;
    frames_ = 0;
    accum_ = RESEED;
    step_(STEP);
  } else {
    accum_ = std::min(accum_ + smooth(seconds), face().get("maxAccum"_n).number(MAX_ACCUM));
    while (accum_ >= STEP - EARLY) {
      accum_ -= STEP;
      step_(STEP);
    }
  }
  face().set("accum"_n, accum_);
}

}  // namespace kirvane
