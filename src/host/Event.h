#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <variant>

#include "host/Geometry.h"
#include "host/Joystick.h"

namespace kirvane {

// What happened to the window and the devices. Positions are in window units.
namespace event {

// Keys go by what they write on the player's keyboard, such as "a", "1" or "-"; the others are "return", "escape",
// "backspace", "tab", "space", "delete", "up", "lshift", "rctrl", "lalt", "lgui", "pageup", "f1", "kp1", "kpenter",
// "kp+" and so on.
struct KeyPressed {
  std::string key;
  bool repeated = false;  // made by holding the key
};
struct KeyReleased {
  std::string key;
};
struct TextInput {
  std::string text;
};

// Button 1 is the left one, 2 the right one, 3 the middle one. A touch makes mouse events as well, marked as such.
struct MousePressed {
  double x = 0, y = 0;
  int button = 1;
  bool fromTouch = false;
};
struct MouseReleased {
  double x = 0, y = 0;
  int button = 1;
  bool fromTouch = false;
};
struct MouseMoved {
  double x = 0, y = 0, dx = 0, dy = 0;
  bool fromTouch = false;
};
struct WheelMoved {
  double x = 0, y = 0;  // notches, positive to the right and away from the player
};

struct Touch {
  int64_t id = 0;  // the finger's, from its press to its release
  double x = 0, y = 0, dx = 0, dy = 0;
  double pressure = 1;
};
struct TouchPressed : Touch {};
struct TouchMoved : Touch {};
struct TouchReleased : Touch {};

// A gamepad reports everything twice: by name, and as the numbered buttons, axes and hats of the device.
struct GamepadPressed {
  Joystick joystick;
  std::string button;
};
struct GamepadReleased {
  Joystick joystick;
  std::string button;
};
struct GamepadAxis {
  Joystick joystick;
  std::string axis;
  double value = 0;
};
struct JoystickPressed {
  Joystick joystick;
  int button = 1;
};
struct JoystickReleased {
  Joystick joystick;
  int button = 1;
};
struct JoystickAxis {
  Joystick joystick;
  int axis = 1;
  double value = 0;
};
struct JoystickHat {
  Joystick joystick;
  int hat = 1;
  std::string direction;
};
struct JoystickAdded {
  Joystick joystick;
};
struct JoystickRemoved {
  Joystick joystick;
};

struct FocusChanged {
  bool focused = false;
};
struct VisibilityChanged {
  bool visible = false;
};
struct Resized {
  int width = 0, height = 0;
};
struct FileDropped {
  std::string path;
};
struct FolderDropped {
  std::string path;
};
struct LowMemory {};
// "audiosuspend" and "audioreset": the system takes the sound output away, and gives it back. A sound card that is only
// unplugged makes neither, as the output moves on by itself.
struct AudioSuspend {};
struct AudioReset {};

// The window's close button, the system's request to end, or our own wish.
struct Quit {
  int status = 0;  // of the process
  bool restart = false;
};

}  // namespace event

using Event = std::variant<event::KeyPressed, event::KeyReleased, event::TextInput, event::MousePressed,
                           event::MouseReleased, event::MouseMoved, event::WheelMoved, event::TouchPressed,
                           event::TouchMoved, event::TouchReleased, event::GamepadPressed, event::GamepadReleased,
                           event::GamepadAxis, event::JoystickPressed, event::JoystickReleased, event::JoystickAxis,
                           event::JoystickHat, event::JoystickAdded, event::JoystickRemoved, event::FocusChanged,
                           event::VisibilityChanged, event::Resized, event::FileDropped, event::FolderDropped,
                           event::LowMemory, event::AudioSuspend, event::AudioReset, event::Quit>;

// The next event in the order of arrival, or none for now. Main thread only, and only while a window is open.
std::optional<Event> nextEvent();
// Adds one of ours behind those that wait, such as Quit.
void pushEvent(Event event);

// What the player holds at this moment, whatever the events said.
bool isKeyDown(const std::string& key);
bool isMouseDown(int button);
Point mousePosition();

}  // namespace kirvane
