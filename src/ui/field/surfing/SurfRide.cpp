/*
 * Moves a surfer over a fixed sea, one call of step() at a time. Riding gathers speed and follows
 * the surface, a hop leads to flying, and a landing leads back to riding or, if it is too crooked,
 * to swimming. enter() notes when each state began, which times the swim and the points for a
 * flight.
 */
#include "ui/field/surfing/SurfRide.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kirvane {

namespace {

constexpr double FULL_TURN = 2 * std::numbers::pi;
constexpr double SLOWEST = 1, FASTEST = 2.5, GATHERING = 0.006;
constexpr double HOP = 1.5, GRAVITY = 0.075, SPIN = FULL_TURN / 36, FORGIVEN_ANGLE = 0.75;
constexpr int SWIM_STEPS = 60;

}  // namespace

double SurfRide::surface(double x) {
  return (9 + 4 * std::sin(x / 310)) * std::sin(x / 32) + 2 * std::sin(x / 71);
}

double SurfRide::slope(double x) {
  return surface(x + 0.5) - surface(x - 0.5);
}

int SurfRide::secondsLeft() const {
  // Rounds up: with 61 steps left it says 2, and 0 only when none is left.
  return std::max(0, (STEPS - steps_ + 59) / 60);
}

void SurfRide::enter(State state) {
  state_ = state;
  since_ = steps_;
}

void SurfRide::step(Buttons buttons) {
  steps_++;
  x_ += speed_;
  if (state_ == State::flying) return fly(buttons.spin);
  if (state_ == State::swimming && stepsInState() >= SWIM_STEPS) enter(State::riding);
  height_ = surface(x_);
  angle_ = std::atan(slope(x_));
  if (state_ == State::riding) ride(buttons.hop);
}

// A hop from a rising wave takes the wave's lift along.
void SurfRide::ride(bool hop) {
  speed_ = std::min(FASTEST, speed_ + GATHERING);
  if (!hop) return;
  climb_ = HOP + slope(x_) * speed_;
  enter(State::flying);
}

void SurfRide::fly(int spin) {
  angle_ += spin * SPIN;
  height_ += climb_ -= GRAVITY;
  if (height_ > surface(x_)) return;
  const double turned = angle_ - std::atan(slope(x_));
  const bool upright = std::abs(std::remainder(turned, FULL_TURN)) <= FORGIVEN_ANGLE;
  const int spins = std::abs(std::lround(turned / FULL_TURN));
  // A flight of 40 steps with one full spin earns 10 * (1 + 1) + 100 = 120. This must come before
  // enter(), which restarts stepsInState().
  lastPoints_ = upright ? HOP_POINTS * (1 + stepsInState() / 30) + SPIN_POINTS * spins * spins : 0;
  score_ += lastPoints_;
  height_ = surface(x_);
  if (!upright) speed_ = SLOWEST;
  enter(upright ? State::riding : State::swimming);
}

}  // namespace kirvane
