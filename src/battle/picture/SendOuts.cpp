/*
 * Queues the steps by which the player's monster appears or withdraws, and answers how large it is
 * drawn in between. The queue's steps start a sizing or a slide in the effect fields and then wait
 * for it; `advance` counts the sizings on, and the two scale methods turn their frame numbers into
 * sizes. The waits and the frame limits have to agree, or the queue would move on before a picture
 * has finished.
 */
#include "battle/picture/SendOuts.h"

#include "battle/BattleState.h"
#include "battle/flow/BattleVoice.h"
#include "battle/picture/EffectRecords.h"
#include "battle/queue/BattleQueue.h"
#include "kirvane/BramblitFollower.h"

namespace kirvane {
namespace {

// The sizes are blocks of the picture's seven tiles.
constexpr double SMALL_STAGE = 3.0 / 7, LARGE_STAGE = 5.0 / 7;
// Growing shows nothing in frames 0 to 2, 3/7 in frames 3 to 6 and 5/7 in frames 7 to 11; after
// that the full size is back.
constexpr int GROWN_SMALL_AT = 3, GROWN_LARGE_AT = 7, GROW_IN_FRAMES = 12;
constexpr int SHRUNK_SMALL_AT = 4, SHRINK_OUT_FRAMES = 7;
constexpr int FOLLOWER_STRIDE = 8;

EffectFields sizingsOf(const BattleState& battle) {
  return EffectFields(battle.face());
}

}  // namespace

void SendOuts::startGrowIn(const Table& battler) {
  sizingsOf(battle_).growIn(Sizing::of(battler));
  battle_.queue().waitNext(GROW_IN_FRAMES);
}

bool SendOuts::starterBramblitSendOut() const {
  return BramblitFollower::isStarterBramblit(battle_.save(), battle_.player().mon());
}

void SendOuts::queueSendOutAnim(bool append) {
  BattleQueue& queue = battle_.queue();
  // Asked once and captured by the step below, so that the poof and the way of appearing agree
  // even though the step runs later.
  const bool walks = starterBramblitSendOut();
  if (!walks) {
    // The poof is drawn for a thrown ball, so it comes to the player's side as the enemy's.
    const QueueRow poof = QueueRow::ofAnimation(BallAnim::POOF, false);
    append ? queue.append(poof) : void(queue.insert(poof));
  }
  const BattleQueue::Step appear = [this, walks] {
    battle_.scenery().sendingOut(false);
    if (walks) return startBramblitEntrance();
    startGrowIn(battle_.player());
    battle_.voice().cryAndWait(battle_.player());
  };
  append ? queue.act(appear) : queue.actNext(appear);
}

void SendOuts::startBramblitEntrance() {
  // From -56 to 0 are 7 strides of 8, or 14 frames at 2 each, so the wait of 16 outlasts the
  // slide.
  constexpr int FROM = -56, FRAMES_A_STRIDE = 2, FRAMES = 16;
  sizingsOf(battle_).slidePic(SlideSlot::playerMon, FROM, 0, FOLLOWER_STRIDE, FRAMES_A_STRIDE);
  battle_.queue().waitNext(FRAMES);
  battle_.queue().actNext([this] {
    sizingsOf(battle_).clearSlide(SlideSlot::playerMon);
    battle_.voice().cryAndWait(battle_.player());
  });
}

void SendOuts::queueRetreatAnim() {
  BattleQueue& queue = battle_.queue();
  if (!starterBramblitSendOut()) {
    queue.actNext([this] { sizingsOf(battle_).shrinkOut(Sizing::of(battle_.player())); });
    return queue.waitNext(SHRINK_OUT_FRAMES);
  }
  // Here 8 strides of 3 frames take exactly the 24 frames that are waited.
  static constexpr int TO = -64, FRAMES_A_STRIDE = 3, FRAMES = 24;
  queue.actNext([this] { sizingsOf(battle_).slidePic(SlideSlot::playerMon, 0, TO, FOLLOWER_STRIDE, FRAMES_A_STRIDE); });
  queue.waitNext(FRAMES);
  queue.actNext([this] {
    // `sendingOut` stays set until the appearing step of `queueSendOutAnim` takes it back.
    battle_.scenery().sendingOut(true);
    sizingsOf(battle_).clearSlide(SlideSlot::playerMon);
  });
}

void SendOuts::advance() {
  EffectFields fields = sizingsOf(battle_);
  if (Sizing growing = fields.growIn(); !growing.absent()) {
    growing.advance();
    // Once the record is gone, `growInScale` has no answer, and that ends the staged sizes.
    if (growing.frame() >= GROW_IN_FRAMES) fields.growIn({});
  }
  // The place stays empty until another monster has taken it.
  if (Sizing shrinking = fields.shrinkOut(); !shrinking.absent()) {
    shrinking.advance();
    if (!shrinking.isOf(battle_.player())) fields.shrinkOut({});
  }
}

std::optional<double> SendOuts::growInScale(const Table& battler) const {
  const Sizing growing = sizingsOf(battle_).growIn();
  if (!growing.isOf(battler)) return std::nullopt;
  return growing.frame() < GROWN_SMALL_AT ? 0 : growing.frame() < GROWN_LARGE_AT ? SMALL_STAGE : LARGE_STAGE;
}

std::optional<double> SendOuts::shrinkOutScale(const Table& battler) const {
  const Sizing shrinking = sizingsOf(battle_).shrinkOut();
  if (!shrinking.isOf(battler)) return std::nullopt;
  // From frame 7 on the size is 0, not none: the withdrawn monster would otherwise be drawn in
  // full while its record is kept.
  return shrinking.frame() < SHRUNK_SMALL_AT ? LARGE_STAGE : shrinking.frame() < SHRINK_OUT_FRAMES ? SMALL_STAGE : 0;
}

}  // namespace kirvane
