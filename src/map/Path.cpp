/*
 * A breadth-first search in which one list is both the queue and the record of how each cell was
 * reached.
 */
#include "map/Path.h"

#include <algorithm>
#include <set>

#include "map/Collision.h"

namespace kirvane {

std::optional<std::vector<Direction>> findPath(const Map& map, const Table& entities, const Entity& walker, Cell goal) {
  struct Reached {
    Cell cell;
    size_t from;  // its place in the list
    Direction by;
  };
  const Cell start = walker.destination();
  std::vector<Reached> reached{{start}};
  std::set<std::pair<int, int>> seen{{start.x, start.y}};
  size_t at = 0;
  for (; at < reached.size() && reached[at].cell != goal; at++) {
    for (Direction way : {Direction::up, Direction::down, Direction::left, Direction::right}) {
      const Cell next = reached[at].cell.toward(way);
      // Marked at first sight, even if blocked, so a cell is tested once.
      if (!map.inBounds(next) || !seen.emplace(next.x, next.y).second) continue;
      // The goal skips both tests, so a path may end at a wall or a person.
      if (next == goal || (map.isWalkableCell(next) && Collision::occupied(entities, next, walker).absent()))
        reached.push_back({next, at, way});
    }
  }
  if (at == reached.size()) return std::nullopt;
  std::vector<Direction> path;
  // Entry 0 is the start, so a walker already at the goal gets an empty path, not none.
  for (; at != 0; at = reached[at].from) path.push_back(reached[at].by);
  std::ranges::reverse(path);
  return path;
}

}  // namespace kirvane
