#pragma once
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "battle/queue/QueueRunner.h"
#include "render/color/PaletteFX.h"
#include "support/BattleTest.h"

namespace kirvane {

// A battle without rules, whose steps are taken by hand.
class PictureTest : public BattleTest {
 protected:
  ~PictureTest() override {
    game.stack().clear();
    PaletteFX::applyOptions({});
  }

  BattleEffects& effects() { return battle->presentation().effects(); }
  const BattleLayout& layout() { return battle->presentation().layout(); }

  // One step; false once its queue has drained.
  bool present() {
    battle->tickFx();
    return battle->runner().updateQueue();
  }
  void tick(int steps) {
    for (int step = 0; step < steps; step++) battle->tickFx();
  }
};

}  // namespace kirvane
