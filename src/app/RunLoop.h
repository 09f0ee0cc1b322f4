#pragma once
#include "host/Event.h"

namespace kirvane {

class Shell;

// When the next frame may begin. The deadline moves on by exactly one frame, so the rate doesn't drift with the
// coarseness of sleep; after a stall it starts anew, and doesn't race to catch up.
class FramePace {
 public:
  explicit FramePace(double now) : nextFrame_(now) {}
  double nextFrame(double now, bool visible);  // at the player's frame cap, or far slower while nothing is seen

 private:
  double nextFrame_;
};

// Events, update, picture and a rest, frame after frame, until a quit goes through. Gives that one.
event::Quit runLoop(Shell& shell);

}  // namespace kirvane
