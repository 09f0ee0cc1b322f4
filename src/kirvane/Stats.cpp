#include "kirvane/Stats.h"

#include <algorithm>
#include <cmath>

#include "base/ModCode.h"
#include "base/PlainFunction.h"
#include "base/Random.h"

namespace kirvane {

namespace {

constexpr int STAGES = 6, HIGHEST_STAT = 999;
constexpr int STAGE_PERCENT[] = {25, 28, 33, 40, 50, 66, 100, 150, 200, 250, 300, 350, 400};

// In doubles, so that no number of a mod's can overflow it.
int calcOne(Stat stat, double base, double dv, int statExp, double level) {
  const double root = std::min(std::ceil(std::sqrt(std::max(statExp, 0))), 255.0);
  const double grown = std::floor(((base + dv) * 2 + std::floor(root / 4)) * level / 100);
  return Value(grown + (stat == Stat::hp ? level + 10 : 5)).integer();
}

bool isComplete(const StatBlock& stats) {
  return std::ranges::all_of(StatBlock::KEYS, [&](const Name& key) { return stats.get(key).kind() == Kind::number; });
}

Values rollForMod(const Values& arguments) {
  const Function dice(arguments[0]);
  if (dice.absent()) return {Stats::randomDVs()};
  return {Stats::randomDVs([&](int low, int high) {
    return std::clamp(ModCode::run(dice, {low, high})[0].integer(), low, high);
  })};
}

Values ensureForMod(const Values& arguments) {
  Stats::ensure(Species(arguments[0]), Monster(arguments[1]));
  return {arguments[1]};
}

}  // namespace

StatBlock Stats::randomDVs(const Dice& dice) {
  StatBlock dvs(Table::make());
  int lowBits = 0;
  for (const Stat stat : {Stat::attack, Stat::defense, Stat::speed, Stat::special}) {
    const int dv = dice ? dice(0, HIGHEST_DV) : gameRandom().between(0, HIGHEST_DV);
    dvs.put(stat, dv);
    lowBits = lowBits * 2 + dv % 2;
  }
  dvs.put(Stat::hp, lowBits);
  return dvs;
}

StatBlock Stats::calc(const Species& species, int level, const StatBlock& dvs, const StatBlock& statExp) {
  const StatBlock base = species.baseStats();
  StatBlock stats(Table::make());
  for (const Stat stat : ORDER) stats.put(stat, calcOne(stat, base[stat], dvs[stat], statExp[stat], level));
  return stats;
}

void Stats::ensure(const Species& species, Monster monster) {
  if (monster.absent() || isComplete(monster.stats()) || species.baseStats().absent()) return;
  monster.stats(calc(species, monster.level(), monster.dvs(), monster.statExp()));
  const double most = monster.maxHp(), stored = monster.get("hp"_n).numeric().value_or(most);
  monster.hp(static_cast<int>(std::fmax(0, std::fmin(stored, most))));
}

int Stats::applyStage(int value, int stage) {
  const int64_t percent = STAGE_PERCENT[std::clamp(stage, -STAGES, STAGES) + STAGES];
  return static_cast<int>(std::clamp<int64_t>(value * percent / 100, 1, HIGHEST_STAT));
}

bool Stats::isShiny(const StatBlock& dvs) {
  constexpr int SHINY_ATTACK[] = {2, 3, 6, 7, 10, 11, 14, 15};
  return dvs[Stat::defense] == 10 && dvs[Stat::speed] == 10 && dvs[Stat::special] == 10 &&
         std::ranges::count(SHINY_ATTACK, dvs[Stat::attack]) > 0;
}

Table Stats::face() {
  Table order = Table::make();
  for (const Name& key : StatBlock::KEYS) order.append(key.text());
  return Table::make({{"ORDER"_n, order},
                      {"randomDVs"_n, Function(rollForMod)},
                      {"calc"_n, plainFunction(calc)},
                      {"ensure"_n, Function(ensureForMod)},
                      {"applyStage"_n, plainFunction(applyStage)},
                      {"isShiny"_n, plainFunction(isShiny)}});
}

}  // namespace kirvane
