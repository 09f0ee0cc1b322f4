#pragma once
#include "battle/picture/EffectRecords.h"
#include "battle/picture/Hit.h"

namespace kirvane {

class Battler;
class BattleState;

// Turns what animations and hits ask for into the records that the picture is drawn from, and is the clock that moves
// all of them on. It runs with the logic step, whether or not a frame is drawn.
class BattleEffects {
 public:
  static constexpr int GHOST_FLASH_FRAMES = 80, GHOST_FADE_OUT_FRAMES = 30, GHOST_FADE_IN_FRAMES = 40;
  static constexpr int GHOST_REVEAL_FRAMES = GHOST_FLASH_FRAMES + GHOST_FADE_OUT_FRAMES + GHOST_FADE_IN_FRAMES;

  explicit BattleEffects(BattleState& battle) : battle_(battle) {}
  EffectFields fields() const;

  // These three go by the queue's running animation and its side.
  void resetPicFx();
  void bringBack(const Battler& hidden);  // whose own animation will not do it
  void applyAnimEffect(const AnimEvent& event);
  void playAnimSound(const std::string& soundMove);
  // The sound of a move: its own, or the user's cry where the animation is one of those that cry.
  void playMoveSound(const std::string& animation, const std::string& soundMove, bool attackerIsPlayer);

  void applyHitFx(const Hit& hit);  // holds the queue for as long as it lasts
  void syncShownStatus();
  void updateFx();

 private:
  Battler animFxBattler(bool flipped) const;  // the attacker, or flipped the defender
  void applyToPicture(AnimEffect effect);
  void takeDefendersShape();
  void advanceUnveiling();

  BattleState& battle_;
};

}  // namespace kirvane
