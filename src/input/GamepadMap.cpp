/*
 * Holds the fixed tables that lead from a controller's named or numbered buttons to those of the
 * handheld, and the small translations around them. One flag, set at construction, chooses between
 * the tables of the console host and those of other hosts. Hat directions, numbers in option names
 * and the test for a motion sensor do not depend on it.
 */
#include "input/GamepadMap.h"

#include <charconv>

#include "base/text/Ascii.h"
#include "host/Environment.h"

namespace kirvane {

namespace {

// Only the two face buttons differ between hosts. `south` is what the name "a" presses, `east`
// what "b" presses.
NamedBindings withFaceButtons(Button south, Button east) {
  return {{"dpup", Button::up},
          {"dpdown", Button::down},
          {"dpleft", Button::left},
          {"dpright", Button::right},
          {"a", south},
          {"b", east},
          {"start", Button::start},
          {"back", Button::select}};
}

const NamedBindings DEFAULT_GAMEPAD_BINDINGS = withFaceButtons(Button::a, Button::b);
const NamedBindings NX_GAMEPAD_BINDINGS = withFaceButtons(Button::b, Button::a);
// Two numbers may lead to one button: 7 and 9 are both SELECT, 8 and 10 both START.
const RawBindings RAW_BUTTON_BINDINGS{{1, Button::a},     {2, Button::b},      {7, Button::select},
                                      {8, Button::start}, {9, Button::select}, {10, Button::start}};
const RawBindings NX_RAW_BUTTON_BINDINGS{{1, Button::b}, {2, Button::a}, {9, Button::select}, {10, Button::start}};
// The console host's buttons have these names too.
const std::map<int, std::string> RAW_TO_GAMEPAD_BUTTON{{1, "a"},     {2, "b"},    {7, "back"},
                                                       {8, "start"}, {9, "back"}, {10, "start"}};
const std::map<std::string, std::string> NX_LAUNCHER_BUTTONS{{"a", "b"}, {"b", "a"}, {"x", "y"}, {"y", "x"}};

// Copies the value out, so the answer does not depend on the map. Named bindings compare with
// `std::less<>`, which lets a string_view be looked up without building a string.
template <class Map, class Key>
std::optional<typename Map::mapped_type> entry(const Map& map, const Key& key) {
  auto found = map.find(key);
  if (found == map.end()) return std::nullopt;
  return found->second;
}

}  // namespace

// As a string_view the name is compared by its text, not by its address.
GamepadMap::GamepadMap() : consoleHost_(std::string_view(operatingSystem()) == "NX") {}

const NamedBindings& GamepadMap::gamepadBindings() const {
  return consoleHost_ ? NX_GAMEPAD_BINDINGS : DEFAULT_GAMEPAD_BINDINGS;
}

const RawBindings& GamepadMap::rawBindings() const {
  return consoleHost_ ? NX_RAW_BUTTON_BINDINGS : RAW_BUTTON_BINDINGS;
}

std::optional<Button> GamepadMap::mapGamepadButton(std::string_view button) const {
  return entry(gamepadBindings(), button);
}

std::optional<std::string> GamepadMap::mapRawToGamepadButton(int index) const {
  return entry(RAW_TO_GAMEPAD_BUTTON, index);
}

std::optional<int> GamepadMap::numberIn(std::string_view name) {
  // A name without this prefix is a named button, as "start" is.
  if (!name.starts_with("joy")) return std::nullopt;
  int number = 0;
  auto [end, failure] = std::from_chars(name.data() + 3, name.data() + name.size(), number);
  // The whole rest must be the number: "joy12" gives 12, while "joy", "joystick" and "joy3x" give
  // none.
  if (failure != std::errc() || end != name.data() + name.size()) return std::nullopt;
  return number;
}

std::vector<Button> GamepadMap::buttonsOfHat(std::string_view direction) {
  std::vector<Button> buttons;
  // The initials u, d, l and r differ, so one letter finds one button. "lu" gives up and then
  // left, in the order of this loop; "c" gives an empty list.
  for (const Button way : {Button::up, Button::down, Button::left, Button::right})
    if (direction.find(buttonName(way)[0]) != direction.npos) buttons.push_back(way);
  return buttons;
}

std::string GamepadMap::mapLauncherButton(const std::string& button) const {
  // Comes before the question of the host, so "back" is "select" on both.
  if (button == "back") return "select";
  return consoleHost_ ? entry(NX_LAUNCHER_BUTTONS, button).value_or(button) : button;
}

std::optional<std::string> GamepadMap::displayChordDigit(std::string_view button) const {
  if (button == "y") return "5";
  if (button == "x") return "6";
  if (button == "leftshoulder") return "7";
  // A and B go by their role, the others by their name. On the console host "a" is Button::b and
  // gives "3", elsewhere it gives "2".
  if (mapGamepadButton(button) == Button::a) return "2";
  if (mapGamepadButton(button) == Button::b) return "3";
  return std::nullopt;
}

bool GamepadMap::isAccelerometer(std::string deviceName) {
  // Lowered first, so the spelling of the device's name does not matter.
  return lowerCase(deviceName).find("accelerometer") != std::string::npos;
}

}  // namespace kirvane
