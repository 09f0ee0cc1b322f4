/*
 * Decides whether a battle ends in flight, for the player and for a wild enemy. The player's try
 * goes through the refusals first, is then counted, and is rolled against the speeds of both
 * sides, where a hook may change the numbers or the answer. The enemy's try compares one random
 * byte with a bound that depends on its species. A mod can answer either question whole, before
 * any state here is touched. On success both paths end the battle themselves, so a caller only
 * reads the result.
 */
#include "battle/gen2/turn/Escape.h"

#include "battle/gen2/rules/BattleStats.h"
#include "battle/gen2/turn/Switching.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "systems/gen2/wild/Shyness.h"

namespace kirvane::gen2 {

constexpr int OFTEN_FLEE_ROLL = 128, SOMETIMES_FLEE_ROLL = 26;
constexpr const char* NO_ESCAPE = "Can't escape!";

bool Escape::noEscapeBattleType() const {
  const int type = battle.battleType();
  return type == Battle::BATTLETYPE_FORCESHINY || type == Battle::BATTLETYPE_TRAP ||
         type == Battle::BATTLETYPE_VERDELLE || type == Battle::BATTLETYPE_NYMBREL;
}

bool Escape::tryRun(std::optional<int> playerSpeed) {
  if (const auto theirs = battle.byMod<bool>("tryRun"_n, playerSpeed)) return *theirs;
  const BattleFields facts = battle.fields();
  const bool barred = noEscapeBattleType(), trainer = !battle.trainer().absent();
  facts.runRefused() = barred || trainer || Switching(battle).switchLocked();
  if (facts.runRefused()) {
    battle.say(trainer && !barred ? "No! There's no running from a trainer battle!" : NO_ESCAPE);
    return false;
  }
  // Counted before the roll, which reads the count, so the first try already adds 30 to the odds.
  // A refused try has returned above and leaves the count alone.
  facts.runAttempts().add(1);
  const BattleStats stats(battle);
  if (!runRoll(playerSpeed.value_or(stats.effectiveSpeed(battle.player())), stats.effectiveSpeed(battle.enemy()))) {
    battle.say(NO_ESCAPE);
    return false;
  }
  battle.tell(BattleEvent::RUN, {{"text"_n, "Got away safely!"}});
  battle.endBattle(battleOutcome::RUN);
  return true;
}

bool Escape::runRoll(int playerSpeed, int enemySpeed) {
  if (!Runtime::wantsHook("battle.run"_n)) return runRollVanilla(playerSpeed, enemySpeed);
  // The speeds are read back from the context, so a mod that alters them there changes the
  // built-in roll too.
  const auto roll = [&](const Values& given) {
    const Table context(given[0]);
    return Values{runRollVanilla(context.get("pSpd"_n).integer(), context.get("eSpd"_n).integer())};
  };
  const Table context = battle.rollingPayload(
      {{"pSpd"_n, playerSpeed}, {"eSpd"_n, enemySpeed}, {"attempts"_n, battle.fields().runAttempts().value()}});
  return askMods("battle.run"_n, roll, {context})[0].truthy();
}

bool Escape::runRollVanilla(int playerSpeed, int enemySpeed) {
  if (playerSpeed >= enemySpeed) return true;
  // Speeds of 40 against 100 on the first try give 40 * 32 / 25 = 51, plus 30 is 81, so a byte
  // below 81 escapes; the second try needs one below 111. The max keeps an enemy speed under 4
  // from dividing by zero.
  const int64_t odds =
      playerSpeed * int64_t{32} / std::max(1, enemySpeed / 4) + int64_t{30} * battle.fields().runAttempts().value(1);
  return odds >= 256 || battle.dice().byte() < odds;
}

bool Escape::tryEnemyFlee() {
  if (const auto theirs = battle.byMod<bool>("tryEnemyFlee"_n)) return *theirs;
  const Monster enemy = battle.enemy();
  if (!battle.wild() || Switching(battle).isPinned(enemy)) return false;
  if (isAmong(enemy.status().value_or(""), {Status::FREEZE, Status::SLEEP})) return false;
  if (const Shyness shyness = shynessOf(enemy.species()); shyness != Shyness::alwaysFlees) {
    // A byte is below 128 half of the time and below 26 about one time in ten. The bound of 0
    // can't be met, so that monster stays.
    const int below = shyness == Shyness::oftenFlees       ? OFTEN_FLEE_ROLL
                      : shyness == Shyness::sometimesFlees ? SOMETIMES_FLEE_ROLL
                                                           : 0;
    if (battle.dice().byte() >= below) return false;  // one that never flees draws too
  }
  return enemyFled();
}

bool Escape::enemyFled() {
  battle.endBattle(battleOutcome::FLED);
  battle.tell(BattleEvent::RUN, battle.enemy(), {{"text"_n, "Wild " + Battle::monName(battle.enemy()) + " fled!"}});
  return true;
}

}  // namespace kirvane::gen2
