/*
 * Cuts a player's state down to what others may see of their place, and tests whether a cell lies
 * inside a map.
 */
#include "online/client/VisibleLocation.h"

#include "core/Data.h"
#include "map/Map.h"

namespace kirvane::online {

VisibleLocation VisibleLocation::of(const PlayerState& player, const Snapshot& snapshot) {
  // Surfing outranks the bike if both are set.
  return {snapshot.world, snapshot.zone,
          snapshot.shard, {static_cast<int>(player.x), static_cast<int>(player.y)},
          player.facing,  player.surfing ? TravelMode::surf : player.onBike ? TravelMode::bike : TravelMode::walk};
}

bool liesOnMap(const Table& data, const std::string& mapId, Cell cell) {
  const Cell size = Map::sizeOf(Data(data).maps().table(Value(mapId)));
  // Cells count from zero: 20 wide allows x from 0 to 19.
  return cell.x >= 0 && cell.y >= 0 && cell.x < size.x && cell.y < size.y;
}

}  // namespace kirvane::online
