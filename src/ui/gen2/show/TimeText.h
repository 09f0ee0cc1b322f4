#pragma once
#include "core/Strings.h"

namespace kirvane::gen2 {

// A time of day as the game's clocks show it.
inline std::string timeText(int hour, int minute) {
  return Strings::get(hour < 12 ? "%d:%02d AM" : "%d:%02d PM", (hour + 11) % 12 + 1, minute);
}

}  // namespace kirvane::gen2
