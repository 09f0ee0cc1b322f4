#pragma once
#include <map>
#include <vector>

#include "online/client/VisibleLocation.h"

namespace kirvane::online {

struct OutsidePoint : Cell {
  std::string zone;
  bool operator==(const OutsidePoint&) const = default;
};
// Where a blackout leads, and the way out from there.
struct HealPoint : OutsidePoint {
  Direction facing = Direction::down;
  std::optional<OutsidePoint> lastOutside;
  bool operator==(const HealPoint&) const = default;
};

// Where the server has put the player for good. Results carry it whose effect outlasts the snapshots.
struct PlayerLocation : VisibleLocation {
  Tick serverTick = 0;
  int repelSteps = 0;
  std::optional<OutsidePoint> lastOutside;
  std::optional<HealPoint> lastHeal;
  std::vector<std::string> visitedZones;
  std::map<std::string, bool> fieldStoryFlags;
  std::optional<int64_t> daycareRevision;
  int daycareSteps = 0;

  const VisibleLocation& visible() const { return *this; }
};

PlayerLocation validatePlayerLocation(const Value& record);

}  // namespace kirvane::online
