#pragma once
#include "host/Event.h"
#include "input/PadSteering.h"

namespace kirvane {

// A pointer that a controller moves, for the tools that take the whole window. The left stick and the d-pad move it,
// and the right stick scrolls. The real mouse takes over again as soon as it travels.
class PadCursor {
 public:
  enum class Action { a, b, tabPrev, tabNext };

  // Any event; those of controllers count, and a press of the mouse or a finger makes it yield.
  std::optional<Action> handle(const Event& event);
  void update(double seconds, Point mouse = mousePosition());
  void yieldToPointer() { active_ = false; }

  bool isActive() const { return active_; }  // its position is the one to use, and not the mouse's
  Point pointer() const { return cursor_.value_or(Point{}); }
  int takeWheel();  // whole notches, positive for up
  void draw() const;

 private:
  void activate();
  std::optional<Action> pressed(const Joystick& pad, const std::string& button);
  void tilted(const Joystick& pad, const std::string& axis, double value);

  std::optional<Point> cursor_, lastMouse_;
  bool active_ = false;
  PadSteering steering_;
  double wheelAcc_ = 0;
};

}  // namespace kirvane
