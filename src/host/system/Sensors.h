#pragma once
#include <array>
#include <optional>

namespace kirvane {

// How the device is held and moved. Main thread only.
class Sensors {
 public:
  enum class Kind { accelerometer, gyroscope };  // in metres a second squared, with gravity; in radians a second
  enum class Held { portrait, portraitFlipped, landscape, landscapeFlipped };
  using Reading = std::array<float, 3>;

  // The first two are along the screen as it is shown now, the third stands on it. All zero without such a sensor.
  static Reading read(Kind kind);

  // For harnesses without the hardware. None asks the device again.
  static void setOverride(Kind kind, std::optional<Reading> reading);
  static void setOrientationOverride(std::optional<Held> held);
  static void clearOverrides();
};

// Tells a phone which ways its screen may turn, in the names of its window system; none means all.
void hintOrientations(const char* names);

}  // namespace kirvane
