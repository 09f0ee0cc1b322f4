/*
 * Decides whether a thrown ball catches, how often it rocks, and with what place and time a caught
 * monster is stamped. A throw enters by attempt, which lets mods wrap the roll when they hook
 * catch.rate. The built-in roll gets its number from rate, which joins the ball's record, the hit
 * points and the status, and holds one random byte against it. chance turns the same number into a
 * percentage without rolling. Everything about the throw is read from CatchOptions.
 */
#include "battle/gen2/Catching.h"

#include <cmath>

#include "base/Method.h"
#include "base/Tables.h"
#include "battle/gen2/records/ModRecords.h"
#include "battle/gen2/turn/Experience.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Roles.h"
#include "kirvane/gen2/Status.h"

namespace kirvane::gen2 {

namespace {

constexpr int LANDMARK_NATIONAL_PARK = 19;

// A factor of 1 hands the rate back as it is, while a real boost stops at CERTAIN: 45 times 8
// would be 360 and becomes 255.
int timesAtMost(int rate, int times) {
  return times == 1 ? rate : std::min(rate * times, Catching::CERTAIN);
}

// By the high byte of the weight in metric units, which the cartridge gets by shifting.
int heavyBall(int rate, const CatchOptions& options) {
  if (!options.weight()) return rate;
  // Half the weight less a sixteenth and a thirty-second of that half turns tenths of a pound into
  // roughly tenths of a kilogram. A weight of 4000 gives 2000 - 125 - 62 = 1813, then 7 after /
  // 256 and 1 after / 4, so the boost is 0. A weight of 1000 lands at index 0 and loses 20, which
  // is why the result is held at 1 or more.
  const int half = std::max(*options.weight(), 0) / 2;
  constexpr int BOOSTS[] = {-20, 0, 20, 30, 40};
  return std::max(1, rate + BOOSTS[std::min((half - half / 16 - half / 32) / 256 / 4, 4)]);
}

int levelBall(int rate, const CatchOptions& options) {
  const auto wild = options.level(), own = options.playerLevel();
  if (!wild || !own || *wild >= *own) return rate;
  // The divisions drop their remainder. Against an own level of 50 the bounds are 12 and 25, so a
  // wild level of 11 gets 8 times the rate, 12 to 24 get 4 times, and 25 to 49 get 2 times.
  return timesAtMost(rate, *wild < *own / 4 ? 8 : *wild < *own / 2 ? 4 : 2);
}

int lureBall(int rate, const CatchOptions& options) {
  return timesAtMost(rate, options.fishing() ? 3 : 1);
}

// The cartridge looks only at the first three of those that sometimes flee.
int fastBall(int rate, const CatchOptions& options) {
  const bool suits =
      options.fixBugs() ? options.fleeing() : isAmong(options.species(), {"GUSTREL", "BRAMBLIT", "PEBBREL"});
  return timesAtMost(rate, suits ? 4 : 1);
}

// Without fixBugs the ball looks for BURN_HEAL, so a monster that evolves by MOON_STONE gets no
// boost from it.
int moonBall(int rate, const CatchOptions& options) {
  return timesAtMost(rate, options.evolveItem() == (options.fixBugs() ? "MOON_STONE" : "BURN_HEAL") ? 4 : 1);
}

int loveBall(int rate, const CatchOptions& options) {
  const std::string wild = options.gender(), own = options.playerGender().text(NO_GENDER);
  const bool pair = options.species() == options.playerSpecies() && wild != NO_GENDER && own != NO_GENDER;
  // The comparison with fixBugs turns the rule round: without it the pair must be of the same
  // gender, with it of opposite ones. Both need the same species and two known genders.
  return timesAtMost(rate, pair && (wild != own) == options.fixBugs() ? 8 : 1);
}

BuiltInRecords makeBalls() {
  BuiltInRecords balls("ball");
  const auto add = [&](const char* id, Battle::Fields fields) {
    // The given fields are laid over the default, so a ball that names its own randMax replaces
    // 255.
    balls.add(id, with(Table::make({{"randMax"_n, 255}}), fields));
  };
  const auto special = [&](const char* id, int (*arm)(int, const CatchOptions&)) {
    // The function pointer is captured by value because the record keeps the function long after
    // makeBalls has returned. It takes the rate first and the options second, in the order
    // rateWithBall passes them.
    add(id, {{"specialty"_n, Function([arm](const Values& given) {
                return Values{arm(amountOf(given[0].finite(45)), CatchOptions(given[1]))};
              })}});
  };
  add("DIZOZE_VEVE", {{"randMax"_n, 0}, {"autoCatch"_n, true}, {"flicker"_n, true}, {"multiplier"_n, HUGE_VAL}});
  add("ULTRA_BALL", {{"flicker"_n, true}, {"multiplier"_n, 2}});
  add("GREAT_BALL", {{"multiplier"_n, 1.5}});
  add("VOSK_BALL", {{"multiplier"_n, 1}});
  add("SAFARI_BALL", {{"multiplier"_n, 1.5}});
  add("PARK_BALL", {{"multiplier"_n, 1.5}});
  add(roles::FRIENDSHIP_BALL, {{"multiplier"_n, 1}, {"catchHappiness"_n, Happiness::FRIEND_BALL}});
  special("HEAVY_BALL", heavyBall);
  special("LEVEL_BALL", levelBall);
  special("LURE_BALL", lureBall);
  special("FAST_BALL", fastBall);
  special("MOON_BALL", moonBall);
  special("LOVE_BALL", loveBall);
  return balls;
}

int rateWithBall(const Table& ball, const CatchOptions& options) {
  double rate = options.catchRate();
  // A multiplier goes before a specialty, so a record that has both never has its specialty asked.
  // With neither, the plain catch rate goes on to the clamp. The cast drops fractions: 45 with a
  // GREAT_BALL is 67.5 and counts as 67.
  if (const Value multiplier = ball.get("multiplier"_n); multiplier.truthy())
    rate *= multiplier.finite(1);
  else if (const auto answer =
               Catching::builtIn().call(ball, options.ball(), "specialty"_n, {rate, options}, isFiniteNumber))
    rate = (*answer)[0].number();
  return static_cast<int>(std::clamp<double>(rate, 1, Catching::CERTAIN));
}

int statusBonus(const CatchOptions& options) {
  const Table status = Status::builtIn().findOrOurs(options.statuses(), options.status());
  const int bonus = amountOf(status.get("catchBonus"_n));
  // A status without a catchBonusIntended of its own falls back to the ordinary bonus, so fixBugs
  // changes only those that have one.
  return options.fixBugs() ? amountOf(status.get("catchBonusIntended"_n).finite(bonus)) : bonus;
}

Catching::Throw vanillaAttempt(const CatchOptions& options) {
  const int rate = Catching::rate(options);
  // At CERTAIN no byte is drawn, since a byte of 255 would still fail the comparison.
  return {rate == Catching::CERTAIN || diceOf(options.random()).byte() < rate, rate};
}

Catching::Throw attemptWithMods(const CatchOptions& options) {
  const auto roll = [](const Values& given) {
    // The options are read from the arguments, not from the enclosing call, so that a mod which
    // passes on changed options has them used in the roll.
    const Catching::Throw thrown = vanillaAttempt(CatchOptions(given[3]));
    return Values{thrown.caught, thrown.rate};
  };
  const Values answer = askMods("catch.rate"_n, roll, {options.ball(), options.mon(), options.def(), options});
  return {answer[0].truthy(), std::min(amountOf(answer[1]), Catching::CERTAIN)};
}

}  // namespace

Table CatchOptions::statuses() const {
  return ownOr("statuses"_n, Data(data()).statuses());
}

Table CatchOptions::landmarks() const {
  return ownOr("landmarks"_n, Data(data()).landmarks().table("landmarks"_n));
}

const BuiltInRecords& Catching::builtIn() {
  // Built on a thread's first call and kept from then on, so the returned reference stays good
  // while that thread runs.
  static thread_local const BuiltInRecords balls = makeBalls();
  return balls;
}

Table Catching::recordFor(const std::string& ball, const CatchOptions& options) {
  return builtIn().findOrOurs(options.balls(), ball);
}

int Catching::rate(const CatchOptions& options) {
  const Table ball = recordFor(options.ball(), options);
  // This has to come before the arithmetic, which an infinite multiplier would otherwise enter.
  if (ball.get("autoCatch"_n).truthy() || ball.get("multiplier"_n).number() == HUGE_VAL) return CERTAIN;
  // With 100 hit points at most, 50 left and a ball rate of 45, whole is 300 and left is 100. Both
  // are quartered to 75 and 25, and (75 - 25) * 45 / 75 gives 30. At full health it would be 15, a
  // third of the rate.
  int64_t whole = 3 * options.maxHp(), left = 2 * options.hp();
  if (whole >= 256) {
    // The cartridge keeps one byte of it, so the largest monsters hardly get easier as they tire.
    whole = std::max<int64_t>(options.fixBugs() ? whole / 4 : whole / 4 % 256, 1);
    left = std::max<int64_t>(left / 4, 1);
  }
  // Where whole was cut to a byte, left can exceed it: at 400 of 400 hit points they are 44 and
  // 200. The negative result is raised to 1, and the status bonus is added after that.
  const int64_t byHp = std::max<int64_t>((whole - left) * rateWithBall(ball, options) / whole, 1);
  return static_cast<int>(std::min<int64_t>(byHp + statusBonus(options), CERTAIN));
}

std::optional<double> Catching::chance(const CatchOptions& options) {
  // A mod may change the outcome in ways that cannot be foretold without a roll, so no number is
  // given.
  if (Runtime::wantsHook("catch.rate"_n)) return std::nullopt;
  const int final = rate(options);
  return final == CERTAIN ? 100 : final * 100.0 / 256;
}

Catching::Throw Catching::attempt(const CatchOptions& options) {
  const Throw thrown = Runtime::wantsHook("catch.rate"_n) ? attemptWithMods(options) : vanillaAttempt(options);
  // The battle hears of the catch before the event goes out, so listeners find that already done.
  // Without a battle this step is skipped, but the event is still sent.
  if (Battle* battle = objectOf<Battle>(options.battle()); battle && thrown.caught)
    Experience(*battle).caught(options.mon());
  if (Runtime::wants("battle.ball_thrown"_n))
    Runtime::emit("battle.ball_thrown"_n, Table::make({{"battle"_n, options.battle()},
                                                       {"ball"_n, options.ball()},
                                                       {"caught"_n, thrown.caught},
                                                       {"rate"_n, thrown.rate},
                                                       {"mon"_n, options.mon()},
                                                       {"species"_n, orAbsent(options.species())}}));
  return thrown;
}

// A catch is as likely as four holds running, so each hold has the fourth root of its chance.
int Catching::wobbles(const Throw& thrown, const Dice& dice) {
  if (thrown.caught) return MOST_WOBBLES;
  // A rate of 16 is a sixteenth of 256, its fourth root is a half, and holds becomes 128, so each
  // rock comes about half the time. Even a failed throw can reach MOST_WOBBLES.
  const int holds = static_cast<int>(256 * std::sqrt(std::sqrt(thrown.rate / 256.0)));
  int count = 0;
  while (count < MOST_WOBBLES && dice.byte() < holds) count++;
  return count;
}

int Catching::caughtLandmark(const CatchOptions& options) {
  // The contest goes before a landmark given outright, and that before the maps. The constant
  // serves only where the landmark table has no index.
  if (options.bugContest())
    return options.landmarks().table("LANDMARK_NATIONAL_PARK"_n).get("index"_n).integer(LANDMARK_NATIONAL_PARK);
  if (options.landmark()) return *options.landmark();
  // All healing houses share one upper floor.
  const bool upstairs = options.map().get("id"_n).text() == "VOSKCENTER_2F" && !options.backupMap().absent();
  return (upstairs ? options.backupMap() : options.map()).get("landmark"_n).integer();
}

void Catching::stampCaughtData(const Monster& monster, const CatchOptions& options) {
  if (!Mon::hasCaughtData(options.version())) return;
  const Value gender = options.playerGender();
  // playerGender must be the player's own by now. Options kept from a throw still hold the
  // monster's gender there, which would be stamped instead of the one in the save.
  Mon::setCaughtData(monster, {.timeOfDay = options.timeOfDay(),
                               .landmark = caughtLandmark(options),
                               .playerGender = gender.absent() ? Save(options.save()).player().gender() : gender,
                               .level = options.level()});
}

}  // namespace kirvane::gen2
