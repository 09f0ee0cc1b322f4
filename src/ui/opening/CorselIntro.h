#pragma once
#include "ui/opening/CopyrightCard.h"
#include "ui/opening/MascotFace.h"
#include "ui/opening/Splash.h"
#include "ui/widgets/Page.h"

namespace kirvane {

// What plays after switching the third edition on: the copyright card and the maker's splash, and then the mascot runs
// across a meadow, misses the way out and pops up close. A or START skips all but the card. Then it calls `onDone`.
class CorselIntro : public Page {
 public:
  static constexpr int SPLASH_START = 180, RUN_START = SPLASH_START + Splash::SPLASH_FRAMES;
  static constexpr int CLOSE_UP = RUN_START + 300, CALL = CLOSE_UP + 50, END = CLOSE_UP + 170;

  CorselIntro(Game& game, const Value& onDone);
  void exit() override;
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;
  bool wantsFillScale() const { return true; }

 private:
  static const ObjectClass& type();
  int timer() const { return get("timer"_n).integer(); }
  void drawMeadow(int step) const;
  void drawRunner(int step) const;

  CopyrightCard card_;
  Splash splash_;
  MascotFace face_;
  Image runner_, clouds_;
};

}  // namespace kirvane
