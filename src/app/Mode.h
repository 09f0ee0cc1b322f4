#pragma once
#include "host/Event.h"

namespace kirvane {

// What has the window: an import, or a game. Exactly one mode is active, and it alone hears of time and events.
class Mode {
 public:
  virtual ~Mode() = default;

  virtual const char* kind() const = 0;  // as a display backend knows it
  virtual bool isGame() const { return false; }

  virtual void update(double seconds) = 0;
  virtual void draw() = 0;
  virtual void handle(const Event&) {}
};

}  // namespace kirvane
