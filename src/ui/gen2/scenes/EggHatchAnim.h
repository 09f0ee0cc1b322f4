#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/scenes/ScriptedPage.h"

namespace kirvane::gen2 {

// An egg rocks, cracks and bursts, and the player may name `mon`, which has come out of it.
class EggHatchAnim : public ScriptedPage {
 public:
  EggHatchAnim(Game& game, const Table& options);
  void draw() override;

 private:
  Value run() override;
  void advance() override { hatchling_.update(); }
  void drawShell() const;

  Monster mon_;
  MonPicture egg_, hatchling_;
  int lean_ = 0, cracks_ = 0;
  std::optional<int> sinceBurst_;
};

}  // namespace kirvane::gen2
