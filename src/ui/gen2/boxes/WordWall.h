#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// The word on a wall of the ruins, in the shapes of the letter species, until A or B. Options: `wall` and `onClose`.
// It leaves the stack by itself.
class WordWall : public Panel {
 public:
  static Table wallFor(const Table& data, int number);  // absent when the cartridge has no such wall
  WordWall(Game& game, const Table& options) : Panel(game, options) {}
  void update(double) override;
  void draw() override;
};

}  // namespace kirvane::gen2
