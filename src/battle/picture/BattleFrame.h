#pragma once
#include "battle/picture/Animation.h"
#include "host/graphics/Image.h"

namespace kirvane {

class BattleState;
struct BattleMoment;

// Puts one frame of a battle together from its layers. The classic screen colours itself: HUDs and text are drawn in
// greys into a canvas, which goes onto the screen zone by zone; the pictures bring their own colours, and the
// animation's sprites take those of where they are.
class BattleFrame {
 public:
  explicit BattleFrame(BattleState& battle) : battle_(battle) {}

  void draw();
  void drawClassic();
  // While a headset shows the battle, the frame keeps only paper and text. The rest is drawn apart, each at a depth of
  // its own: "enemy", "attack", "player" and "hud".
  void drawVRSpatialLayer(const std::string& kind);
  void release();

  AnimSprites animationSprites() const;  // of the animation that plays, or else of a ball that has caught

 private:
  bool colorMode();  // whether there is all that colouring takes
  void drawColored(const BattleMoment& now);
  void drawFlat(const BattleMoment& now) const;
  const Canvas& applyWavy(int phase);
  void drawAnimLayer(const BattleMoment& now) const;
  void drawHudLayer(const BattleMoment& now);
  void drawOverlayOfMods() const;

  BattleState& battle_;
  bool drawing_ = false;
  std::optional<bool> colorFxReady_;
  Canvas bgCanvas_, waveCanvas_, vrHUDGrayCanvas_;
};

}  // namespace kirvane
