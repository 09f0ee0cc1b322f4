#pragma once
#include "base/Record.h"
#include "map/Map.h"

namespace kirvane {

class OverworldController;

// The cruise ship as she leaves the dock: the overworld's `shipAnim`. She is taken off the map at once, and drawn from
// a copy of her blocks until the player has left.
class Departure : public Record {
 public:
  using Record::Record;
  static constexpr Cell FIRST_BLOCK{5, 1}, SIZE_IN_BLOCKS{4, 2};
  static constexpr int DOCK_SHIP_BLOCKS[] = {1, 13};  // of the empty berth, row by row: the quay's edge, and water

  static void start(OverworldController& world, const Function& onDone);  // which comes when she has cleared her width
  static void advance(const Table& overworld);
  // Writes her berth into the loaded map, and so into the dataset, which keeps her blocks for as long as she is away.
  static void setMoored(Map dock, bool moored);

  Map ship() const { return Map(get("map"_n)); }
  int sailed() const;  // pixels to the west
};

}  // namespace kirvane
