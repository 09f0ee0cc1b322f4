#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What answers A: someone or something that stands before the player, else an event of the map there, else the cell.
class Presses {
 public:
  explicit Presses(World& world) : world_(world) {}
  bool interactBody();  // true when anything has answered
  bool talkTo(const Npc& npc);

  // The map's hidden items that are still there.
  std::vector<BgEvent> unfoundItems() const;

 private:
  Npc facedObject() const;
  bool pickUp(const Value& item, int quantity, const Table& rowThatTakesIt);
  bool answers(const BgEvent& event) const;
  bool readBackground(Cell cell);
  bool useCell(Cell cell);

  World& world_;
};

}  // namespace kirvane::gen2
