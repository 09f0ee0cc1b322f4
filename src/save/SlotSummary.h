#pragma once
#include "base/Value.h"

namespace kirvane {

// What a slot's card tells of a save of either generation, without any dataset.
struct SlotSummary {
  std::optional<std::string> name;
  int badges = 0;
  double secondsPlayed = 0;
  std::string timeText;  // "0:00" or "112:05"
  int dexCount = 0;

  static SlotSummary of(const Table& save);
};

}  // namespace kirvane
