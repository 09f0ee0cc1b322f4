#pragma once
#include "battle/picture/AnimPlayer.h"
#include "render/color/Shades.h"

namespace kirvane {

class BattleState;

// The classic battle's four palettes, each for some fixed rectangles of the screen. Where the finished frame goes
// through one ramp, they are all the plain greys.
class ZoneColors {
 public:
  enum Slot { playerBar, enemyBar, playerMon, enemyMon };

  static std::optional<ZoneColors> sgbBattlePals(const BattleState& battle);  // none without a pack of palettes

  const ShadePalette& operator[](Slot slot) const { return slots_[slot]; }
  const ShadePalette& zoneColorsAt(int x, int y) const;
  AnimPlayer::SpriteColors animSpriteColors(const AnimSprite& sprite, int x, int y) const;

  // What is drawn next, in greys, takes these colours as the background would.
  void paintWith(const ShadePalette& colors, const std::optional<ShadeMap>& shades) const;
  // The whole background. Where it has moved away, the paper shows.
  void drawZonePass(const Image& grays, Point shake, const std::optional<ShadeMap>& shades) const;

 private:
  std::array<ShadePalette, 4> slots_{};
  bool mono_ = false;
  std::optional<ShadePalette> ofAllSprites_;  // on the hardware that has one palette for them
};

}  // namespace kirvane
