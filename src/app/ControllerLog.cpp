/*
 * Passes controller events on to the shared diagnostics as a kind, the joystick, a button or axis,
 * and a table of extra values. The visitor picks the overload by the event's type, and each of
 * them ends in note.
 */
#include "app/ControllerLog.h"

#include "services/diagnostics/SwitchDiagnostics.h"

namespace kirvane {

namespace {

struct ControllerLog {
  void operator()(const event::GamepadPressed& e) { note("gamepadpressed", e.joystick, e.button); }
  void operator()(const event::GamepadReleased& e) { note("gamepadreleased", e.joystick, e.button); }
  // The axis travels in the place of the button, and its position in the extra table.
  void operator()(const event::GamepadAxis& e) { note("gamepadaxis", e.joystick, e.axis, {{"value"_n, e.value}}); }
  void operator()(const event::JoystickPressed& e) { note("joystickpressed", e.joystick, e.button); }
  void operator()(const event::JoystickReleased& e) { note("joystickreleased", e.joystick, e.button); }
  void operator()(const event::JoystickAxis& e) { note("joystickaxis", e.joystick, e.axis, {{"value"_n, e.value}}); }
  void operator()(const event::JoystickHat& e) {
    note("joystickhat", e.joystick, e.hat, {{"direction"_n, e.direction}});
  }
  void operator()(const event::JoystickAdded& e) { note("joystickadded", e.joystick); }
  void operator()(const event::JoystickRemoved& e) { note("joystickremoved", e.joystick); }
  // Takes the events that have no overload above, since std::visit needs an answer for each type.
  // An exact match is preferred to this template.
  void operator()(const auto&) {}

  static void note(const char* kind, const Joystick& joystick, const Value& button = {},
                   std::initializer_list<std::pair<Name, Value>> extra = {}) {
    SwitchDiagnostics::shared().onJoystickEvent(kind, &joystick, button, Table::make(extra));
  }
};

}  // namespace

void logControllerEvent(const Event& event) {
  // Asked first, so that a run without diagnostics builds no tables for its events.
  if (SwitchDiagnostics::shared().isEnabled()) std::visit(ControllerLog(), event);
}

}  // namespace kirvane
