#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace kirvane {

// What a tier allows of the drawing that the game can do without.
struct PerformanceCaps {
  bool tilt = true;
  bool survey = true;                  // zooming out
  std::optional<double> shaderfx = 1;  // the resolution of shader presets; none forbids them
  std::optional<int> fpsMax;
};

// The option "performance", in the shape of those in DisplayOptions.h. A tier limits only live values, so the player's
// own come back when it is raised.
class Performance {
 public:
  static constexpr std::array<std::string_view, 4> TIERS{"auto", "high", "balanced", "low"};
  struct Device {
    std::string_view system;
    bool arm = false;
    int processors = 0;  // 0 when that is not known
  };
  static Device thisDevice();
  static std::string_view detect(const Device& device = thisDevice());

  static std::string_view normalize(const Value& stored);
  static std::string_view resolve(const Value& stored);  // never "auto"
  static std::string label(const Value& stored);
  static std::string_view cycle(const Value& stored, int direction = 1);
  static PerformanceCaps caps(const Value& stored);
  static std::string_view tier();

  static PerformanceCaps applyOptions(const Table& options);
  // Holds tilt, zoom, shader presets and the frame cap to them: last, when every other option is live.
  static void enforce(const PerformanceCaps& caps);
};

}  // namespace kirvane
