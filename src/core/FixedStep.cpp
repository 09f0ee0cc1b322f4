#include "core/FixedStep.h"

#include <algorithm>
#include <cmath>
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
  accum(0);
  allow(MAX_ACCUM);
}

void FixedStep::init(std::function<void(double)> step) {
  step_ = std::move(step);
  accum(0);
  suppressCatchup_ = false;
  frames_ = 0;
}

void FixedStep::discardCatchup() {
  if (byMod("discardCatchup"_n)) return;
  accum(0);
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

// A time that is no number would stop the game for good.
double FixedStep::accum() const {
  return face().get("accum"_n).finite();
}

void FixedStep::update(double seconds) {
  if (byMod("update"_n, seconds)) return;
  const auto step = step_;  // a step may load the game anew, and with it call `init`
  if (std::exchange(suppressCatchup_, false)) {
    frames_ = 0;
    accum(RESEED);
    return step(STEP);
  }
  const double most = face().get("maxAccum"_n).number(MAX_ACCUM);
  double left = std::min(accum() + smooth(std::isnan(seconds) ? 0 : seconds), most);
  for (; left >= STEP - EARLY; left = accum()) {
    accum(left - STEP);
    step(STEP);
  }
  accum(left);
}

}  // namespace kirvane
