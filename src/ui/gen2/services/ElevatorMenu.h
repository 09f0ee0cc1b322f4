#pragma once
#include "ui/gen2/talk/Conversation.h"

namespace kirvane::gen2 {

// Asks for a floor. Options: `floors` of {destMap, floorId}, `currentMap`, which is that of the floor where the cabin
// stands, and onDone(row), with nothing after B and for that floor.
class ElevatorMenu : public Conversation {
 public:
  ElevatorMenu(Game& game, const Table& options) : Conversation(game, options, "onDone"_n) {}
  void draw() override;

 private:
  Value converse(Dialogue& then) override;
  ListOf<Table> floors() const { return ListOf<Table>(get("floors"_n)); }
  int current() const;  // its row; 0 when it is not listed
  std::string nameOf(const Table& floor) const;
};

}  // namespace kirvane::gen2
