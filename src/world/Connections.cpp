/*
 * Lays maps out on one grid of cells. A connection in a map's definition names the map on that
 * side, and the sizes of the two and the offset give the corner of the other. Adding such corners
 * from map to map yields the surroundings of a map; subtracting one turns a cell past the edge
 * into a cell of the map there. Nothing is kept between calls.
 */
#include "world/Connections.h"

#include <algorithm>

#include "core/Data.h"
#include "core/FieldDefaults.h"

namespace kirvane {

namespace {

Table defOf(const Table& maps, const std::string& id) {
  return maps.table(Value(id));
}

bool liesOn(const Table& def, Cell cell) {
  const Cell size = Map::sizeOf(def);
  return cell.x >= 0 && cell.y >= 0 && cell.x < size.x && cell.y < size.y;
}

}  // namespace

std::optional<Connections::Neighbor> Connections::at(const Table& maps, const Table& def, Direction side) {
  const Table connection = Map::connection(def, side);
  const std::string id = connection.get("mapId"_n).text(connection.get("map"_n).text());
  const Table other = defOf(maps, id);
  if (other.absent()) return std::nullopt;
  const int offset = Cell::from(connection.get("offset"_n), 0).x * Map::BLOCK_CELLS;
  switch (side) {
    case Direction::up:
      return {{id, {offset, -Map::sizeOf(other).y}}};
    case Direction::down:
      return {{id, {offset, Map::sizeOf(def).y}}};
    case Direction::left:
      return {{id, {-Map::sizeOf(other).x, offset}}};
    default:
      return {{id, {Map::sizeOf(def).x, offset}}};
  }
}

std::vector<Connections::Neighbor> Connections::around(const Table& data, const Map& map) {
  return around(Data(data).maps(), map.id(), FieldDefaults::world(data, "neighborHops"_n).integer());
}

std::vector<Connections::Neighbor> Connections::around(const Table& maps, const std::string& id, int hops) {
  std::vector<Neighbor> found{{id, {}}};
  size_t next = 0;
  // Each round looks at one ring of maps and appends the next ring behind it. `ringEnd` is taken
  // beforehand, so maps found in this round wait for the next hop.
  for (; hops > 0 && next < found.size(); hops--) {
    for (const size_t ringEnd = found.size(); next < ringEnd; next++) {
      const Neighbor from = found[next];
      for (Direction side : DIRECTIONS) {
        const auto other = at(maps, defOf(maps, from.id), side);
        // A map that is reached twice keeps its first corner, and the one in the middle counts as
        // found.
        if (!other || std::ranges::count(found, other->id, &Neighbor::id)) continue;
        found.push_back({other->id, Cell::from(from.corner.x + other->corner.x, from.corner.y + other->corner.y)});
      }
    }
  }
  found.erase(found.begin());
  return found;
}

std::optional<Connections::Landing> Connections::beyond(const Table& data, const Map& map, Cell cell) {
  return beyond(Data(data).maps(), map.id(), cell);
}

std::optional<Connections::Landing> Connections::beyond(const Table& maps, const std::string& id, Cell cell) {
  const Table def = defOf(maps, id);
  if (liesOn(def, cell)) return std::nullopt;
  for (Direction side : DIRECTIONS) {
    const auto other = at(maps, def, side);
    if (!other) continue;
    // With a corner of {0, -36}, the cell {5, -1} becomes {5, 35}, the bottom row of a map 36
    // cells high.
    const Cell there{cell.x - other->corner.x, cell.y - other->corner.y};
    if (liesOn(defOf(maps, other->id), there)) return {{other->id, there}};
  }
  return std::nullopt;
}

}  // namespace kirvane
