#pragma once
#include "host/Event.h"

namespace kirvane {

class Shell;

// When the next frame may begin. The deadline moves on by exactly one frame, so the rate doesn't drift with the
// coarseness of sleep; after a stall it starts anew, and doesn't race to catch up.
class FramePace {
 public:
  explicit FramePace(double now) : nextFrame_(now), wokenAt_(now) {}
  // At the player's frame cap; slower for a mode that may idle and is left alone, and slowest while nothing is seen.
  double nextFrame(double now, bool visible, bool mayIdle = false);
  void notice(const Event& event, double now);      // what the player does wakes it
  void startAnew(double now) { nextFrame_ = now; }  // while a headset's clock sets the pace

 private:
  double nextFrame_, wokenAt_;
  bool focused_ = true;
};

// Events, update, picture and a rest, frame after frame, until a quit goes through. Gives that one.
event::Quit runLoop(Shell& shell);

}  // namespace kirvane
