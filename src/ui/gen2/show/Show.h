#pragma once
#include "ui/gen2/scenes/ScriptedPage.h"

namespace kirvane::gen2 {

// A scripted page that moves by its count of frames, fades and waits for the player.
class Show : public ScriptedPage {
 protected:
  using ScriptedPage::ScriptedPage;
  virtual void perform() = 0;
  virtual void eachFrame() {}

  int frame() const { return frame_; }
  void waitForPress() {
    until([this] { return pressedAOrB(); });
  }
  // A shade at a time: see Faded.
  void fade(int& shades, int to) {
    constexpr int FRAMES_PER_SHADE = 6;
    for (; shades != to; shades += to > shades ? 1 : -1) pause(FRAMES_PER_SHADE);
  }

 private:
  Value run() final {
    perform();
    return {};
  }
  void advance() final {
    eachFrame();
    frame_++;
  }

  int frame_ = 0;
};

}  // namespace kirvane::gen2
