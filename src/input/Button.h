#pragma once
#include <optional>
#include <string_view>

namespace kirvane {

// The eight buttons of the handheld: all that the game's logic knows of keyboards, gamepads and fingers.
enum class Button { up, down, left, right, a, b, start, select };

inline constexpr Button BUTTONS[] = {Button::up, Button::down, Button::left,  Button::right,
                                     Button::a,  Button::b,    Button::start, Button::select};

// As options and mods spell it.
constexpr const char* buttonName(Button button) {
  constexpr const char* NAMES[] = {"up", "down", "left", "right", "a", "b", "start", "select"};
  return NAMES[static_cast<int>(button)];
}

constexpr const char* forMods(Button button) {
  return buttonName(button);
}

constexpr std::optional<Button> buttonNamed(std::string_view name) {
  for (Button button : BUTTONS)
    if (name == buttonName(button)) return button;
  return std::nullopt;
}

}  // namespace kirvane
