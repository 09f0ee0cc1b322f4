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

bool GamepadMap::countsByNumber(const Joystick& joystick) {
  return !ignoreRawForJoystick(joystick) && !isAccelerometer(joystick);
}

void Input::joystickpressed(const Joystick& joystick, int index) {
  if (GamepadMap::countsByNumber(joystick)) rawPressed(index);
}
void Input::joystickreleased(const Joystick& joystick, int index) {
  if (GamepadMap::countsByNumber(joystick)) rawReleased(index);
}
void Input::joystickaxis(const Joystick& joystick, int axis, double value) {
  if (GamepadMap::countsByNumber(joystick)) rawAxis(axis, value);
}
void Input::joystickhat(const Joystick& joystick, int hat, std::string_view direction) {
  if (GamepadMap::countsByNumber(joystick)) rawHat(hat, direction);
}

void Input::reconcile() {
  if (byMod("reconcile"_n)) return;
  for (const auto& [key, button] : keyBindings_)
    if (isKeyDown(key)) sourcePress(button, "key:" + key);
  for (const Joystick& joystick : Joystick::connected())
    if (!GamepadMap::isAccelerometer(joystick)) pressWhatIsHeld(joystick);
}

void Input::pressWhatIsHeld(const Joystick& joystick) {
  if (joystick.isGamepad()) {
    for (const auto& [name, button] : padBindings_)
      if (joystick.isDown(name)) sourcePress(button, "pad:" + name);
    for (const char* axis : {"leftx", "lefty"}) gamepadaxis(axis, joystick.axis(axis));
    return;
  }
  for (const auto& [index, button] : joyBindings_)
    if (joystick.isDown(index)) sourcePress(button, "joy:" + std::to_string(index));
  for (int axis : {1, 2}) rawAxis(axis, joystick.axis(axis));
  for (int hat = 1; hat <= joystick.hatCount(); hat++) rawHat(hat, joystick.hat(hat));
}

}  // namespace kirvane
