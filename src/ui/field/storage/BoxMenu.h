#pragma once
#include "ui/widgets/Menu.h"

namespace kirvane {

// The computer's storage for monsters: withdraws from the active box, deposits into it, releases from it, and makes
// another box the active one, which saves the game. The third edition also prints the box's list. All of it is silent.
class BoxMenu : public Menu {
 public:
  explicit BoxMenu(Game& game);
  void draw() override;
};

}  // namespace kirvane
