// The side of input that asks the devices themselves.
#include <cmath>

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

// Whether the event that is dealt with just now presses it, whatever mods make of that event on its way.
bool Input::isInHand(Button button) const {
  const Event* event = eventInHand();
  if (!event) return false;
  const auto leadsTo = [button](const auto& bindings, const auto& control) {
    const auto bound = bindings.find(control);
    return bound != bindings.end() && bound->second == button;
  };
  const auto steers = [&](const auto& moved) {
    const auto stick = sticks_.find(moved.joystick.id());
    return std::abs(moved.value) > STICK_OFF && stick != sticks_.end() && stick->second.held == button;
  };
  if (const auto* key = std::get_if<event::KeyPressed>(event)) return !key->repeated && leadsTo(keyBindings_, key->key);
  if (const auto* pad = std::get_if<event::GamepadPressed>(event)) return leadsTo(padBindings_, pad->button);
  if (const auto* raw = std::get_if<event::JoystickPressed>(event)) return leadsTo(joyBindings_, raw->button);
  if (const auto* hat = std::get_if<event::JoystickHat>(event))
    return hat->direction.find(buttonName(button)[0]) != std::string::npos;
  if (const auto* axis = std::get_if<event::GamepadAxis>(event)) return steers(*axis);
  const auto* axis = std::get_if<event::JoystickAxis>(event);
  return axis && steers(*axis);
}

void Input::noteOwnPress(Button button) {
  ownSince_[static_cast<int>(button)] = true;
}

void Input::noteOwnPress(const std::string& key) {
  if (const auto bound = keyBindings_.find(key); bound != keyBindings_.end()) noteOwnPress(bound->second);
}

bool Input::takeOwnPress(Button button) {
  return std::exchange(ownPresses_[static_cast<int>(button)], false);
}

void Input::reconcile() {
  if (byMod("reconcile"_n)) return;
  const Value presses = face().get("pressQueue"_n);
  face().set("pressQueue"_n, Table::make());
  for (const auto& [key, button] : keyBindings_)
    if (isKeyDown(key)) sourcePress(button, sourceOf("key", key, 0));
  for (const Joystick& joystick : Joystick::connected())
    if (!GamepadMap::isAccelerometer(joystick)) pressWhatIsHeld(joystick);
  face().set("pressQueue"_n, presses);
}

void Input::pressWhatIsHeld(const Joystick& joystick) {
  const int pad = joystick.id();
  if (joystick.isGamepad()) {
    for (const auto& [name, button] : padBindings_)
      if (joystick.isDown(name)) sourcePress(button, sourceOf("pad", name, pad));
    for (const char* axis : {"leftx", "lefty"}) gamepadaxis(axis, joystick.axis(axis), pad);
    return;
  }
  for (const auto& [index, button] : joyBindings_)
    if (joystick.isDown(index)) sourcePress(button, sourceOf("joy", index, pad));
  for (int axis : {1, 2}) rawAxis(axis, joystick.axis(axis), pad);
  for (int hat = 1; hat <= joystick.hatCount(); hat++) rawHat(hat, joystick.hat(hat), pad);
}

}  // namespace kirvane
