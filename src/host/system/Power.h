#pragma once
#include <optional>

namespace kirvane {

struct PowerInfo {
  static PowerInfo now();
  const char* state;                    // "unknown", "battery", "nobattery", "charging" or "charged"
  std::optional<int> percent, seconds;  // what is left
};

}  // namespace kirvane
