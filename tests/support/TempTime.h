#pragma once
#include "core/gen2/HostTime.h"

namespace kirvane {

// Stops the time that the second generation's rules see, until the test ends. Move it with HostTime::set or pass.
class TempTime {
 public:
  // Without a moment it is Monday, 1 January 2024, at noon.
  explicit TempTime(int64_t seconds = gen2::HostTime::at(2024, 1, 1, 12)) { gen2::HostTime::set(seconds); }
  ~TempTime() { gen2::HostTime::release(); }
  TempTime(const TempTime&) = delete;
};

}  // namespace kirvane
