/*
 * Plays out a thrown ball as rows of the battle's queue. The throw queues one action, and when
 * that runs it picks the course: a trainer blocks the ball, a ghost or an uncatchable monster
 * dodges it, and otherwise the catch is rolled. The result is known before the picture starts, and
 * sounds, animations and texts are then lined up to show it. A ball that holds leads to the
 * storing of the monster, while every other course goes on to the free move. Mods can replace the
 * animation chain, the toss, the flicker and the miss message.
 */
#include "battle/flow/BallThrows.h"

#include "audio/Sound.h"
#include "base/text/Ascii.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleRules.h"
#include "battle/flow/BattleTurn.h"
#include "battle/flow/Captures.h"
#include "battle/picture/AnimPlayer.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Data.h"
#include "hooks/Runtime.h"

namespace kirvane {

bool BallThrows::isCatchable() const {
  return battle_.course().isWild() && !battle_.variant().ghost() && !battle_.variant().noCatch();
}

// A ball that can't catch anything is never refused for lack of room: it may still be thrown, to
// be blocked or dodged.
std::optional<std::string> BallThrows::refusal() const {
  if (!isCatchable() || battle_.captures().hasRoom()) return std::nullopt;
  return battle_.romText("_NoRoomToCatchText", "The party and all\nBOXES are full!");
}

// The choice is made when the row runs, not at the call, so `ball` is captured by value to outlast
// the caller's string. Only a ball that holds returns early and skips the free move.
void BallThrows::throwBall(const std::string& ball) {
  if (battle_.course().isWild()) sayUsed(ball);
  battle_.queue().act([this, ball] {
    Sound::play(battle_.data(), "Ball_Toss");
    if (battle_.course().isTrainer())
      blocked(ball);
    else if (battle_.variant().ghost() || battle_.variant().noCatch())
      dodged(ball);
    else if (roll(ball, {}, TOSS_PAUSE))
      return;
    battle_.turn().queueFreeMove();
  });
}

void BallThrows::sayUsed(const std::string& ball) {
  battle_.queue().sayAuto(battle_.romText("_ThrowsBallText", "%s used\n%s!",
                                          {battle_.save().player().name(), Data(battle_.data()).itemName(ball)}));
}

// Uses the plain toss for every ball, without asking `tossAnimFor`, so neither a mod's toss nor
// the ball's own shows here.
void BallThrows::blocked(const std::string& ball) {
  BattleQueue& queue = battle_.queue();
  queue.animNext(BallAnim::TOSS, true, {}, ball);
  queue.actNext([this] { Sound::play(battle_.data(), "Knockout_Land"); });
  queue.animNext(BallAnim::BLOCK, true);
  queue.sayNext(battle_.romText("_BallIsBlockedText", "The trainer swats\nthe BALL aside!"));
  queue.sayNext(battle_.romText("_HandsOffText", "That one is taken!"));
}

void BallThrows::dodged(const std::string& ball) {
  battle_.queue().animNext(tossAnimFor(ball), true, {}, ball);
  const std::string text =
      battle_.romText("_BallIsDodgedText", "It ducks under\nthe BALL!\fThis one won't\nbe caught!");
  // Each page gets a row of its own.
  for (const std::string& page : BattleQueue::pagesOf(text)) battle_.queue().sayNext(page);
}

// Notes the ball and decides the outcome first; the event for mods goes out before anything of it
// is shown. `pause` comes ahead of the toss.
bool BallThrows::roll(const std::string& ball, std::optional<int> catchRate, int pause) {
  BattleQueue& queue = battle_.queue();
  battle_.tally().lastBall(ball);
  const auto [caught, shakes] = battle_.rules().catchAttempt(ball, catchRate);
  if (Runtime::wants("battle.ball_thrown"_n))
    Runtime::emit(
        "battle.ball_thrown"_n,
        Table::make({{"battle"_n, battle_.face()}, {"ball"_n, ball}, {"caught"_n, caught}, {"shakes"_n, shakes}}));
  queue.waitNext(pause);
  showOutcome(tossAnimFor(ball), caught, shakes, ball);
  // Queued with `act` instead of `actNext`, so that the monster is stored after the rows that show
  // the catch.
  if (caught) queue.act([this] { battle_.captures().storeCaughtMon(); });
  return caught;
}

// The text follows the chain even if a mod has replaced the chain. On a miss it depends on the
// number of shakes.
void BallThrows::showOutcome(const std::string& tossAnim, bool caught, int shakes, const std::string& ball) {
  ballChain(tossAnim, caught, shakes, ball);
  if (!caught) return battle_.queue().sayNext(ballMissMessage(shakes));
  battle_.queue().sayNextWaitSfx(
      battle_.romText("_BallHoldsText", "All right!\n%s was\ncaught!", {battle_.enemy().name()}), "Caught_Mon");
}

// A miss without shakes ends after toss and poof, with the monster's picture never hidden. A miss
// with 2 shakes goes on to hide the picture, shake twice, poof again and bring the picture back. A
// catch leaves it hidden and keeps the ball on screen.
void BallThrows::ballChain(const std::string& tossAnim, bool caught, int shakes, const std::string& ball) {
  if (battle_.byMod("ballChain"_n, tossAnim, caught, shakes, ball)) return;
  BattleQueue& queue = battle_.queue();
  queue.animNext(tossAnim, true, {}, ball);
  queue.animNext(BallAnim::POOF, true);
  if (!caught && shakes == 0) return;
  queue.animNext(BallAnim::HIDE_PIC, true);
  queue.animNext(BallAnim::SHAKE, true, shakes);
  if (!caught) {
    queue.animNext(BallAnim::POOF, true);
    queue.animNext(BallAnim::SHOW_PIC, true);
    return;
  }
  // Has to wait for its own row, since the sprites it keeps are those with which the shaking
  // ended. Without a player, the locked ball stays as it was.
  queue.actNext([&presentation = battle_.presentation()] {
    if (const AnimPlayer* player = presentation.animPlayer())
      presentation.effects().fields().lockedBall(LockedBall::of(player->finalSprites()));
  });
}

// A mod's answer comes first, then the toss in the ball's definition, then the usual one. Any ball
// other than the plain one and GREAT_BALL falls back to the ultra toss.
std::string BallThrows::tossAnimFor(const std::string& ball) const {
  if (const auto anim = battle_.byMod<std::string>("tossAnimFor"_n, ball)) return *anim;
  const char* usual = ball == PLAIN_BALL     ? BallAnim::TOSS
                      : ball == "GREAT_BALL" ? BallAnim::GREAT_TOSS
                                             : BallAnim::ULTRA_TOSS;
  return battle_.rules().ballDef(ball).tossAnim().value_or(usual);
}

// The test is whether a mod answered at all, so its false also overrides the definition.
bool BallThrows::ballFlicker(const std::string& ball) const {
  if (const auto flickers = battle_.byMod<bool>("ballFlicker"_n, ball)) return *flickers;
  return battle_.rules().ballDef(ball).flicker();
}

// Three shakes or more share the last message.
std::string BallThrows::ballMissMessage(int shakes) const {
  if (const auto message = battle_.byMod<std::string>("ballMissMessage"_n, shakes)) return *message;
  switch (shakes) {
    case 0:
      return battle_.romText("_BallMissesText", "You missed the\nKIRVANE!");
    case 1:
      return battle_.romText("_BallBreaksText", "Darn! The KIRVANE\nbroke free!");
    case 2:
      return std::string(trimmed(battle_.romText("_BallSeemedToHoldText", "Aww! It appeared\nto be caught!")));
    default:
      return battle_.romText("_BallAlmostHeldText", "Shoot! It was so\nclose too!");
  }
}

}  // namespace kirvane
