#pragma once
#include "kirvane/Monster.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The window with a monster's stats after a level-up. A or B closes it, and then `onDone` is called.
class StatBox : public Widget {
 public:
  StatBox(Game& game, const Monster& monster, const Value& onDone = {});
  void update(double) override;
  void draw() override;
};

}  // namespace kirvane
