#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// Over the map, out to the window's edges: three flashes, a wipe, a moment of black. Its options are a WipeSetting.
class BattleTransition : public Panel {
 public:
  BattleTransition(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  std::string style_;
  int steps_ = 0;
};

}  // namespace kirvane::gen2
