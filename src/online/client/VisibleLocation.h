#pragma once
#include "online/protocol/Snapshot.h"

namespace kirvane::online {

enum class TravelMode { walk, surf, bike };

// Where a player stands, for all to see.
struct VisibleLocation {
  std::string world, zone, shard;
  Cell cell;
  Direction facing = Direction::down;
  TravelMode travelMode = TravelMode::walk;
  bool operator==(const VisibleLocation&) const = default;

  static VisibleLocation of(const PlayerState& player, const Snapshot& snapshot);
};

// The server's cells are only small enough to reckon with. False for a map that the dataset lacks, too.
bool liesOnMap(const Table& data, const std::string& mapId, Cell cell);

}  // namespace kirvane::online
