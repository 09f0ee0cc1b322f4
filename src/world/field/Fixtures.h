#pragma once
#include "core/Cell.h"

namespace kirvane {

class OverworldController;

// What is built into some maps and answers A without being a sign. Each `try` is true when this cell has one.
class Fixtures {
 public:
  static bool tryAt(OverworldController& world, Cell cell);
  static bool tryGymStatue(OverworldController& world, Cell cell);
  static void stampClosedDoors(OverworldController& world);  // on arrival: the card doors, as the save has them

 private:
  static bool tryCardKeyDoor(OverworldController& world, Cell cell);
  static bool tryTrashCan(OverworldController& world, Cell cell);
  static bool tryTavishsComputer(OverworldController& world, Cell cell);
};

}  // namespace kirvane
