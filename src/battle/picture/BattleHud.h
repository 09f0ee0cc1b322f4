#pragma once
#include "battle/picture/BattleMoment.h"
#include "render/HudTiles.h"

namespace kirvane {

// Names, levels, HP and the balls of the parties: the classic layer, and the pieces that the wide layout arranges in
// its own way.
class BattleHud {
 public:
  explicit BattleHud(const BattleMoment& now) : now_(now) {}
  void drawHUDs() const;
  void drawVRHUDBackplates() const;  // in a headset the boxes float, and need something to be read against

  void drawBallRow(const Table& party, Point first, double step) const;  // unless a mod does
  static void drawBalls(const Table& party, Point first, double step);
  // `at` is where the level's mark goes; a status stands so far to the right of it.
  void drawLevelOrStatus(const Battler& battler, Point at, double statusInset) const;
  void drawBar(const Battler& battler, int tx, int ty, HPBarStyle style) const;
  static void drawNumbers(const Battler& battler, Point at);

 private:
  void drawEnemyStatus() const;
  void drawPlayerStatus() const;

  const BattleMoment& now_;
};

}  // namespace kirvane
