/*
 * Converts between experience and levels along a species' growth curve, and applies what a won
 * battle brings: stat experience, experience, and on a new level the stats and HP that follow.
 * Curve totals come from `totalOnCurve`, and levels are found by walking up those totals, so a
 * curve with its own function works both ways without an inverse. `gainExperience` changes the
 * monster and reports the moves of the levels it crossed, but teaches none: `learnMove` is a
 * separate step for the caller.
 */
#include <algorithm>
#include <climits>
#include <cmath>

#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "hooks/RecordCall.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

Table coefficientRows(const Table& data) {
  return Data(data).species().table("growthRates"_n);
}

double totalOnCurve(const GrowthCurve& curve, int level) {
  // A curve's own `expForLevel` goes before the coefficients, which are read only when it gives no
  // answer.
  if (const auto answer = callField(curve, "expForLevel"_n, {level}, "growth", "rate")) return (*answer)[0].number();
  const Table& row = curve.standIn.absent() ? curve : curve.standIn;
  const auto factor = [&](const Name& key, double otherwise) { return row.get(key).finite(otherwise); };
  const double n = level;
  // Only the cubic part is rounded here, and the constant is subtracted. With 6/5, squared -15,
  // linear 100 and constant 140, level 5 needs 150 - 375 + 500 - 140 = 135; level 1 comes to -54,
  // which `asExperience` raises to 0.
  return std::floor(factor("numerator"_n, 1) * n * n * n / factor("denominator"_n, 1)) +
         factor("squared"_n, 0) * n * n + factor("linear"_n, 0) * n - factor("constant"_n, 0);
}

// Rounded down and within what an int holds; not-a-number is 0.
int asExperience(double amount) {
  // `fmax` returns its other operand for not-a-number. The bounds must come before the cast, since
  // casting a double that an int can't hold is undefined.
  return static_cast<int>(std::fmin(std::fmax(amount, 0), INT_MAX));
}

void tellLevels(const Monster& monster, const Species& species, int from, int to) {
  if (!Runtime::wants("kirvane.level_up"_n)) return;
  // One event for each level crossed: from 5 to 7 it tells of 6 and then 7, each with that level's
  // moves alone.
  for (int before = from; before < to; before++)
    Runtime::emit("kirvane.level_up"_n, Table::make({{"mon"_n, monster},
                                                     {"level"_n, before + 1},
                                                     {"prevLevel"_n, before},
                                                     {"learnable"_n, listFrom(species.movesAt(before + 1))}}));
}

}  // namespace

GrowthCurve Mon::growthFor(const Table& data, const std::string& curve) {
  const Table row = coefficientRows(data).table(Value(curve));
  GrowthCurve merged(Data(data).growthRates().get(Value(curve)));
  merged.standIn = row;
  // Without a record of its own the coefficient row is the curve itself; otherwise it rides along
  // as `standIn` for `totalOnCurve` to fall back on.
  return merged.absent() ? GrowthCurve(row) : merged;
}

GrowthCurve Mon::growthOf(const Table& data, const Monster& monster) {
  return growthFor(data, monster.speciesIn(data).growthRate());
}

Table Mon::curves(const Table& data) {
  Table records = Table::make();
  for (const auto& [id, row] : coefficientRows(data).entries()) {
    // The curve is captured by value, because the function outlives this pass of the loop.
    const Function total([curve = GrowthCurve(row)](const Values& given) {
      return Values{experienceForLevel(curve, given[0].integer())};
    });
    records.set(id, Table::make({{"expForLevel"_n, total}}));
  }
  return records;
}

int Mon::experienceForLevel(const GrowthCurve& curve, int level) {
  return asExperience(totalOnCurve(curve, level));
}

// Stops at the first level whose total is not reached, so the result lies between 1 and MAX_LEVEL,
// and experience below level 2's total, even a negative one, means level 1. The totals have to
// rise with the level for this to hold.
int Mon::levelForExperience(const GrowthCurve& curve, int experience) {
  int level = 1;
  while (level < MAX_LEVEL && experience >= experienceForLevel(curve, level + 1)) level++;
  return level;
}

