#pragma once
#include "display/transitions/TransitionScreen.h"

namespace kirvane {

struct FadeOptions {
  Color color = BLACK;
  std::optional<int> frames, framesIn;  // steps out and back in
};

struct BattleReturnOptions {
  std::optional<int> hold, frames;
  bool instant = false;  // no fade after the hold, for a dark map
};

// Holds the screen white for a moment.
class WhiteFlash : public TransitionScreen {
 public:
  WhiteFlash(const Game& game, std::optional<int> frames, const Function& onDone);
  void update(double) override;
  void draw() override;
};

// Back from a battle: white, and then the map in three shades.
class BattleReturn : public TransitionScreen {
 public:
  BattleReturn(const Game& game, const Function& onDone, const BattleReturnOptions& options);
  void update(double) override;
  void draw() override;
  double alpha() const;
};

// Fades out in whole shades, calls `onMidpoint`, and fades back in. A warp doesn't fade in: it has left the stack when
// the midpoint comes. Callbacks may be absent. The caller pushes what these functions make.
class Transition : public TransitionScreen {
 public:
  static constexpr int FADE_STEP_FRAMES = 8, FLASH_FRAMES = 7;
  static Held<WhiteFlash> whiteFlash(const Game& game, std::optional<int> frames, const Function& onDone) {
    return Held<WhiteFlash>::make(game, frames, onDone);
  }
  static Held<BattleReturn> battleReturn(const Game& game, const Function& onDone, const BattleReturnOptions& by = {}) {
    return Held<BattleReturn>::make(game, onDone, by);
  }

  Transition(const Game& game, const Function& onMidpoint, const Function& onDone, bool warp = false,
             const FadeOptions& options = {});
  void update(double) override;
  void draw() override;
  double alpha() const;
  void finish();  // only the first call counts
};

}  // namespace kirvane
