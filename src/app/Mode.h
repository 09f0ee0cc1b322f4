#pragma once
#include "host/Event.h"

namespace kirvane {

// What has the window: an import, the launcher, one of its tools, or a game. Exactly one mode is active, and it alone
// hears of time and events.
class Mode {
 public:
  virtual ~Mode() = default;

  virtual const char* kind() const = 0;  // as a display backend knows it
  virtual bool isGame() const { return false; }
  virtual bool mayIdle() const { return false; }  // left alone, it is drawn far less often
  virtual bool holdsQuitBack() { return false; }  // it has a question first

  virtual void park() {}  // a tool has the window, until `resume`
  virtual void resume() {}
  virtual void update(double seconds) = 0;
  virtual void draw() = 0;
  virtual void handle(const Event&) {}

  // Round `draw`. A frame that the headset cannot take is not drawn.
  virtual bool beginHeadsetFrame() { return true; }
  virtual void submitHeadsetFrame() {}
};

}  // namespace kirvane
