#pragma once
#include <map>
#include <string>
#include <vector>

#include "input/Button.h"

namespace kirvane {

class Joystick;

using NamedBindings = std::map<std::string, Button, std::less<>>;
using RawBindings = std::map<int, Button>;

// Which button of a controller is which button of the handheld. On the console host the two face buttons swap roles;
// `GamepadMap()` answers for the host we run on.
class GamepadMap {
 public:
  GamepadMap();
  explicit GamepadMap(bool consoleHost) : consoleHost_(consoleHost) {}

  const NamedBindings& gamepadBindings() const;
  const RawBindings& rawBindings() const;
  std::optional<Button> mapGamepadButton(std::string_view button) const;
  // The name that this numbered button would have on a gamepad, before the swap.
  std::optional<std::string> mapRawToGamepadButton(int index) const;
  static std::vector<Button> buttonsOfHat(
      std::string_view direction);  // "c", or up to two of the letters u, d, l and r
  std::string mapLauncherButton(const std::string& button) const;
  // "joy3" is how the options name the third button of a controller without names for them.
  static std::optional<int> numberIn(std::string_view name);
  // The key that this button stands for while SELECT is held.
  std::optional<std::string> displayChordDigit(std::string_view button) const;

  // A gamepad reports each press a second time by number, and that one must not count.
  static bool ignoreRawForJoystick(const Joystick& joystick);
  // Phones list their motion sensor among the controllers.
  static bool isAccelerometer(const Joystick& joystick);
  static bool isAccelerometer(std::string deviceName);
  static bool countsByNumber(const Joystick& joystick);  // it is neither

 private:
  bool consoleHost_;
};

}  // namespace kirvane
