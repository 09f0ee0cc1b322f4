#pragma once
#include "core/Cell.h"

namespace kirvane {

class OverworldController;

// The slot machines of a map: the cells {x, y} that the dataset's `field.slotMachines` lists under its id. The one
// whose place in that list is the overworld's `luckySlot` has the better odds.
struct SlotSeats {
  static bool tryAt(OverworldController& world, Cell cell);  // true when one stands there
};

}  // namespace kirvane
