#pragma once
#include "app/game/Notice.h"
#include "app/gen1/Frame.h"
#include "battle/BattleTest.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "battle/queue/QueueRunner.h"
#include "render/color/PaletteFX.h"
#include "world/OverworldController.h"

namespace kirvane {

// A battle as the game's own frame shows it.
class PictureTest : public BattleTest {
 protected:
  PictureTest() { game.use(world, world.face()); }
  ~PictureTest() override {
    game.stack().clear();
    PaletteFX::applyOptions({});
  }

  BattleEffects& effects() { return battle->presentation().effects(); }
  const BattleLayout& layout() { return battle->presentation().layout(); }
  void options(const std::string& fields) {
    for (const auto& [key, value] : record(fields).entries()) game.options().set(key, value);
  }

  // One step of a battle without rules; false once its queue has drained.
  bool present() {
    battle->tickFx();
    return battle->runner().updateQueue();
  }
  void tick(int steps) {
    for (int step = 0; step < steps; step++) battle->tickFx();
  }

  PixelData shot(Size window) {
    return TestWindow::frame(window, [&] { drawFrame(game, Notice()); });
  }
  PixelData shot() { return shot(layout().uiSize()); }

  OverworldController world{game};
};

}  // namespace kirvane
