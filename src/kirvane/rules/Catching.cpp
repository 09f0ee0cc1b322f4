/*
 * Decides whether a thrown ball catches its target and how often it shakes, and works out the same
 * odds in percent. Both attempt and chance begin by building Odds from the throw, so they weigh
 * the same ball, status, rate and remaining HP. A record's own attempt function goes before the
 * formula, which serves when that call yields nothing; chance gives no number for such a record.
 * The formula takes no draw, one or two from the Rng, depending on how early the catch is settled.
 */
#include "kirvane/rules/Catching.h"

#include <cmath>

#include "base/BoundForMods.h"
#include "hooks/RecordCall.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

constexpr CatchResult CAUGHT{true, CatchResult::MOST_SHAKES};
constexpr int UNKNOWN_STATUS_SHAKE_BONUS = 5;

// What a throw and its preview share. In doubles, so that no number of a mod's can overflow it.
struct Odds {
  explicit Odds(const BallThrow& thrown)
      : ball(thrown.ballDef.absent() ? Catching::ballDef({}, thrown.ball) : thrown.ballDef),
        ailing(thrown.targetMon.status().has_value()),
        status(Status::recordFor(thrown.statuses, thrown.targetMon.status())),
        rate(thrown.rateOverride.value_or(thrown.targetDef.catchRate())) {
    // The quarter is at least 1, so nearly no HP cannot divide by zero. With 100 of 100 HP and a
    // factor of 12 this gives 2125 / 25 = 85; at 20 HP it is 2125 / 5 = 425, held to 255.
    const double quarter = std::max(1, thrown.targetMon.hp() / 4);
    weakness = std::min(255.0, std::floor(std::floor(thrown.targetMon.maxHp() * 255.0 / ball.hpFactor()) / quarter));
  }

  CatchResult roll(const Rng& rng) const {
    if (ball.autoCatch()) return CAUGHT;
    // A status bonus above the first draw catches at once. The second draw is taken only when the
    // first is within the rate, so reordering these tests would shift all later draws of a shared
    // source.
    const double first = 1.0 * rng(0, ball.randMax()) - status.catchBonus();
    if (first < 0 || (first <= rate && rng(0, 255) <= weakness)) return CAUGHT;

    // Only a failed throw gets here, and no draw is made for the shakes. A rate of 45, a wobble
    // factor of 255 and a weakness of 85 give a grip of 17 and a nearness of 5, so no shake; a
    // status bonus of 5 lifts that to 10, so one.
    const double grip = std::floor(rate * 100 / ball.wobbleFactor());
    double nearness = grip > 255 ? 255 : std::floor(weakness * grip / 255);
    if (ailing) nearness += status.shakeBonus().value_or(UNKNOWN_STATUS_SHAKE_BONUS);
    return {false, (nearness >= 10) + (nearness >= 30) + (nearness >= 70)};
  }

  BallRecord ball;
  bool ailing;
  StatusRecord status;
  double rate;
  double weakness;  // from how little HP it has left, up to 255
};

Table attemptContext(const BallThrow& thrown, const BallRecord& ball, const Rng& rng) {
  Table context = Table::make({{"ballDef"_n, ball},
                               {"targetMon"_n, thrown.targetMon},
                               {"targetDef"_n, thrown.targetDef},
                               {"rng"_n, rng.absent() ? Rng::game() : rng},
                               {"rateOverride"_n, thrown.rateOverride ? Value(*thrown.rateOverride) : Value()},
                               {"battle"_n, thrown.battle}});
  BallThrow again = thrown;
  again.battle = {};  // a context that a mod hangs on the battle would keep both for ever
  // The mod may rewrite the rate first, so that is read when it calls.
  context.set("vanillaAttempt"_n, boundForMods(context, [again, rng](const Values& given) mutable {
                // Anything but a number drops the override, and the species' own rate counts
                // again.
                const Value rate = Table(given[0]).get("rateOverride"_n);
                again.rateOverride = rate.kind() == Kind::number ? std::optional(rate.integer()) : std::nullopt;
                // This goes straight to the roll and not through attempt, so a record's function
                // can use the formula without calling itself.
                return Odds(again).roll(rng).answer();
              }));
  return context;
}

}  // namespace

const BuiltInRecords& Catching::builtIn() {
  static thread_local const BuiltInRecords balls = [] {
    BuiltInRecords made;
    made.add(
        "DIZOZE_VEVE",
        Table::make({{"randMax"_n, 0}, {"autoCatch"_n, true}, {"tossAnim"_n, "ULTRATOSS_ANIM"}, {"flicker"_n, true}}));
    const auto add = [&](const char* id, int randMax, int hpFactor, const char* tossAnim, const Value& flicker = {}) {
      made.add(id, Table::make({{"randMax"_n, randMax},
                                {"hpFactor"_n, hpFactor},
                                {"wobbleFactor"_n, randMax},
                                {"tossAnim"_n, tossAnim},
                                {"flicker"_n, flicker}}));
    };
    add("VOSK_BALL", 255, 12, "TOSS_ANIM");
    add("GREAT_BALL", 200, 8, "GREATTOSS_ANIM");
    add("ULTRA_BALL", 150, 12, "ULTRATOSS_ANIM", true);
    add("SAFARI_BALL", 150, 12, "ULTRATOSS_ANIM");
    return made;
  }();
  return balls;
}

BallRecord Catching::ballDef(const Table& data, std::string_view ball) {
  return BallRecord(builtIn().findOrOurs(data.table("balls"_n), ball));
}

CatchResult Catching::attempt(const BallThrow& thrown, const Rng& rng) {
  const Odds odds(thrown);
  if (Function(odds.ball.get(BallRecord::ATTEMPT)).absent()) return odds.roll(rng);
  const auto answer =
      callField(odds.ball, BallRecord::ATTEMPT, {attemptContext(thrown, odds.ball, rng)}, "ball", thrown.ball);
  return answer ? CatchResult::fromAnswer(*answer) : odds.roll(rng);
}

std::optional<double> Catching::chance(const BallThrow& thrown) {
  const Odds odds(thrown);
  if (!Function(odds.ball.get(BallRecord::ATTEMPT)).absent()) return std::nullopt;
  if (odds.ball.autoCatch()) return 100;
  // Counts the first draws that roll would accept: those below the bonus catch outright, the
  // others up to rate plus bonus still need the second draw. With rate 45, randMax 255, no bonus
  // and weakness 85, that is 46 * 86 / 256 = 15.45 of 256, about 6 percent.
  const double outcomes = odds.ball.randMax() + 1, bonus = odds.status.catchBonus();
  const double automatic = std::clamp(bonus, 0.0, outcomes);
  const double passed = std::clamp(odds.rate + bonus + 1, automatic, outcomes);
  return (automatic + (passed - automatic) * (odds.weakness + 1) / 256) * 100 / outcomes;
}

}  // namespace kirvane
