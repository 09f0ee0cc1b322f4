/*
 * Settles attempts to leave a battle and the use of items from the bag. A run is refused against a
 * trainer; otherwise it goes through a speed roll, which mods may replace whole or bend through a
 * hook, and success decides the battle as RUN. A failed run and a used item each queue a free move
 * through the turn.
 */
#include "battle/flow/Running.h"

#include <cmath>

#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleTurn.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "hooks/Runtime.h"
#include "kirvane/rules/TurnOrder.h"

namespace kirvane {

void Running::tryRun() {
  battle_.course().playQueue();
  // The refusal costs nothing: no attempt is counted and no free move is queued.
  if (battle_.course().isTrainer())
    battle_.queue().say(battle_.romText("_NoRunningHereText", "No! Nobody runs\naway from another\vtrainer!"));
  else if (!attempt(TurnOrder::effectiveSpeed(battle_.player())))
    battle_.turn().queueFreeMove();
}

bool Running::attempt(int playerSpeed) {
  const bool escapes = runRoll(playerSpeed, TurnOrder::effectiveSpeed(battle_.enemy()));
  escapes ? getAway() : battle_.queue().say(battle_.romText("_NoWayOutText", "There's no way\nout!"));
  return escapes;
}

void Running::getAway() {
  Sound::play(battle_.data(), "Run");
  battle_.queue().say(battle_.romText("_GetsAwayText", "Got clean away!"));
  battle_.course().decide(BattleResult::RUN);
}

bool Running::runRoll(int playerSpeed, int enemySpeed) {
  static constexpr Name HOOK{"battle.run"};
  // A mod that answers here stands in for the count and the hook as well.
  if (const auto escapes = battle_.byMod<bool>("runRoll"_n, playerSpeed, enemySpeed)) return *escapes;
  Tally tally = battle_.tally();
  // Counted before the roll, because runRollVanilla and the hook both read the number with this
  // attempt in it.
  tally.countRunAttempt();
  if (!Runtime::wantsHook(HOOK)) return runRollVanilla(playerSpeed, enemySpeed);

  const auto builtIn = [&](const Values& given) {
    // A hook may pass on other speeds; one it leaves out falls back to the speed given to runRoll.
    const Table theirs(given[0]);
    return Values{runRollVanilla(theirs.get("pSpd"_n).integer(playerSpeed), theirs.get("eSpd"_n).integer(enemySpeed))};
  };
  const Table context = Table::make({{"battle"_n, tally},
                                     {"pSpd"_n, playerSpeed},
                                     {"eSpd"_n, enemySpeed},
                                     {"attempts"_n, tally.runAttempts()},
                                     {"rng"_n, battle_.rng()}});
  return Runtime::call(HOOK, builtIn, {context})[0].truthy();
}

// The cartridge keeps the divisor in a byte, so the very fastest are easy to leave.
bool Running::runRollVanilla(int playerSpeed, int enemySpeed) const {
  if (const auto escapes = battle_.byMod<bool>("runRollVanilla"_n, playerSpeed, enemySpeed)) return *escapes;
  if (battle_.variant().ghost() || playerSpeed >= enemySpeed) return true;
  const int divisor = enemySpeed / 4 % 256;
  // Enemy speeds below 4 come to 0, and so do those from 1024 to 1027.
  if (divisor == 0) return true;
  // Speeds 40 and 60 give the divisor 15, and 1280 / 15 is cut to 85. A count of 1 adds nothing; a
  // count of 2 makes it 115.
  const double odds = std::floor(playerSpeed * 32.0 / divisor) + 30 * (battle_.tally().runAttempts() - 1.0);
  return odds >= 256 || battle_.roll(0, 255) <= odds;
}

void Running::openItems() {
  battle_.course().playQueue();
  battle_.queue().ui([this] {
    return battle_.queue().buildScreen("BagMenu", {Table::make({{"battle"_n, battle_.face()}})});
  });
}

void Running::itemUsed(const std::vector<std::string>& messages) {
  battle_.presentation().effects().syncShownStatus();
  for (const std::string& message : messages) battle_.queue().say(message);
  battle_.queue().append(QueueRow::ofDrain());
  battle_.turn().queueFreeMove();
}

void Running::escapeByDoll() {
  Course course = battle_.course();
  // Set before the queue plays, so the flag already stands while the waiting rows run. No speed
  // roll is made and no attempt is counted.
  course.voskDollEscape(true);
  course.playQueue();
  course.decide(BattleResult::RUN);
}

}  // namespace kirvane
