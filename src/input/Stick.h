#pragma once
#include <optional>
#include <string_view>

#include "input/Button.h"

namespace kirvane {

// A controller's left stick as a cross, which holds one direction at most.
struct Stick {
  static constexpr double ON = 0.5, OFF = 0.3;  // in between, it keeps the direction that it has

  void tilt(std::string_view axis, double value);  // "leftx" or "lefty"; others do nothing
  static constexpr std::string_view axisNumbered(int number) {
    return number == 1 ? "leftx" : number == 2 ? "lefty" : "";
  }

  double x = 0, y = 0;
  std::optional<Button> held{};
};

}  // namespace kirvane
