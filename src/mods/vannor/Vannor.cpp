/*
 * Answers the names that mods look up on the global, first from a list of services and then from
 * the callbacks. A service is a table of plain functions around the host's clock, window, input,
 * sound or graphics, and its maker is called at each look-up, not once at the start.
 */
#include "mods/vannor/Vannor.h"

#include "base/PlainFunction.h"
#include "host/Clock.h"
#include "host/Event.h"
#include "host/Window.h"
#include "input/JoystickHandle.h"
#include "mods/vannor/AudioFace.h"
#include "mods/vannor/GraphicsFace.h"
#include "mods/vannor/HostCallbacks.h"
#include "mods/vannor/PixelsFace.h"

namespace kirvane {

namespace {

Table timerService() {
  return Table::make({{"getTime"_n, plainFunction(monotonicSeconds)},
                      {"sleep"_n, plainFunction(+[](const Value& seconds) { sleepSeconds(seconds.finite()); })}});
}

Table keyboardService() {
  return Table::make({{"isDown"_n, plainFunction(isKeyDown)}});
}

Table mouseService() {
  return Table::make({{"isDown"_n, plainFunction(isMouseDown)},
                      {"getPosition"_n, plainFunction(+[] { return argumentsOf(mousePosition()); })}});
}

// The list is made at the call: a joystick connected later is not in it.
Table connectedJoysticks() {
  Table handles = Table::make();
  for (const Joystick& joystick : Joystick::connected()) handles.append(JoystickHandle::of(joystick));
  return handles;
}

Table joystickService() {
  return Table::make({{"getConnected"_n, plainFunction(connectedJoysticks)}});
}

// Mods get width and height as two results, not as a table.
Values sidesOf(Size size) {
  return {size.width, size.height};
}

Table windowService() {
  return Table::make({{"getDimensions"_n, plainFunction(+[] { return sidesOf(Window::size()); })},
                      {"getPixelDimensions"_n, plainFunction(+[] { return sidesOf(Window::pixelSize()); })}});
}

// Since `member` goes through these first, a service hides a callback of the same name.
constexpr std::pair<const char*, Table (*)()> HOST_SERVICES[] = {
    {"graphics", graphicsService}, {"image", imageService},   {"audio", audioService},
    {"keyboard", keyboardService}, {"mouse", mouseService},   {"joystick", joystickService},
    {"timer", timerService},       {"window", windowService},
};

}  // namespace

Value Vannor::member(const Value& key) {
  for (const auto& [name, service] : HOST_SERVICES)
    if (key.is(name)) return service();
  return HostCallbacks::get(key);
}

Value Vannor::memberInJob(const Value& key) {
  // Callbacks are left out along with the other services, as their state belongs to the main
  // thread.
  return key.is("timer") ? timerService() : Value();
}

}  // namespace kirvane
