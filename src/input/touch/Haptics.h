#pragma once
#include <string>

namespace kirvane {

class Value;

// How long the device shakes when a finger presses a button. Each takes the option `haptics` as it is stored.
class Haptics {
 public:
  static std::string normalizeHaptics(const Value& level);  // "off", "light", "normal" or "strong"
  static std::string hapticLabel(const Value& level);
  static std::string cycleHaptics(const Value& level, int direction = 1);
  static bool buzz(const Value& level);  // false when it is off, or the device can't
};

}  // namespace kirvane
