#pragma once
#include <array>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace kirvane {

// The option "orientation", in the shape of those in DisplayOptions.h: which ways a phone's screen may turn.
class Orientation {
 public:
  static constexpr std::array<std::string_view, 4> MODES{"auto", "portrait", "landscape", "reverseLandscape"};
  static std::string_view normalize(const Value& stored);
  static std::string modeLabel(const Value& stored);
  static std::string_view cycle(const Value& stored, int direction = 1);
  // On phones, but not in a headset: its surface is fixed, and a turn could black it out.
  static bool canTurn();
  static bool apply(const Value& stored);  // true when the request has landed
  static bool applyOptions(const Table& options) { return apply(options.get("orientation"_n)); }
};

}  // namespace kirvane
