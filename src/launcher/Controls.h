#pragma once
#include <set>

#include "host/Event.h"
#include "input/PadSteering.h"

namespace kirvane::launcher {

class Launcher;

// What keys and pads do in the launcher. A pad either moves the focus ring or steers a pointer of its own; Y switches.
class Controls {
 public:
  explicit Controls(Launcher& launcher) : launcher_(launcher) {}

  void handle(const Event& event);
  void updatePadCursor(double seconds);
  void park();    // somebody else gets the window, and the releases of what is held
  void resume();  // where there may be no mouse, a pad's pointer shows at once

  // A headset's ray takes the pad's pointer for as long as it meets the window.
  void followRay(std::optional<Point> at);
  void clickWithRay(Point at);

  std::optional<Point> padCursor() const { return padCursorActive_ ? padCursor_ : std::nullopt; }
  std::string toast;  // which of the two ways has just been chosen
  double toastAt = 0;

 private:
  void keypressed(const event::KeyPressed& pressed);
  void padPressed(const Joystick& pad, const std::string& button);
  void padTilted(const Joystick& pad, const std::string& axis, double value);
  void hatTurned(const event::JoystickHat& hat);
  void handleRaw(const Event& event);
  void switchNavigation();
  void activatePadCursor();
  void steer(Point way);
  void cycleTab(int delta);
  void startShown();

  Launcher& launcher_;
  std::optional<Point> padCursor_;  // once it has been placed
  bool padCursorActive_ = false, padStickCentered_ = false, ringArmed_ = false, vrPointerOwned_ = false;
  double steeredAt_ = -1;
  std::optional<Point> lastMouse_;
  std::set<std::string> heldKeys_;
  PadSteering steering_;
};

}  // namespace kirvane::launcher
