/*
 * Follows the server's tick at a measured rate and lets the rendered tick trail two ticks behind
 * the estimate. An update calls elapse, then take for each snapshot, then advance, so that a
 * snapshot's age starts from the current time.
 */
#include "online/gen2/client/PresentationClock.h"

namespace kirvane::gen2::wire {

namespace {

constexpr double INTERPOLATION_DELAY_TICKS = 2, MAX_EXTRAPOLATION_TICKS = 8, MAX_PHASE_ERROR_TICKS = 6;
constexpr double RATE_SAMPLE_SECONDS = 1, RATE_SMOOTHING = 0.2, MIN_SERVER_TICK_RATE = 45, MAX_SERVER_TICK_RATE = 80;
constexpr double PLL_GAIN = 8, MIN_RENDER_RATE = 0.75, MAX_RENDER_RATE = 1.25;

}  // namespace

void PresentationClock::elapse(double seconds) {
  time_ += seconds;
  if (latestTick_) snapshotAge_ += seconds;
}

void PresentationClock::take(online::Tick serverTick) {
  if (!anchor_) anchor_ = {serverTick, time_};
  if (const double elapsed = time_ - anchor_->time; elapsed >= RATE_SAMPLE_SECONDS) {
    const double rate = static_cast<double>(serverTick - anchor_->tick) / elapsed;
    // Rates outside the range are ignored, though the measuring starts anew either way. A measured
    // 65 against 60 moves the rate to 61.
    if (rate >= MIN_SERVER_TICK_RATE && rate <= MAX_SERVER_TICK_RATE) tickRate_ += (rate - tickRate_) * RATE_SMOOTHING;
    anchor_ = {serverTick, time_};
  }
  latestTick_ = serverTick;
  snapshotAge_ = 0;
  if (!renderTick_) renderTick_ = std::max(0.0, static_cast<double>(serverTick) - INTERPOLATION_DELAY_TICKS);
}

void PresentationClock::advance(double seconds) {
  if (!latestTick_) return;
  const double estimated =
      static_cast<double>(*latestTick_) + std::min(snapshotAge_ * tickRate_, MAX_EXTRAPOLATION_TICKS);
  const double target = std::max(0.0, estimated - INTERPOLATION_DELAY_TICKS), behind = target - *renderTick_;
  // A large gap is jumped. A smaller one is closed faster than normal: at rate 60, one tick behind
  // gives 68 a second, two give the limit of 75. When ahead, the tick waits.
  if (behind > MAX_PHASE_ERROR_TICKS) {
    renderTick_ = target;
  } else if (behind > 0) {
    const double speed =
        std::clamp(tickRate_ + behind * PLL_GAIN, MIN_RENDER_RATE * tickRate_, MAX_RENDER_RATE * tickRate_);
    renderTick_ = std::min(target, *renderTick_ + speed * seconds);
  }
}

}  // namespace kirvane::gen2::wire
