/*
 * Presents a Joystick to scripts as an object with methods, and keeps one face for each device
 * while somebody holds it. Two adapters turn questions to Joystick into methods that take and give
 * Values; `of` finds or makes the face of a device, and `in` leads back from a face to the device.
 */
#include "input/JoystickHandle.h"

#include "base/Method.h"

namespace kirvane {

namespace {

// The cast is unchecked, so these methods must be called on a JoystickHandle.
const Joystick& deviceOf(Object& handle) {
  return static_cast<JoystickHandle&>(handle).device;
}

template <class Answer>
ObjectClass::Method asking(Answer (Joystick::*question)() const) {
  return [question](Object& handle, const Values&) { return Values{(deviceOf(handle).*question)()}; };
}

// A gamepad's buttons and axes go by name, those of any device by number.
template <class Question>
ObjectClass::Method askingOf(Question question) {
  // The question is instantiated for both a text and an integer, so it has to compile for either.
  return [question](Object& handle, const Values& given) {
    const Joystick& device = deviceOf(handle);
    return Values{given[0].kind() == Kind::text ? question(device, given[0].text())
                                                : question(device, given[0].integer())};
  };
}

const ObjectClass& joystickType() {
  static thread_local const ObjectClass shown{
      {"name"_n, asking(&Joystick::name)},
      {"isGamepad"_n, asking(&Joystick::isGamepad)},
      {"isConnected"_n, asking(&Joystick::isConnected)},
      {"isDown"_n, askingOf([](const Joystick& device, const auto& button) { return device.isDown(button); })},
      {"axis"_n, askingOf([](const Joystick& device, const auto& axis) { return device.axis(axis); })},
      {"hat"_n, [](Object& handle, const Values& given) { return Values{deviceOf(handle).hat(given[0].integer())}; }}};
  return shown;
}

}  // namespace

JoystickHandle::JoystickHandle(Joystick joystick) : HostObject(joystickType()), device(std::move(joystick)) {}

Table JoystickHandle::of(const Joystick& joystick) {
  // Weak keys let an entry go with its face; the value is a mere mark and holds nothing.
  static thread_local Table known = [] {
    Table weak = Table::make();
    weak.meta(Table::make({{"__mode"_n, "k"}}));
    return weak;
  }();
  for (const auto& [face, present] : known.entries())
    if (*in(face) == joystick) return Table(face);
  const Table face = Held<JoystickHandle>::make(joystick).face();
  known.set(face, true);
  return face;
}

// The pointer leads into the handle and is good only as long as that lives.
const Joystick* JoystickHandle::in(const Value& face) {
  const auto* handle = objectOf<JoystickHandle>(face);
  return handle ? &handle->device : nullptr;
}

}  // namespace kirvane
