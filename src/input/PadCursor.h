#pragma once
#include <map>
#include <set>

#include "host/Event.h"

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
  std::optional<Action> gamepadpressed(const std::string& button);
  void gamepadaxis(const std::string& axis, double value);
  void joystickhat(int hat, const std::string& direction);
  double tilt(const char* axis) const;

  std::optional<Point> cursor_, lastMouse_;
  bool active_ = false;
  std::map<std::string, double> axes_;
  std::set<std::string> held_;
  std::map<int, std::vector<std::string>> rawHatDirs_;
  double wheelAcc_ = 0;
};

}  // namespace kirvane
