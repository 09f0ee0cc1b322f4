#pragma once
#include <vector>

#include "map/Entity.h"
#include "map/Map.h"

namespace kirvane {

// A shortest way for someone to a cell, around walls and everyone else; the goal itself may be anything. Of two such
// ways it is the one that turns up, down, left, right in this order of liking. None when there is no way.
std::optional<std::vector<Direction>> findPath(const Map& map, const Table& entities, const Entity& walker, Cell goal);

}  // namespace kirvane
