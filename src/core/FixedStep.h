#pragma once
#include <array>
#include <functional>

#include "base/Method.h"

namespace kirvane {

// Turns the time between drawn frames into whole logic steps, so that the game runs the same on every display. Mods
// hold it as game.fixedStep; what it has not yet turned into steps is its field accum.
class FixedStep : public Object {
 public:
  static constexpr double STEP = 1.0 / 60;   // the cartridge's frame, in seconds
  static constexpr double MAX_ACCUM = 0.25;  // the most time that waits, unless its owner allows more

  FixedStep();
  void init(std::function<void(double)> step);
  // Runs the steps that this much time holds. What a step raises comes out; the step counts as taken.
  void update(double seconds);
  // For a step that did a long job: the next update runs one step, however long the frame was.
  void discardCatchup();
  // How much time may wait from now on, so that a fast-forwarded frame fits.
  void allow(double seconds) { face().set("maxAccum"_n, seconds); }

  static const ObjectClass& type();

 private:
  double smooth(double seconds);
  double accum() const;
  void accum(double seconds) { face().set("accum"_n, seconds); }
  std::function<void(double)> step_;
  bool suppressCatchup_ = false;
  std::array<double, 4> recent_{};  // the last frame times, in a ring
  unsigned frames_ = 0;             // how many of them there were since the last hitch
};

}  // namespace kirvane
