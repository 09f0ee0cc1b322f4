/*
 * Plays a battle's queued rows one after another, a frame per call. A call first asks whether
 * something begun earlier still holds the queue; if not, it starts the first row, and then lets a
 * current text type on. Starting a row often only sets fields in QueueState, such as a frame count
 * or a running drain, which later calls work off. The runner keeps no progress of its own between
 * frames.
 */
#include "battle/queue/QueueRunner.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Logger.h"
#include "battle/BattleState.h"
#include "battle/flow/BallThrows.h"
#include "battle/flow/Mimic.h"
#include "battle/picture/AnimPlayer.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleTyping.h"
#include "battle/queue/HpDrain.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Timing.h"
#include "kirvane/rules/MoveDef.h"

namespace kirvane {

bool QueueRunner::updateQueue() {
  if (isHeld()) return true;
  QueueState state = battle_.queueState();
  if (state.current().absent()) {
    if (state.rows().length() == 0) return false;
    // Takes at most one row per call, so even a row that holds nothing up uses a frame. An absent
    // entry plays as an empty text.
    const QueueRow row(state.rows().remove(1));
    begin(row.absent() ? QueueRow::ofText("") : row);
  }
  // Asked again because begin() may just have started a text, which then takes its first step in
  // the same frame.
  if (!state.current().absent()) battle_.typing().step();
  return true;
}

// What a row has left behind, in the order in which it counts.
bool QueueRunner::isHeld() {
  QueueState state = battle_.queueState();
  // A hold that ends falls through to the next check in the same frame. The battle being on top of
  // the stack again is the sign that the screen has gone; that also ends the hold when the factory
  // gave no screen.
  if (state.waitingUI()) {
    if (!battle_.game().stack().top().is(state)) return true;
    state.waitingUI(false);
  }
  if (state.holdsAFrame()) return true;
  if (const Value sound = state.waitingSound(); !sound.absent()) {
    if (StartedSound::isPlaying(sound)) return true;
    state.waitingSound({});
  }
  if (state.draining()) {
    if (battle_.drain().stepHPDrain()) return true;
    battle_.drain().end();
  }
  if (!state.animPlaying()) return false;
  // Holds even in the frame in which the animation ends, so the next row starts a frame later at
  // the earliest.
  advanceAnimation();
  return true;
}

void QueueRunner::begin(const QueueRow& row) {
  QueueState state = battle_.queueState();
  switch (row.type()) {
    case QueueRow::Type::function:
      // Reset before the call, so that a position the function leaves there is kept.
      state.nextInsert(0);
      row.fn()({});
      break;
    case QueueRow::Type::screen:
      state.waitingUI(true);
      if (const Table screen(row.factory()({})[0]); !screen.absent()) battle_.game().stack().push(screen);
      break;
    case QueueRow::Type::drain:
      state.draining(true);
      if (Battler battler(row.battler()); !battler.absent()) battler.drainFloor(row.stopAt());
      break;
    case QueueRow::Type::wait:
      state.waitFrames(row.wait());
      break;
    case QueueRow::Type::soundWait:
      // The getter runs only now, so it can give a sound that an earlier row started. If it gives
      // none, nothing is held.
      state.waitingSound(row.soundGetter()({})[0]);
      break;
    case QueueRow::Type::mimicChoice:
      battle_.mimic().openCopyList(row.mimicry());
      break;
    case QueueRow::Type::animation:
      beginAnimation(row);
      break;
    case QueueRow::Type::hit:
      applyHit(row.hit());
      break;
    case QueueRow::Type::text:
      battle_.typing().startMessage(row);
      break;
  }
}

void QueueRunner::beginAnimation(QueueRow row) {
  QueueState state = battle_.queueState();
  // The first time, the row is marked and put back at the front while MOVE_ANIM_PRE frames are
  // held; the second time it plays. Without the mark it would be put back forever.
  if (!row.animDelayed()) {
    row.animDelayed(true);
    state.rows().insert(1, row);
    state.waitFrames(Timing::MOVE_ANIM_PRE);
    return;
  }

  const std::string id = row.anim();
  if (id == BallAnim::POOF) Sound::play(battle_.data(), "Ball_Poof");
  if (id == BallAnim::HIDE_PIC || id == BallAnim::SHOW_PIC) battle_.scenery().enemyHidden(id == BallAnim::HIDE_PIC);

  BattleEffects& effects = battle_.presentation().effects();
  if (battle_.animationsOn() || std::ranges::count(BallAnim::ALL, id)) {
    if (startAnimPlayer(row)) {
      state.animPlaying(true);
      state.animation(id, row.attackerIsPlayer());
      // The reset comes before the first events are applied, so that it cannot undo them. The hit
      // is then kept for advanceAnimation(), which is why this path returns before applyHit()
      // below.
      effects.resetPicFx();
      applyAnimEffects();
      state.pendingHit(row.hit());
      return;
    }
    standIn(row);
  }
  applyHit(row.hit());
}

// False without a player and also when the start throws a std::exception, the flicker lookup
// included. The caller then falls back to standIn() and the queue goes on.
bool QueueRunner::startAnimPlayer(const QueueRow& row) {
  AnimPlayer* player = battle_.presentation().animPlayer();
  if (!player) return false;
  try {
    const auto ball = row.ball();
    const auto flickers = ball ? std::optional(battle_.balls().ballFlicker(*ball)) : std::nullopt;
    player->start(row.anim(), row.attackerIsPlayer(), {row.shakes(), ball.value_or(""), flickers});
    return true;
  } catch (const std::exception& failure) {
    Logger::warn("the animation %s cannot play: %s", row.anim(), failure.what());
    return false;
  }
}

// For an animation that cannot play: its sound, and a shake or a flash if it has one.
void QueueRunner::standIn(const QueueRow& row) {
  BattleEffects& effects = battle_.presentation().effects();
  const Table animation = MoveDef::in(battle_.data(), row.anim()).anim();
  if (animation.get("shake"_n).truthy()) effects.fields().ensureFx().startCoarseShake();
  if (animation.get("flash"_n).truthy()) effects.fields().ensureFx().startCoarseFlash();
  // A ball animation can get here with animations off; its shake or flash still starts then, but
  // without the sound.
  if (battle_.animationsOn()) effects.playMoveSound(row.anim(), row.anim(), row.attackerIsPlayer());
}

void QueueRunner::advanceAnimation() {
  if (AnimPlayer* player = battle_.presentation().animPlayer()) {
    player->update();
    // Applied before isDone() is asked, so the events of the last frame are not lost. Without a
    // player the animation counts as ended, and its hit still shows.
    applyAnimEffects();
    if (!player->isDone()) return;
  }
  QueueState state = battle_.queueState();
  state.animPlaying(false);
  applyHit(state.pendingHit());
  state.pendingHit({});
}

// Needs an animation player; both callers come here only once they have one.
void QueueRunner::applyAnimEffects() {
  Presentation& presentation = battle_.presentation();
  for (const AnimEvent& event : presentation.animPlayer()->pollEffects()) presentation.effects().applyAnimEffect(event);
}

void QueueRunner::applyHit(const Table& hit) {
  if (!hit.absent()) battle_.presentation().effects().applyHitFx(Hit(hit));
}

}  // namespace kirvane
