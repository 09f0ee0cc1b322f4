#pragma once
#include "display/transitions/TransitionScreen.h"

namespace kirvane {

class Overworld;

// The veil that a script draws over the map, and under which it goes on: it stays until the script takes it away, or
// ends. Its fields are `alpha`, `color` ("black" or "white") and, while it changes, `ramp`.
class FadeOverlay : public TransitionScreen {
 public:
  FadeOverlay(const Game& game, const Overworld& overworld);
  static int defaultFrames(std::string_view color);

  void ramp(double toAlpha, const std::string& color, double frames, const Function& onDone);
  void update(double) override;
  void draw() override;
  void exit() override;

 private:
  Overworld* overworld() const;
  void advanceRamp(Table ramp);
};

}  // namespace kirvane
