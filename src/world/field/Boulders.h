#pragma once
#include "map/Entity.h"

namespace kirvane {

class OverworldController;

// STRENGTH, which lasts as the overworld's `strengthActive` until the map is left, and the boulders that it moves.
class Boulders {
 public:
  explicit Boulders(OverworldController& world) : world_(world) {}

  void useStrength(const Table& member, const Function& onDone);
  Entity pushableAtCell(Cell cell) const;
  bool checkBoulderPush(Direction direction);   // true when the one ahead sets out
  bool boulderIntoHole(const Entity& boulder);  // true when it has dropped to the floor below
  void startDustAnim(Cell cell, const Function& onDone);

 private:
  OverworldController& world_;
};

}  // namespace kirvane
