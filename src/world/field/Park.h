#pragma once
#include "base/Value.h"

namespace kirvane {

class OverworldController;

// A paid visit to the wild park, from the gate's door on. The gate itself is a map's script.
class Park {
 public:
  static Table visit(const OverworldController& world);  // the save's {balls, steps}; absent outside the park
  static bool isUsedUp(const Table& visit);
  static std::string announcement(const Table& data);
  static void showOut(OverworldController& world);  // to the gate's counter
};

}  // namespace kirvane
