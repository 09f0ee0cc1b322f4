/*
 * Reads what the layers need to know about a battle when it is drawn, and derives from it which
 * boxes, balls and messages are due. The constructor copies phase, frame, shake and visibility
 * into constants, so these hold still for the whole frame, while the battlers, the queue and the
 * text window are asked through the battle itself.
 */
#include "battle/picture/BattleMoment.h"

#include "battle/picture/Presentation.h"
#include "core/Timing.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

// What stands in for an animation is on for two frames and off for two.
bool onCoarseBeat(int frame) {
  return frame % 4 < 2;
}

Point shakeOf(const ScreenFx& fx, int frame) {
  constexpr double COARSE = 2;
  // An exact offset goes before the coarse shake, which swings 2 pixels to either side only while
  // that offset is zero.
  if (fx.screenOffset() != Point{} || !fx.shakesCoarsely()) return fx.screenOffset();
  return {onCoarseBeat(frame) ? COARSE : -COARSE, 0};
}

}  // namespace

// Members are initialised in the order in which the class declares them, and later ones use
// earlier ones: `slide` needs `scenery`, and `shake` needs `effects` and `frame`. Moving a
// declaration can break this.
BattleMoment::BattleMoment(BattleState& shown, bool colorMode)
    : battle(shown),
      data(battle.data()),
      scenery(battle.scenery()),
      effects(battle.face()),
      phase(battle.course().phase()),
      frame(battle.course().frame()),
      slide(1.0 * scenery.introSlide() * Timing::BATTLE_SLIDE_PX_PER_FRAME),
      shake(shakeOf(effects.fx(), frame)),
      shades(effects.fx().activeBgp()),
      mono(PaletteFX::forcesMono()),
      colors(colorMode ? ZoneColors::sgbBattlePals(battle) : std::nullopt),
      statusVisible(battle.presentation().layout().statusHUDVisible()),
      bottomVisible(battle.presentation().layout().bottomUIVisible()) {}

bool BattleMoment::enemyStatusShows() const {
  const Battler enemy = battle.enemy();
  return statusVisible && slide == 0 && !enemy.absent() && !enemy.fainted() && !scenery.showEnemyTrainer() &&
         !scenery.enemySendingOut() && !effects.growIn().isOf(enemy) && !scenery.introBalls();
}

bool BattleMoment::playerStatusShows() const {
  // playerHasMonsterOut comes before the question about fainting, so that an absent battler is not
  // asked.
  return statusVisible && slide == 0 && playerHasMonsterOut() && !battle.player().fainted() &&
         !scenery.showPlayerBack();
}

bool BattleMoment::playerHasMonsterOut() const {
  return !battle.player().absent() && !battle.variant().isSafari() && !battle.variant().demo();
}

bool BattleMoment::enemyBringsParty() const {
  return (battle.course().isTrainer() || battle.course().isLink()) && !battle.lineup().enemyParty().absent();
}

bool BattleMoment::messageShows() const {
  const QueueState queue = battle.queueState();
  return phase == BattlePhase::MESSAGES &&
         (!queue.current().absent() || queue.animPlaying() || battle.textWindow().msgHold());
}

void BattleMoment::drawFlash(Size surface) const {
  // At 0.85 the white still lets a little of the frame through.
  if (effects.fx().flashesCoarsely() && onCoarseBeat(frame)) Graphics::fill(Rect::of(surface), {1, 1, 1, 0.85f});
}

}  // namespace kirvane
