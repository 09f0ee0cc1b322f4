/*
 * Pays a monster for a win and raises its level. Apply first adds the stat experience, then asks
 * for the points, adds them to the total up to the cap, and goes through the new levels one at a
 * time. The stat experience has to come first, because the stats worked out at each level are
 * built on it. Mods can change the points through one hook and hear of each level through an
 * event.
 */
#include "kirvane/rules/Experience.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "core/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"
#include "kirvane/Growth.h"
#include "kirvane/Stats.h"
#include "kirvane/rules/BattleLines.h"

namespace kirvane {

namespace {

// The clamping is done in doubles before the cast, and fmax turns a NaN into the least.
int wholePoints(double points, int least) {
  return static_cast<int>(std::fmin(std::fmax(std::floor(points), least), INT_MAX));
}

int pointsFor(const Monster& monster, const Experience::Win& win, const Table& constants) {
  if (!Runtime::wantsHook("exp.gain"_n)) return Experience::gainFor(win, constants);
  // The formula reads the table it is given, so a hook can change the win before passing it on.
  // The monster is there for mods to look at; the formula ignores it.
  const auto builtIn = [&](const Values& given) {
    const Table asked(given[0]);
    return Values{Experience::gainFor(
        {Species(asked.get("defeatedDef"_n)), asked.get("level"_n).integer(), asked.get("isTrainer"_n).truthy(),
         asked.get("participants"_n).integer(), asked.get("traded"_n).truthy()},
        constants)};
  };
  const Table asked = Table::make({{"defeatedDef"_n, win.defeatedDef},
                                   {"level"_n, win.level},
                                   {"isTrainer"_n, win.isTrainer},
                                   {"participants"_n, win.participants},
                                   {"traded"_n, win.traded},
                                   {"mon"_n, monster}});
  const auto isNumber = [](const Values& answer) { return !std::isnan(answer[0].number(NAN)); };
  // A mod may bring the gain down to 0, though the formula itself gives at least 1.
  return wholePoints(askMods("exp.gain"_n, builtIn, {asked}, isNumber)[0].number(), 0);
}

void train(Monster monster, const Experience::Win& win) {
  StatBlock earned(monster.ensure("statExp"_n));
  for (const Stat stat : Stats::ORDER) {
    // The share is rounded down: a base stat of 45 split two ways adds 22. The sum is made in 64
    // bits and held to the most before it is stored.
    const int64_t share = win.defeatedDef.baseStats()[stat] / std::max(1, win.participants);
    earned.put(stat, static_cast<int>(std::clamp<int64_t>(earned[stat] + share, 0, Stats::MOST_STAT_EXP)));
  }
}

}  // namespace

int Experience::gainFor(const Win& win, const Table& constants) {
  const Table tuning = constants.table("exp"_n);
  const double divisor = tuning.get("divisor"_n).finite();
  const double base = win.defeatedDef.baseExp() / std::max(1, win.participants);
  // Rounds down after each factor. A base of 64 at level 10 gives 640 / 7 = 91, then 136 when
  // traded and 204 against a trainer; rounding once at the end would give 205. A divisor that is
  // missing or not positive counts as 7.
  double points = std::floor(base * win.level / (divisor > 0 ? divisor : 7));
  if (win.traded) points = std::floor(points * tuning.get("tradedMult"_n).finite(1.5));
  if (win.isTrainer) points = std::floor(points * tuning.get("trainerMult"_n).finite(1.5));
  return wholePoints(points, 1);
}

Experience::Gain Experience::apply(const Table& data, Monster monster, const Win& win) {
  train(monster, win);
  Gain gain{.points = pointsFor(monster, win, Data(data).constants())};

  const Species species = monster.speciesIn(data);
  const Growth growth(data, species);
  const int cap = levelCap(data), most = std::max(growth.expFor(cap), monster.exp());  // it may be beyond a lowered cap
  // The sum is made in 64 bits, as the points alone may be close to the limit of an int.
  monster.exp(static_cast<int>(std::min<int64_t>(int64_t{monster.exp()} + gain.points, most)));

  const int reached = growth.levelFor(monster.exp(), cap);
  // The level is raised as the test is made: from 12 to a reached 14 the body runs for 13 and 14.
  // When the level reached is not above the present one it does not run, so no level is ever lost
  // here.
  for (int level = monster.level(); level++ < reached;) {
    monster.level(level);
    // Comes before the event, so that listeners find the stats of the new level.
    restat(species, monster);
    gain.levels.push_back(level);
    if (Runtime::wants("kirvane.level_up"_n))
      Runtime::emit("kirvane.level_up"_n, Table::make({{"mon"_n, monster},
                                                       {"level"_n, level},
                                                       {"prevLevel"_n, level - 1},
                                                       {"learnable"_n, listOf(movesLearnedAt(species, level))}}));
  }
  return gain;
}

std::vector<std::string> Experience::movesLearnedAt(const Species& species, int level) {
  std::vector<std::string> moves;
  for (const Species::Lesson& lesson : species.learnset())
    if (lesson.level() == level) moves.push_back(lesson.move());
  return moves;
}

int Experience::levelCap(const Table& data) {
  return std::max(1, Data(data).constants().get("levelCap"_n).integer(Monster::HIGHEST_LEVEL));
}

void Experience::restat(const Species& species, Monster monster) {
  // Must be read before the new stats are written, or the growth would come out as 0. If the most
  // goes from 30 to 33, the HP gets 3 more.
  const int before = monster.maxHp();
  const StatBlock fresh = Stats::calc(species, monster.level(), monster.dvs(), monster.statExp());
  StatBlock stats(monster.ensure("stats"_n));
  for (const Stat stat : Stats::ORDER) stats.put(stat, fresh[stat]);
  monster.changeHp(1.0 * monster.maxHp() - before);
}

}  // namespace kirvane
