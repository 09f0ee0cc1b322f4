#pragma once
#include "app/game/Hotkeys.h"

namespace kirvane::gen2 {

class Game2;

// The second generation's hotkeys change speed, colours and tilt at any moment, the opening included.
class Gen2Hotkeys : public Hotkeys {
 public:
  explicit Gen2Hotkeys(Game2& game);

  void turnWheel(int delta) override;  // the zoom that it gives is not stored
  void cycleSpeed(int direction) override;
  Gate pipelineGate() const override;

 private:
  bool counts(const std::string& key) const override;
  bool maySaveNow() const override;
  void quickLoad() override;
  void cycleColors() override;
  void cycleTilt() override;

  Game2& game_;
};

}  // namespace kirvane::gen2
