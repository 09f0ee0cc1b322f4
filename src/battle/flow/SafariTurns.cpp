/*
 * Plays a turn in the park from the player's choice to the monster's answer. Running away succeeds
 * without a roll; after bait, a rock or a ball that fails to catch, the monster has its turn. Bait
 * and rocks change a catch rate and two counters kept on the battle's variant. The monster's turn
 * wears one counter down, then works out the chance of flight from its speed and what is left of
 * them.
 */
#include "battle/flow/SafariTurns.h"

#include <algorithm>

#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/flow/BallThrows.h"
#include "battle/flow/Running.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"

namespace kirvane {

namespace {

constexpr int FULL_BYTE = 255;
constexpr int LONGEST_MOOD = 5;  // turns that one bait or rock adds
constexpr int FLEEING_FRAMES = 24;

int inAByte(double value) {
  return static_cast<int>(std::clamp<double>(value, 0, FULL_BYTE));
}

}  // namespace

void SafariTurns::safariAction(const std::string& choice) {
  if (battle_.byMod("safariAction"_n, choice)) return;
  battle_.course().playQueue();
  if (choice == "run") return battle_.running().getAway();
  if (choice == "ball") return throwBall();
  choice == "bait" ? throwBait() : throwRock();
  // The throw has changed the rate and the counters by now, while its text is only queued; the
  // monster's turn waits behind that text.
  battle_.queue().act([this] { safariEnemyTurn(); });
}

void SafariTurns::throwBall() {
  static constexpr const char* BALL = "SAFARI_BALL";
  // Asked before the count goes down, so a refused throw costs neither a ball nor a turn.
  if (const auto refusal = battle_.balls().refusal()) return battle_.queue().say(*refusal);
  if (Variant::SafariGame game = battle_.variant().safari(); !game.absent()) game.balls(game.balls() - 1);
  battle_.balls().sayUsed(BALL);
  battle_.queue().act([this] {
    Sound::play(battle_.data(), "Ball_Toss");
    if (!battle_.balls().roll(BALL, battle_.variant().safariCatchRate(), 0))
      battle_.queue().act([this] { safariEnemyTurn(); });
  });
}

// One that eats stays, but is harder to catch.
void SafariTurns::throwBait() {
  Variant variant = battle_.variant();
  battle_.queue().say(battle_.romText("_ThrowsBaitText", "%s tossed\nsome BAIT.", {battle_.save().player().name()}));
  // Whole-number halving: 45 becomes 22, and 1 becomes 0.
  variant.safariCatchRate(variant.safariCatchRate() / 2);
  // Adding as double keeps the sum from overflowing an int before inAByte cuts it to 255.
  variant.baitFactor(inAByte(1.0 * variant.baitFactor() + battle_.roll(1, LONGEST_MOOD)));
  variant.escapeFactor(0);
}

// An angry one is careless, but soon gone.
void SafariTurns::throwRock() {
  Variant variant = battle_.variant();
  battle_.queue().say(battle_.romText("_ThrowsRockText", "%s tossed\na ROCK.", {battle_.save().player().name()}));
  variant.safariCatchRate(inAByte(2.0 * variant.safariCatchRate()));
  variant.escapeFactor(inAByte(1.0 * variant.escapeFactor() + battle_.roll(1, LONGEST_MOOD)));
  // Each throw clears the other mood, so at most one of the two counters is above 0 afterwards.
  variant.baitFactor(0);
}

void SafariTurns::safariEnemyTurn() {
  if (battle_.byMod("safariEnemyTurn"_n)) return;
  Variant variant = battle_.variant();
  const Battler enemy = battle_.enemy();
  if (variant.baitFactor() > 0) {
    variant.baitFactor(variant.baitFactor() - 1);
    battle_.queue().sayNext(battle_.romText("_WildOneEatsText", "Wild %s\nis busy eating!", {enemy.name()}));
  } else if (variant.escapeFactor() > 0) {
    variant.escapeFactor(variant.escapeFactor() - 1);
    // The end of anger brings back the species' own rate, which also drops any halving by earlier
    // bait. The end of a meal resets nothing.
    if (variant.escapeFactor() == 0) variant.safariCatchRate(enemy.def().catchRate());
    battle_.queue().sayNext(battle_.romText("_WildOneFumesText", "Wild %s\nis furious!", {enemy.name()}));
  }
  // Tested after the countdown, so on the last turn of a mood the odds are the plain ones again.
  battle_.queue().act([this] {
    if (flees()) flee();
  });
}

bool SafariTurns::flees() const {
  const Variant variant = battle_.variant();
  int odds = 2 * (battle_.enemy().curStats()[Stat::speed] % 256);
  // From speed 128 up, after the wrap at 256, it goes even while eating. Speed 100 gives 200,
  // which bait cuts to 50 and anger raises to 255; speed 300 wraps to 44 and gives 88.
  if (odds > FULL_BYTE) return true;
  if (variant.baitFactor() > 0) odds /= 4;
  if (variant.escapeFactor() > 0) odds = inAByte(2 * odds);
  return battle_.rng().below(odds);
}

void SafariTurns::flee() {
  BattleQueue& queue = battle_.queue();
  queue.sayNext(battle_.romText("_WildOneBoltsText", "Wild %s\nran off!", {battle_.enemy().name()}));
  queue.actNext([this] {
    Sound::play(battle_.data(), "Run");
    battle_.presentation().effects().fields().picFxFor(battle_.enemy()).start(PicMotion::slideOff);
  });
  queue.waitNext(FLEEING_FRAMES);
  battle_.course().decide(BattleResult::RUN);
}

}  // namespace kirvane
