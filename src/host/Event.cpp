/*
 * Turns SDL's events and the system's end signals into our own Event values, kept in one queue in
 * the order they are taken. `openDevices` starts this and `closeDevices` ends it; in between,
 * `nextEvent` empties the queue and asks SDL for more once nothing waits. `takeArrived` is where
 * signals and SDL's events come in, and `take` sorts the latter by type. The queue has no lock, so
 * it belongs to the main thread. The questions at the end read SDL's present state instead of the
 * queue.
 */
#include "host/Event.h"

#include <unistd.h>

#include <atomic>
#include <csignal>
#include <deque>
#include <filesystem>
#include <utility>

#include "base/Logger.h"
#include "base/text/Ascii.h"
#include "base/text/Utf8.h"
#include "host/Devices.h"
#include "host/SystemEnd.h"
#include "host/Window.h"

namespace kirvane {
namespace {

std::deque<Event> waiting;
bool windowClosed = false;  // SDL tells of that just before the quit that it causes
// Set by an end signal, or by a quit that no closing of the window announced, and kept until
// `takeSystemEnd` reads it.
bool systemEnd = false;

// A frame that never ends, as a mod's endless loop makes it, would never hear of the signal. So an alarm is set, which
// ends the process unless the next look for events turns it off.
constexpr int END_SIGNALS[] = {SIGTERM, SIGINT, SIGHUP};  // a terminal that is closed sends the last one
constexpr unsigned SECONDS_TO_HEAR = 10;
// The one thing that the signal handler shares with the main thread; it is atomic because a signal
// may arrive at any moment.
std::atomic<bool> endSignalled = false;

void hearEndSignal(int) {
  // Only the first signal sets the alarm, so pressing Ctrl+C again does not put off the end.
  if (!endSignalled.exchange(true)) alarm(SECONDS_TO_HEAR);
}

// In place of SDL's own, which it takes back only where it still finds them. One that is ignored stays so.
void answerEndSignals(void (*handler)(int)) {
  for (const int each : END_SIGNALS)
    if (std::signal(each, handler) == SIG_IGN) std::signal(each, SIG_IGN);
}

// Gives the names that event.h describes: "Left Shift" becomes "lshift", "Keypad Enter" becomes
// "kpenter". The starts include their space, so the arrow key "Left" matches none of them and
// becomes "left".
std::string keyName(SDL_Keycode key) {
  static constexpr std::pair<std::string_view, std::string_view> SHORTER[] = {
      {"Keypad ", "kp"}, {"Left ", "l"}, {"Right ", "r"}};
  // A key that writes a character is named by it. Delete has a code above the space but writes
  // nothing, and keys with the scancode bit have no character, so those take SDL's name.
  if (key > ' ' && key != SDLK_DELETE && !(key & SDLK_SCANCODE_MASK)) return toUtf8(key);
  std::string name = SDL_GetKeyName(key);
  for (const auto& [start, shorter] : SHORTER)
    if (name.starts_with(start)) name.replace(0, start.size(), shorter);
  std::erase(name, ' ');
  return name.empty() ? "unknown" : lowerCase(name);
}

// SDL counts the middle button before the right one; the exchange works in both directions.
int otherButtonNumber(int button) {
  return button == 2 ? 3 : button == 3 ? 2 : button;
}

// MousePressed and MouseReleased list the same members in the same order, which these braces rely
// on.
template <class Click>
Click click(const SDL_MouseButtonEvent& mouse) {
  return {1.0 * mouse.x, 1.0 * mouse.y, otherButtonNumber(mouse.button), mouse.which == SDL_TOUCH_MOUSEID};
}

template <class Touch>
void takeTouch(const SDL_TouchFingerEvent& finger) {
  // Fingers on a touch pad move the mouse; they are not on the picture.
  const SDL_TouchDeviceType device = SDL_GetTouchDeviceType(finger.touchId);
  if (device == SDL_TOUCH_DEVICE_INDIRECT_ABSOLUTE || device == SDL_TOUCH_DEVICE_INDIRECT_RELATIVE) return;
  // SDL gives fingers as fractions of the window: 0.25 in a window 800 wide becomes 200.
  const double width = Window::size().width, height = Window::size().height;
  waiting.push_back(Touch{
      {finger.fingerId, finger.x * width, finger.y * height, finger.dx * width, finger.dy * height, finger.pressure}});
}

void takeWindowEvent(const SDL_WindowEvent& window) {
  switch (window.event) {
    case SDL_WINDOWEVENT_FOCUS_GAINED:
    case SDL_WINDOWEVENT_FOCUS_LOST:
      return waiting.push_back(event::FocusChanged{window.event == SDL_WINDOWEVENT_FOCUS_GAINED});
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_RESTORED:
      return waiting.push_back(event::VisibilityChanged{true});
    case SDL_WINDOWEVENT_HIDDEN:
    case SDL_WINDOWEVENT_MINIMIZED:
      return waiting.push_back(event::VisibilityChanged{false});
    // SDL sends this for every change of size, and SDL_WINDOWEVENT_RESIZED besides for some;
    // taking both would report those twice.
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      return waiting.push_back(event::Resized{window.data1, window.data2});
  }
}

void takeDrop(char* dropped) {
  const std::string path = dropped;
  // SDL leaves the text to whoever takes the event, so it is freed once copied.
  SDL_free(dropped);
  std::error_code unreadable;  // then it counts as a file, and whoever opens it tells the player
  if (std::filesystem::is_directory(path, unreadable)) return waiting.push_back(event::FolderDropped{path});
  waiting.push_back(event::FileDropped{path});
}

void takeGamepadButton(const Joystick& joystick, const char* name, bool down) {
  // SDL has no name for a button or axis that it does not know; such events are dropped.
  if (!name) return;
  if (down) return waiting.push_back(event::GamepadPressed{joystick, name});
  waiting.push_back(event::GamepadReleased{joystick, name});
}

void takeGamepadAxis(const std::shared_ptr<JoystickDevice>& device, const SDL_ControllerAxisEvent& moved) {
  const auto axis = static_cast<SDL_GameControllerAxis>(moved.axis);
  const char* name = SDL_GameControllerGetStringForAxis(axis);
  if (!name) return;
  const Joystick joystick(device);
  const double value = axisValue(moved.value);
  waiting.push_back(event::GamepadAxis{joystick, name, value});
  const bool trigger = axis == SDL_CONTROLLER_AXIS_TRIGGERLEFT || axis == SDL_CONTROLLER_AXIS_TRIGGERRIGHT;
  // A trigger also acts as a button. The axis event goes first, and a press or release follows
  // when `moveTrigger` reports one; `isDown` is asked after that, once the new position has been
  // taken.
  if (trigger && device->moveTrigger(axis, value)) takeGamepadButton(joystick, name, joystick.isDown(name));
}

// All of these events name their device in the same place.
void takeControllerEvent(const SDL_Event& got) {
  const auto device = findDevice(got.jbutton.which);
  // Events may still arrive for a device that could not be opened or is gone.
  if (!device) return;
  const Joystick joystick(device);
  switch (got.type) {
    case SDL_JOYBUTTONDOWN:
      // SDL counts buttons, axes and hats from 0, our events from 1.
      return waiting.push_back(event::JoystickPressed{joystick, got.jbutton.button + 1});
    case SDL_JOYBUTTONUP:
      return waiting.push_back(event::JoystickReleased{joystick, got.jbutton.button + 1});
    case SDL_JOYAXISMOTION:
      return waiting.push_back(event::JoystickAxis{joystick, got.jaxis.axis + 1, axisValue(got.jaxis.value)});
    case SDL_JOYHATMOTION:
      return waiting.push_back(event::JoystickHat{joystick, got.jhat.hat + 1, hatDirection(got.jhat.value)});
    case SDL_CONTROLLERAXISMOTION:
      return takeGamepadAxis(device, got.caxis);
    default:
      // Left for here are the gamepad's buttons, down and up alike; the state tells which.
      const auto button = static_cast<SDL_GameControllerButton>(got.cbutton.button);
      takeGamepadButton(joystick, SDL_GameControllerGetStringForButton(button), got.cbutton.state == SDL_PRESSED);
  }
}

void take(const SDL_Event& got) {
  switch (got.type) {
    case SDL_KEYDOWN:
      return waiting.push_back(event::KeyPressed{keyName(got.key.keysym.sym), got.key.repeat != 0});
    case SDL_KEYUP:
      return waiting.push_back(event::KeyReleased{keyName(got.key.keysym.sym)});
    case SDL_TEXTINPUT:
      return waiting.push_back(event::TextInput{got.text.text});
    case SDL_MOUSEBUTTONDOWN:
      return waiting.push_back(click<event::MousePressed>(got.button));
    case SDL_MOUSEBUTTONUP:
      return waiting.push_back(click<event::MouseReleased>(got.button));
    case SDL_MOUSEMOTION:
      return waiting.push_back(event::MouseMoved{1.0 * got.motion.x, 1.0 * got.motion.y, 1.0 * got.motion.xrel,
                                                 1.0 * got.motion.yrel, got.motion.which == SDL_TOUCH_MOUSEID});
    case SDL_MOUSEWHEEL:
      if (got.wheel.x != 0 || got.wheel.y != 0)
        waiting.push_back(event::WheelMoved{1.0 * got.wheel.x, 1.0 * got.wheel.y});
      return;
    case SDL_FINGERDOWN:
      return takeTouch<event::TouchPressed>(got.tfinger);
    case SDL_FINGERMOTION:
      return takeTouch<event::TouchMoved>(got.tfinger);
    case SDL_FINGERUP:
      return takeTouch<event::TouchReleased>(got.tfinger);
    case SDL_JOYDEVICEADDED:
      // Here `which` is an index into SDL's list of devices, while for a removal it is the
      // device's lasting id.
      if (const auto device = plugIn(got.jdevice.which)) waiting.push_back(event::JoystickAdded{Joystick(device)});
      return;
    case SDL_JOYDEVICEREMOVED:
      if (const auto device = unplug(got.jdevice.which)) waiting.push_back(event::JoystickRemoved{Joystick(device)});
      return;
    case SDL_JOYBUTTONDOWN:
    case SDL_JOYBUTTONUP:
    case SDL_JOYAXISMOTION:
    case SDL_JOYHATMOTION:
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
    case SDL_CONTROLLERAXISMOTION:
      return takeControllerEvent(got);
    case SDL_WINDOWEVENT:
      // Noted for the quit that follows; the close itself makes no event of ours.
      if (got.window.event == SDL_WINDOWEVENT_CLOSE) windowClosed = true;
      return takeWindowEvent(got.window);
    case SDL_DROPFILE:
      return takeDrop(got.drop.file);
    case SDL_APP_LOWMEMORY:
      return waiting.push_back(event::LowMemory{});
    case SDL_APP_DIDENTERBACKGROUND:
      return waiting.push_back(event::AudioSuspend{});
    case SDL_APP_DIDENTERFOREGROUND:
      return waiting.push_back(event::AudioReset{});
    case SDL_QUIT:
      // After the close button the flag is true, is cleared here, and `systemEnd` stays as it is.
      // A quit that comes without it is the system's wish.
      if (!std::exchange(windowClosed, false)) systemEnd = true;
      [[fallthrough]];
    case SDL_APP_TERMINATING:
      return waiting.push_back(event::Quit{});
  }
}

void takeArrived() {
  // Without a window an end signal stays noted, and its alarm keeps running.
  if (!Window::isOpen()) return;
  if (endSignalled.exchange(false)) {
    // The signal has been heard in time, so the alarm is turned off.
    alarm(0);
    systemEnd = true;
    waiting.push_back(event::Quit{});
  }
  // SDL is pumped once; the peeks that follow take what is there without pumping again.
  SDL_PumpEvents();
  for (SDL_Event got; SDL_PeepEvents(&got, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0;) take(got);
}

}  // namespace

void openDevices() {
  // A window without a display never has the focus.
  if (Window::headless()) SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
  // Hints come before the start of the subsystem, which reads them then. This one keeps a phone's
  // motion sensor from showing up as a joystick.
  SDL_SetHint(SDL_HINT_ACCELEROMETER_AS_JOYSTICK, "0");
  // `take` has no case for dropped text, whose memory would have to be freed like a dropped path.
  SDL_EventState(SDL_DROPTEXT, SDL_DISABLE);
  // The game goes on without controllers when this fails.
  if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
    Logger::warn("game controllers cannot be used: %s", SDL_GetError());
  answerEndSignals(hearEndSignal);
  // SDL announces controllers that are already plugged in as added, so they become known here.
  takeArrived();
}

void closeDevices() {
  answerEndSignals(SIG_DFL);
  waiting.clear();
  unplugAll();
}

std::optional<Event> nextEvent() {
  // SDL is asked only once the queue is empty, so what waits keeps its place before later
  // arrivals.
  if (waiting.empty()) takeArrived();
  if (waiting.empty()) return std::nullopt;
  Event first = std::move(waiting.front());
  waiting.pop_front();
  return first;
}

bool takeSystemEnd() {
  // Reading clears it: a second call gives false until the system asks again.
  return std::exchange(systemEnd, false);
}

void pushEvent(Event event) {
  // What has already reached SDL is taken first, so that our event stands behind it.
  takeArrived();
  waiting.push_back(std::move(event));
}

void forgetPresses() {
  // Presses that still lie with SDL would otherwise turn up after the clearing.
  takeArrived();
  std::erase_if(waiting, [](const Event& event) {
    return std::visit(
        []<class Kind>(const Kind&) {
          // Releases of keys, mouse buttons and controller buttons stay, so that something held
          // before the dialog and let go during it is still reported as released.
          return std::is_same_v<Kind, event::KeyPressed> || std::is_same_v<Kind, event::TextInput> ||
                 std::is_same_v<Kind, event::MousePressed> || std::is_same_v<Kind, event::WheelMoved> ||
                 std::is_same_v<Kind, event::TouchPressed> || std::is_same_v<Kind, event::TouchReleased> ||
                 std::is_same_v<Kind, event::GamepadPressed> || std::is_same_v<Kind, event::JoystickPressed>;
        },
        event);
  });
}

bool isKeyDown(const std::string& key) {
  if (!Window::isOpen()) return false;
  int count = 0;
  const Uint8* held = SDL_GetKeyboardState(&count);
  // Compares by name, not by place on the keyboard, so the answer follows the player's layout and
  // agrees with the names in the key events.
  for (int code = 0; code < count; code++)
    if (held[code] && keyName(SDL_GetKeyFromScancode(static_cast<SDL_Scancode>(code))) == key) return true;
  return false;
}

bool isMouseDown(int button) {
  // The range keeps the shift inside SDL_BUTTON valid. Button 2, our right one, becomes SDL's 3
  // and tests the bit of value 4.
  if (!Window::isOpen() || button < 1 || button > SDL_BUTTON_X2) return false;
  return (SDL_GetMouseState(nullptr, nullptr) & SDL_BUTTON(otherButtonNumber(button))) != 0;
}

Point mousePosition() {
  // Stays at 0, 0 while no window is open.
  int x = 0, y = 0;
  if (Window::isOpen()) SDL_GetMouseState(&x, &y);
  return {1.0 * x, 1.0 * y};
}

}  // namespace kirvane
