/*
 * Keeps the list of plugged-in controllers and answers questions about them through SDL. plugIn
 * opens a device and adds it, unplug and unplugAll close devices and take them off the list, and
 * Joystick handles share the JoystickDevice itself. Closing empties that device in place, so a
 * handle that outlives the cable finds no SDL pointer and answers like an untouched pad. Queries
 * therefore check isConnected before they reach for SDL.
 */
#include "host/Joystick.h"

#include <algorithm>

#include "host/Devices.h"

namespace kirvane {
namespace {

// Apart, so that a trigger held near its middle doesn't chatter.
constexpr double TRIGGER_PRESSED = 0.5, TRIGGER_RELEASED = 0.4;

std::vector<std::shared_ptr<JoystickDevice>> plugged;

// Assigning a fresh device clears the SDL pointers and the pulled triggers for every handle at
// once. Name, id and wasGamepad are carried over, so they can still be asked afterwards.
void closeDevice(JoystickDevice& device) {
  if (device.gamepad) SDL_GameControllerClose(device.gamepad);
  SDL_JoystickClose(device.joystick);
  device = {.name = device.name, .id = device.id, .wasGamepad = device.wasGamepad};
}

}  // namespace

bool JoystickDevice::moveTrigger(SDL_GameControllerAxis trigger, double value) {
  bool& down = pulled[trigger == SDL_CONTROLLER_AXIS_TRIGGERRIGHT];
  // The threshold depends on the state before: 0.45 leaves a released trigger up, but a pulled one
  // down.
  const bool now = value >= (down ? TRIGGER_RELEASED : TRIGGER_PRESSED);
  // True only when the state has changed.
  return std::exchange(down, now) != now;
}

std::shared_ptr<JoystickDevice> plugIn(int index) {
  // A device that is already open must not get a second entry.
  if (findDevice(SDL_JoystickGetDeviceInstanceID(index))) return nullptr;
  auto device = std::make_shared<JoystickDevice>();
  device->joystick = SDL_JoystickOpen(index);
  if (!device->joystick) return nullptr;
  if (SDL_IsGameController(index)) device->gamepad = SDL_GameControllerOpen(index);
  device->wasGamepad = device->gamepad != nullptr;
  const char* name = device->gamepad ? SDL_GameControllerName(device->gamepad) : SDL_JoystickName(device->joystick);
  device->name = name ? name : "";
  // The lowest that is free: a lone pad stays the first one, however often its cable comes out.
  for (device->id = 1; std::ranges::count(plugged, device->id, &JoystickDevice::id);) device->id++;
  // Added only now, so its own id was not in the count: with 1 and 3 taken, it became 2.
  return plugged.emplace_back(device);
}

std::shared_ptr<JoystickDevice> findDevice(SDL_JoystickID id) {
  for (const auto& device : plugged)
    if (SDL_JoystickInstanceID(device->joystick) == id) return device;
  return nullptr;
}

std::shared_ptr<JoystickDevice> unplug(SDL_JoystickID id) {
  // This copy of the pointer keeps the device alive past the erase, so the caller can still tell
  // which one left.
  const auto device = findDevice(id);
  if (!device) return nullptr;
  closeDevice(*device);
  std::erase(plugged, device);
  return device;
}

void unplugAll() {
  for (const auto& device : std::exchange(plugged, {})) closeDevice(*device);
}

double axisValue(Sint16 position) {
  // Positions run from -32768 to 32767, so the lowest would give about -1.00003 without the limit.
  return std::max(position / static_cast<double>(SDL_JOYSTICK_AXIS_MAX), -1.0);
}

const char* hatDirection(Uint8 position) {
  switch (position) {
    case SDL_HAT_UP:
      return "u";
    case SDL_HAT_DOWN:
      return "d";
    case SDL_HAT_LEFT:
      return "l";
    case SDL_HAT_RIGHT:
      return "r";
    case SDL_HAT_LEFTUP:
      return "lu";
    case SDL_HAT_RIGHTUP:
      return "ru";
    case SDL_HAT_LEFTDOWN:
      return "ld";
    case SDL_HAT_RIGHTDOWN:
      return "rd";
    default:
      return "c";
  }
}

std::vector<Joystick> Joystick::connected() {
  return {plugged.begin(), plugged.end()};
}

std::string Joystick::name() const {
  return device_ ? device_->name : "";
}

int Joystick::id() const {
  return device_ ? device_->id : 0;
}

std::string Joystick::guid() const {
  char text[33] = {};
  if (isConnected()) SDL_JoystickGetGUIDString(SDL_JoystickGetGUID(device_->joystick), text, sizeof text);
  return text;
}

bool Joystick::isConnected() const {
  return device_ && device_->joystick;
}

bool Joystick::isGamepad() const {
  return device_ && device_->wasGamepad;
}

bool Joystick::isDown(const std::string& button) const {
  if (!isConnected() || !isGamepad()) return false;
  // Triggers are axes to SDL, so their state as buttons is the one that moveTrigger keeps.
  if (button == "lefttrigger" || button == "righttrigger") return device_->pulled[button == "righttrigger"];
  return SDL_GameControllerGetButton(device_->gamepad, SDL_GameControllerGetButtonFromString(button.c_str())) != 0;
}

double Joystick::axis(const std::string& name) const {
  if (!isConnected() || !isGamepad()) return 0;
  return axisValue(SDL_GameControllerGetAxis(device_->gamepad, SDL_GameControllerGetAxisFromString(name.c_str())));
}

bool Joystick::isDown(int button) const {
  // The count is 0 without a connected device, so the range check also keeps a null pointer from
  // being followed. SDL counts from 0.
  return button >= 1 && button <= buttonCount() && SDL_JoystickGetButton(device_->joystick, button - 1) != 0;
}

double Joystick::axis(int number) const {
  return number >= 1 && number <= axisCount() ? axisValue(SDL_JoystickGetAxis(device_->joystick, number - 1)) : 0;
}

std::string Joystick::hat(int number) const {
  return number >= 1 && number <= hatCount() ? hatDirection(SDL_JoystickGetHat(device_->joystick, number - 1)) : "c";
}

int Joystick::buttonCount() const {
  return isConnected() ? SDL_JoystickNumButtons(device_->joystick) : 0;
}

int Joystick::axisCount() const {
  return isConnected() ? SDL_JoystickNumAxes(device_->joystick) : 0;
}

int Joystick::hatCount() const {
  return isConnected() ? SDL_JoystickNumHats(device_->joystick) : 0;
}

}  // namespace kirvane
