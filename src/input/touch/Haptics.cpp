/*
 * Maps a stored haptics option to one row of a fixed table, from which come its name, its label,
 * the next choice and the length of the shake.
 */
#include "input/touch/Haptics.h"

#include "base/text/Ascii.h"
#include "core/Ladder.h"
#include "host/system/NativeHost.h"

namespace kirvane {

namespace {

struct HapticLevel {
  const char *name, *olderName;
  double seconds;
};
constexpr HapticLevel HAPTICS[] = {
    {"off", "off", 0}, {"light", "physical", 0.012}, {"normal", "medium", 0.025}, {"strong", "heavy", 0.045}};
constexpr int HAPTIC_COUNT = std::size(HAPTICS), HAPTIC_DEFAULT = 1;

// Older names still match, so `heavy` is read as `strong`, and text that matches neither column
// falls back to `light`.
int hapticPlace(const Value& level) {
  for (int place = 0; place < HAPTIC_COUNT; place++)
    if (level.text() == HAPTICS[place].name || level.text() == HAPTICS[place].olderName) return place;
  return HAPTIC_DEFAULT;
}

}  // namespace

std::string Haptics::normalizeHaptics(const Value& level) {
  return HAPTICS[hapticPlace(level)].name;
}

std::string Haptics::hapticLabel(const Value& level) {
  return upperCase(normalizeHaptics(level));
}

std::string Haptics::cycleHaptics(const Value& level, int direction) {
  return HAPTICS[stepAround(hapticPlace(level), direction, HAPTIC_COUNT)].name;
}

// True means that the host was asked to shake, even if that threw.
bool Haptics::buzz(const Value& level) {
  const double seconds = HAPTICS[hapticPlace(level)].seconds;
  if (seconds == 0 || !nativeHost().vibrate) return false;
  try {
    nativeHost().vibrate(seconds);
  } catch (const std::exception&) {
    // The button counts all the same.
  }
  return true;
}

}  // namespace kirvane
