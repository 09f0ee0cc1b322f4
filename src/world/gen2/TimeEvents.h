#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What the passing of real time does on the map: the contest's end, the new day, the light, and who is out at this
// hour.
class TimeEvents {
 public:
  explicit TimeEvents(World& world) : world_(world) {}
  void update();

 private:
  World& world_;
  std::optional<int64_t> second_;
  std::optional<int> hour_;
};

}  // namespace kirvane::gen2
