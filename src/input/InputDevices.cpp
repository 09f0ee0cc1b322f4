// The side of input that asks the devices themselves.
#include "host/Event.h"
#include "input/Input.h"

namespace kirvane {

bool GamepadMap::ignoreRawForJoystick(const Joystick& joystick) {
  return joystick.isGamepad();
}

bool GamepadMap::isAccelerometer(const Joystick& joystick) {
  return isAccelerometer(joystick.name());
}

// Guards the four raw handlers below: a gamepad is left to its named events, which would otherwise
// count twice, and an accelerometer's readings must not pass for a stick.
bool GamepadMap::countsByNumber(const Joystick& joystick) {
  return !ignoreRawForJoystick(joystick) && !isAccelerometer(joystick);
}

void Input::joystickpressed(const Joystick& joystick, int index) {
  if (GamepadMap::countsByNumber(joystick)) rawPressed(index, joystick.id());
}
void Input::joystickreleased(const Joystick& joystick, int index) {
  if (GamepadMap::countsByNumber(joystick)) rawReleased(index, joystick.id());
}
void Input::joystickaxis(const Joystick& joystick, int axis, double value) {
  if (GamepadMap::countsByNumber(joystick)) rawAxis(axis, value, joystick.id());
}
void Input::joystickhat(const Joystick& joystick, int hat, std::string_view direction) {
  if (GamepadMap::countsByNumber(joystick)) rawHat(hat, direction, joystick.id());
}

// Presses whatever is down at this moment, for buttons whose press event did not get here. It goes
// by the state of keys and devices and not by events, and nothing below runs when byMod answers
// true.
void Input::reconcile() {
  if (byMod("reconcile"_n)) return;
  for (const auto& [key, button] : map_.keys)
    if (isKeyDown(key)) sourcePress(button, "key:" + key);
  for (const Joystick& joystick : Joystick::connected())
    if (!GamepadMap::isAccelerometer(joystick)) pressWhatIsHeld(joystick);
}

// Takes a gamepad by names and returns, so that its buttons aren't counted again by number.
void Input::pressWhatIsHeld(const Joystick& joystick) {
  const int pad = joystick.id();
  if (joystick.isGamepad()) {
    for (const auto& [name, button] : map_.pads)
      if (joystick.isDown(name)) sourcePress(button, sourceOf("pad:" + name, pad));
    // The stick takes the same path as its events, so a centred one is passed on too.
    for (const char* axis : {"leftx", "lefty"}) gamepadaxis(axis, joystick.axis(axis), pad);
    return;
  }
  for (const auto& [index, button] : map_.numbers)
    if (joystick.isDown(index)) sourcePress(button, sourceOf("joy:" + std::to_string(index), pad));
  // Axes and hats are numbered from 1.
  for (int axis : {1, 2}) rawAxis(axis, joystick.axis(axis), pad);
  for (int hat = 1; hat <= joystick.hatCount(); hat++) rawHat(hat, joystick.hat(hat), pad);
}

}  // namespace kirvane
