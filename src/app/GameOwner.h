#pragma once
#include "core/Game.h"

namespace kirvane {

// A game of either generation, as the shell drives it. Between `load` and `reset` the shell calls it through its face,
// where mods may have wrapped what it does: update, draw, and an operation for each kind of event (app/GameEvents.h).
class GameOwner : public Game {
 public:
  virtual void load(const Table& data) = 0;  // once; fills that record with the dataset. Raises what stops the boot.
  virtual void reset() = 0;                  // also after a load that failed

 protected:
  using Game::Game;
};

}  // namespace kirvane
