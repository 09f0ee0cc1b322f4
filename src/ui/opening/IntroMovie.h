#pragma once
#include "ui/opening/CopyrightCard.h"
#include "ui/opening/IntroFight.h"
#include "ui/opening/Splash.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// What plays after switching on: the copyright card, the maker's splash and a short fight. A or START skips the last
// two. It leaves the stack, then calls `onDone`.
class IntroMovie : public Widget {
 public:
  enum Phase { COPYRIGHT = 1, SPLASH, FIGHT, WHITE_HOLD };
  static constexpr int COPYRIGHT_FRAMES = 180, POST_FADE_WHITE = 7;

  IntroMovie(Game& game, const Value& onDone);
  static const ObjectClass& type();
  void exit() override;
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game& game) override;
  bool wantsFillScale() const { return true; }

  void startPhase(int phase);
  void exitToTitle();
  void finish();
  const IntroFight& fight() const { return fight_; }

 private:
  int phase() const { return get("phase"_n).integer(); }
  int timer() const { return get("timer"_n).integer(); }
  void stepSplash(bool skipping);
  void fightStep();
  void drawCopyright();
  void drawCopyPrefix(double x, double y);
  void drawSplash();
  void drawFight();

  CopyrightCard card_;
  Splash splash_;
  IntroFight fight_;
};

}  // namespace kirvane
