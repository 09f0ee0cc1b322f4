#pragma once
#include "kirvane/Monster.h"
#include "ui/widgets/Page.h"
#include "ui/widgets/Portrait.h"

namespace kirvane {

// The induction after the league: each member of the party in turn, then the player and the professor's rating of the
// catalogue. A shortens the waits. At its end it leaves the stack and calls `onDone`; it records nothing, and its song
// plays on. Its fields: phase, afterBack, index, timer, scrollX, showHofBanner, fade.
class HallOfFame : public Page {
 public:
  static constexpr int SCROLL_SPEED = 4, BACK_START_X = 160, BACK_END_X = -64, FRONT_START_X = -64;
  static constexpr int BACK_Y = 88, BACK_SCALE = 2, BACK_CROP = 28;
  static constexpr int PIC_X = 96, PIC_Y = 40;  // where a front picture comes to rest
  static constexpr int INFO_HOLD = 80, HOF_HOLD = 180, FADE_FRAMES = 20, DEX_HOLD = 120;
  enum class Phase { back, mons, fade, player, playerStats, playerDex, playerRating };

  // The box with name, level and types. Of the monster it needs `species`, `level` and `nickname`.
  static void drawMonInfo(const Table& data, const Monster& monster);

  HallOfFame(Game& game, const Value& onDone);
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  Phase phase() const;
  void begin(Phase phase, int steps = 0);
  Monster member() const;  // absent once it is the player's turn
  int scrollX() const;
  bool scrollsIn();  // false when the picture was at rest already
  bool waitIsOver();

  void nextMon();
  void sweepBack();
  void advanceMonPhase();
  void showDexTexts();

  void drawMember() const;
  void drawPlayerStats() const;

  Portrait back_, front_;  // of whoever is on show
};

}  // namespace kirvane
