#include "world/Connections.h"

#include <algorithm>

#include "core/Data.h"
#include "core/FieldDefaults.h"

namespace kirvane {

namespace {

Table defOf(const Table& data, const std::string& id) {
  return Data(data).maps().table(Value(id));
}

std::optional<Connections::Neighbor> neighborAt(const Table& data, const Table& def, Direction side) {
  const Table connection = Map::connection(def, side);
  const std::string id = connection.get("map"_n).text();
  const Table other = defOf(data, id);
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

}  // namespace

std::vector<Connections::Neighbor> Connections::around(const Table& data, const Map& map) {
  std::vector<Neighbor> found{{map.id(), {}}};
  size_t next = 0;
  for (int hops = FieldDefaults::world(data, "neighborHops"_n).integer(); hops > 0 && next < found.size(); hops--) {
    for (const size_t ringEnd = found.size(); next < ringEnd; next++) {
      const Neighbor from = found[next];
      for (Direction side : DIRECTIONS) {
        const auto other = neighborAt(data, defOf(data, from.id), side);
        if (!other || std::ranges::count(found, other->id, &Neighbor::id)) continue;
        found.push_back({other->id, Cell::from(from.corner.x + other->corner.x, from.corner.y + other->corner.y)});
      }
    }
  }
  found.erase(found.begin());
  return found;
}

std::optional<Connections::Landing> Connections::beyond(const Table& data, const Map& map, Cell cell) {
  if (map.inBounds(cell)) return std::nullopt;
  for (Direction side : DIRECTIONS) {
    const auto other = neighborAt(data, map.def(), side);
    if (!other) continue;
    const Cell there{cell.x - other->corner.x, cell.y - other->corner.y}, size = Map::sizeOf(defOf(data, other->id));
    if (there.x >= 0 && there.y >= 0 && there.x < size.x && there.y < size.y) return {{other->id, there}};
  }
  return std::nullopt;
}

}  // namespace kirvane
