#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// The player's money, their coins or both, in the top right corner. It follows the save while a script spends them.
class FundsBox : public Overlay {
 public:
  FundsBox(Game& game, bool money, bool coins);
  void draw() override;
};

}  // namespace kirvane::gen2
