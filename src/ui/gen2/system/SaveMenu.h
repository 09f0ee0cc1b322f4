#pragma once
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// Shows the game's card and asks whether to save it, and once more where it would replace another game. Its options are
// `save`, `writer()`, which answers whether the game was written, and `onDone()`, which comes however it ended.
class SaveMenu : public Panel {
 public:
  SaveMenu(Game& game, const Table& options) : Panel(game, options) {}
  void update(double) override;
  void draw() override;

 private:
  bool begun_ = false;
};

}  // namespace kirvane::gen2