StatBlock Mon::gainStatExp(Monster monster, const Species& defeated, int participants, bool doubled, bool halved) {
  if (monster.absent()) return {};
  // `words` below is written in place and not stored again, so the block must be there first.
  if (monster.statExp().absent()) monster.statExp(newStatExp());
  const StatSet base = defeated.baseStats();
  StatBlock words = monster.statExp(), gains(Table::make());
  for (const Stat stat : STAT_EXP_ORDER) {
    const int own = base.get(StatBlock::key(stat)).integer();
    const int worth = stat == Stat::special ? base.get("specialAttack"_n).integer(own) : own;
    // Halving, sharing and doubling go in this order, rounding down at each division: a base of
    // 45, halved for two participants, is 22, then 11, and doubled 22.
    const int share = worth / (halved ? 2 : 1) / std::max(participants, 1);
    gains.put(stat, asExperience(share * (doubled ? 2.0 : 1.0)));
    // The cap applies to the stored word only; the returned gain is the uncapped one. Adding as
    // doubles keeps the sum from overflowing.
    words.put(stat, std::min(asExperience(1.0 * words[stat] + gains[stat]), MAX_STAT_EXP));
  }
  return gains;
}

int Mon::experienceGain(const Species& defeated, int level, int participants, bool trainer, const Boosts& boosts) {
  const double worth = defeated.baseExp() / (boosts.halved ? 2 : 1);
  int amount = asExperience(worth * level / 7) / std::max(participants, 1);
  // Each boost rounds down before the next: base 64 at level 10 gives 91, then 136, 204 and 306
  // with all three, where a single multiplication would give 307.
  for (const bool boosted : {boosts.traded, trainer, boosts.luckyEgg})
    if (boosted) amount = asExperience(amount * 1.5);
  return std::max(amount, 1);
}

Mon::LevelUp Mon::gainExperience(Monster monster, int amount, const Table& data) {
  if (monster.absent()) return {};
  const Species species = monster.speciesIn(data);
  const GrowthCurve curve = growthOf(data, monster);
  // A monster already beyond the curve's last total keeps its experience instead of being cut down
  // to it.
  const int before = monster.experience(), limit = std::max(before, experienceForLevel(curve, MAX_LEVEL));
  monster.experience(std::min(asExperience(1.0 * before + std::max(amount, 0)), limit));
  const int from = std::max(monster.level(), 0), to = levelForExperience(curve, monster.experience());
  // The experience is stored by now even when no level is gained, and a level higher than the
  // experience accounts for is not lowered.
  if (to <= from) return {};

  // Read before `stats` replaces the maximum, as `hpAfterGrowing` needs the old one to work out
  // the gain.
  const int most = monster.maxHpOr(1);
  monster.level(to);
  monster.stats(stats(species.baseStats(), monster.dvs(), to, monster.statExp()));
  monster.hpAfterGrowing(most);
  tellLevels(monster, species, from, to);
  return {from, to, species.movesBetween(from, to)};
}

Mon::Learning Mon::learnMove(Monster monster, const std::string& move, const Table& data) {
  MoveList known = monster.absent() ? MoveList() : monster.ensureMoves();
  if (known.has(move)) return {Learning::Outcome::known};
  const MoveEntry entry = MoveEntry::fresh(Data(data).moves(), move);
  // A full list stays untouched and the fresh entry goes back to the caller. An absent monster
  // ends here too.
  if (known.absent() || known.length() >= MoveList::MAX) return {Learning::Outcome::full, entry};
  known.append(entry);
  tellMoveLearned(monster, move);
  return {Learning::Outcome::learned};
}

void Mon::tellMoveLearned(const Monster& monster, const std::string& move) {
  if (Runtime::wants("kirvane.move_learned"_n))
    Runtime::emit("kirvane.move_learned"_n, Table::make({{"mon"_n, monster}, {"moveId"_n, move}}));
}

EvolutionRow Mon::evolutionAtLevel(const Species& species, int level) {
  // The first fitting row in the dataset's order wins, and a level already passed still counts.
  for (const EvolutionRow& row : species.evolutions())
    if (row.method().text() == "EVOLVE_LEVEL" && row.level() <= level) return row;
  return {};
}

}  // namespace kirvane::gen2
