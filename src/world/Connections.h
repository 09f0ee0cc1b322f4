#pragma once
#include <vector>

#include "map/Map.h"

namespace kirvane {

// How outdoor maps lie against one another, so that the player walks from one into the next.
class Connections {
 public:
  struct Neighbor {
    std::string id;
    Cell corner;  // its top left cell, in cells of the map in the middle
  };
  static std::optional<Neighbor> at(const Table& maps, const Table& def, Direction side);
  // The maps that are at most `constants.world.neighborHops` connections away, the nearest first.
  static std::vector<Neighbor> around(const Table& data, const Map& map);
  static std::vector<Neighbor> around(const Table& maps, const std::string& id, int hops);  // `maps` has them by id

  struct Landing {
    std::string id;
    Cell cell;
  };
  // What a cell beyond the map's edge is on the map that lies there; none where no map does.
  static std::optional<Landing> beyond(const Table& data, const Map& map, Cell cell);
  static std::optional<Landing> beyond(const Table& maps, const std::string& id, Cell cell);
};

}  // namespace kirvane
