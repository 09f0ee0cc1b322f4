#pragma once
#include <string>

#include "base/Value.h"

namespace kirvane {

class GameOwner;
class Pointers;
class TouchControls;

// Where keys and controllers go: to the chat window, else to a screen that captures them, else to the hotkeys, else to
// the eight buttons. A release always reaches the buttons, and whenever one may have been lost they are set anew.
// `joystick` is a JoystickHandle's face, or absent when a script stands in for the device.
class Controls {
 public:
  Controls(GameOwner& game, Pointers& pointers, TouchControls& pad) : game_(game), pointers_(pointers), pad_(pad) {}

  void keypressed(const std::string& key);
  void keyreleased(const std::string& key);
  void textinput(const std::string& text);
  void wheelmoved(double, double dy);

  void gamepadpressed(const Value& joystick, const std::string& button);
  void gamepadreleased(const Value& joystick, const std::string& button);
  void gamepadaxis(const Value& joystick, const std::string& axis, double value);
  void joystickpressed(const Value& joystick, int button);
  void joystickreleased(const Value& joystick, int button);
  void joystickaxis(const Value& joystick, int axis, double value);
  void joystickhat(const Value& joystick, int hat, const std::string& direction);

  void attend(bool attended);  // the window has gained or lost the focus, or was shown or hidden

 private:
  bool captured(const Name& operation, const Value& what) const;
  bool keyCaptured(const Name& operation, const Value& what) const;
  void noteUseOf(const Value& joystick);

  GameOwner& game_;
  Pointers& pointers_;
  TouchControls& pad_;  // steps aside while a controller is in use
};

}  // namespace kirvane
