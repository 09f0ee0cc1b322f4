#pragma once
#include <memory>
#include <string>
#include <vector>

namespace kirvane {

struct JoystickDevice;

// A game controller. Those that the system knows are gamepads with named buttons and axes; every one has numbered
// buttons, axes and hats as well, counted from 1. Copies of a handle are the same device; unplugged, it answers as if
// nobody touched it.
class Joystick {
 public:
  explicit Joystick(std::shared_ptr<JoystickDevice> device) : device_(std::move(device)) {}
  static std::vector<Joystick> connected();
  std::string name() const;
  std::string guid() const;  // of its make; empty once it is unplugged
  int id() const;            // counted from 1, its own while it is plugged in; 0 for no device
  bool isConnected() const;
  bool isGamepad() const;

  // Buttons are "a", "b", "x", "y", "back", "guide", "start", "leftstick", "rightstick", "leftshoulder",
  // "rightshoulder", "dpup", "dpdown", "dpleft", "dpright", and "lefttrigger" and "righttrigger" once pulled halfway.
  bool isDown(const std::string& button) const;
  // "leftx", "lefty", "rightx", "righty" from -1 to 1, "lefttrigger" and "righttrigger" from 0 to 1.
  double axis(const std::string& name) const;

  bool isDown(int button) const;
  double axis(int number) const;
  std::string hat(int number) const;  // "c", "u", "d", "l", "r", "lu", "ru", "ld" or "rd"
  int buttonCount() const;
  int axisCount() const;
  int hatCount() const;
  bool operator==(const Joystick&) const = default;

 private:
  std::shared_ptr<JoystickDevice> device_;
};

}  // namespace kirvane
