/*
 * Works out whether a hit lands, whether it is critical and how much damage it does, in integers
 * that round down at each step. A DamageOptions carries the inputs and calc turns it into a
 * DamageInfo, going through stat selection, the base formula, the multipliers and a random
 * variation. The records let mods read those inputs, change them and hand them back through
 * DamageOptions::of. Nothing is stored between calls; the dice passed in are the only thing that
 * moves on, so the order and number of draws count.
 */
#include "battle/gen2/rules/Damage.h"

#include "base/Tables.h"
#include "battle/gen2/records/ModRecords.h"
#include "core/GameVersion.h"
#include "kirvane/Stats.h"

namespace kirvane::gen2 {

namespace {

// Odds grow with the level: level 0 is one in 15, level 2 one in 4, and from level 4 on they stay
// at one in 2.
constexpr int CRITICAL_CHANCES[] = {15, 8, 4, 3, 2, 2, 2};  // one in so many, by level
constexpr int HIGHEST_CRITICAL_LEVEL = 6;
// Multiplying a figure of this size by any int still fits in 64 bits, which is what scaled relies
// on.
constexpr int64_t ABOVE_ANY_HIT = 1'000'000'000;  // keeps a mod's figures from overflowing

Table fighterRecord(const DamageOptions::Fighter& fighter, const Name& physical, const Name& special) {
  return Table::make({{physical, fighter.physical},
                      {special, fighter.special},
                      {"types"_n, listFrom(fighter.types)},
                      {"stages"_n, fighter.stages}});
}

// A record that lacks the split special stat may give a single "special" instead, which then
// serves for either side.
DamageOptions::Fighter fighterFrom(const Table& record, const Name& physical, const Name& special) {
  return {record.get(physical).integer(1), record.get(special).integer(record.get("special"_n).integer(1)),
          typeIds(record.table("types"_n)), StatStages(record.get("stages"_n))};
}

// Picks the pair of stats the hit uses, attack first. The order is stages, screen, reduction to a
// byte, then halving; moving the screen or the halving across the reduction would change the
// result.
std::pair<int, int> statsOfHit(const DamageOptions& hit, bool physical) {
  int attackStage = hit.attacker.stages.of(physical ? battleStats::ATTACK : battleStats::SPECIAL_ATTACK);
  int defenseStage = hit.defender.stages.of(physical ? battleStats::DEFENSE : battleStats::SPECIAL_DEFENSE);
  // A critical hit ignores the attacker's lowered attack and the defender's raised defence, but
  // keeps stages that favour the attacker. It also ignores the screen below.
  if (hit.critical) attackStage = std::max(attackStage, 0), defenseStage = std::min(defenseStage, 0);
  const int attack = Stats::applyStage(physical ? hit.attacker.physical : hit.attacker.special, attackStage);
  int defense = Stats::applyStage(physical ? hit.defender.physical : hit.defender.special, defenseStage);
  if (hit.screen && !hit.critical) defense *= 2;
  const bool fixed = hit.reflectOverflowFixed.value_or(GameVersion::active().fixes.contains("reflectOverflow"));
  auto stats = Damage::truncateStats(attack, defense, fixed);
  if (hit.defenseHalved) stats.second = std::max(1, stats.second / 2);
  return stats;
}

// Capped before the multiplication so that it can't overflow, and after it so that the next step
// starts in range.
int64_t scaled(int64_t damage, int64_t times, int over) {
  return std::min(std::min(damage, ABOVE_ANY_HIT) * times / over, ABOVE_ANY_HIT);
}

}  // namespace

// The variation and the overflow rule are left out here, though DamageOptions::of reads them: a
// mod that adds either one fixes it, otherwise the variation is rolled and the rule comes from the
// edition.
Table DamageOptions::record() const {
  return Table::make({{"level"_n, level},
                      {"power"_n, power},
                      {"moveType"_n, orAbsent(moveType)},
                      {"attacker"_n, fighterRecord(attacker, "attack"_n, "specialAttack"_n)},
                      {"defender"_n, fighterRecord(defender, "defense"_n, "specialDefense"_n)},
                      {"types"_n, types},
                      {"matchups"_n, matchups.list()},
                      {"critical"_n, critical},
                      {"itemBoostPercent"_n, itemBoostPercent ? Value(itemBoostPercent) : Value()},
                      {"weatherPercent"_n, weatherPercent},
                      {"badgeTypeBoost"_n, badgeTypeBoost},
                      {"screen"_n, screen},
                      {"defenseHalved"_n, defenseHalved},
                      {"random"_n, functionOf(dice)}});
}

DamageOptions DamageOptions::of(const Table& record) {
  const Value fixed = record.get("reflectOverflowFixed"_n);
  return {.level = record.get("level"_n).integer(1),
          .power = record.get("power"_n).integer(),
          .moveType = record.get("moveType"_n).text(),
          .attacker = fighterFrom(record.table("attacker"_n), "attack"_n, "specialAttack"_n),
          .defender = fighterFrom(record.table("defender"_n), "defense"_n, "specialDefense"_n),
          .types = record.table("types"_n),
          .matchups = Matchups(record.table("matchups"_n)),
          .critical = record.get("critical"_n).truthy(),
          .itemBoostPercent = amountOf(record.get("itemBoostPercent"_n)),
          .weatherPercent = record.get("weatherPercent"_n).integer(10),
          .badgeTypeBoost = record.get("badgeTypeBoost"_n).truthy(),
          .screen = record.get("screen"_n).truthy(),
          .defenseHalved = record.get("defenseHalved"_n).truthy(),
          .variation = CountSlot(record, "variation"_n).known(),
          .reflectOverflowFixed = fixed.absent() ? std::nullopt : std::optional(fixed.truthy()),
          .dice = diceOf(record.get("random"_n))};
}

// The same-type flag and the variation are absent when calc returned before reaching them.
Table DamageInfo::record() const {
  return Table::make({{"effectiveness"_n, effectiveness},
                      {"typeMult"_n, effectiveness},
                      {"critical"_n, critical},
                      {"crit"_n, critical},
                      {"physical"_n, physical},
                      {"stab"_n, orAbsent(stab)},
                      {"variation"_n, orAbsent(variation)}});
}

// Both stats shrink together, which roughly keeps their ratio: 600 against 400 becomes 150 against
// 100. With 1100 one pass leaves 275, which wraps to 19; with the fix a second pass gives 68.
std::pair<int, int> Damage::truncateStats(int attack, int defense, bool fixed) {
  while (attack > 255 || defense > 255) {
    attack = std::max(attack / 4, 1);
    defense = std::max(defense / 4, 1);
    if (!fixed) break;
  }
  return {attack % 256, defense % 256};
}

// The chart's category wins. Without one, the listed types are physical and any other type is
// special.
bool Damage::isPhysical(const std::string& moveType, const Table& types) {
  const Value category = types.table(Value(moveType)).get("category"_n);
  if (category.truthy()) return category.text() == hitKind::PHYSICAL;
  return isAmong(moveType, {"NORMAL", "FIGHTING", "FLYING", "POISON", "GROUND", "ROCK", "BUG", "GHOST", "STEEL"});
}

int Damage::criticalLevel(bool focusEnergy, bool highCritMove, bool scopeLens) {
  return focusEnergy + 2 * highCritMove + scopeLens;
}

// Levels from a mod can lie outside the table, so they are clamped first.
bool Damage::rollCritical(int level, const Dice& dice) {
  return dice.below(CRITICAL_CHANCES[std::clamp(level, 0, HIGHEST_CRITICAL_LEVEL)]) == 0;
}

// Level 50, power 80 and equal stats give 22 * 80 = 1760, then 1760 / 50 = 35. A defence that
// wrapped to 0 counts as 1, to avoid dividing by zero.
int64_t Damage::base(int level, int power, int attack, int defense) {
  const int64_t strength = scaled(std::max(level, 0) * int64_t{2} / 5 + 2, std::max(power, 0), 1);
  return strength * attack / std::max(defense, 1) / 50;
}

// The cap comes before the minimum is added, so the top is 997 + 2 = 999.
int Damage::capped(int64_t base) {
  return static_cast<int>(std::min<int64_t>(base, MAX_DAMAGE - MIN_DAMAGE)) + MIN_DAMAGE;
}

// A base of 35 becomes 37 once capped, 55 with the same-type bonus, 110 against a doubling type
// and 93 at a variation of 85. A move without power returns zero damage at neutral effectiveness
// and draws nothing.
DamageInfo Damage::calc(const DamageOptions& hit) {
  DamageInfo info{.physical = isPhysical(hit.moveType, hit.types)};
  if (hit.power <= 0) return info;
  const auto [attack, defense] = statsOfHit(hit, info.physical);
  int64_t damage = scaled(base(hit.level, hit.power, attack, defense), 100 + std::max(hit.itemBoostPercent, 0), 100);
  info.critical = hit.critical;
  damage = capped(hit.critical ? damage * 2 : damage);
  damage = std::max<int64_t>(1, scaled(damage, hit.weatherPercent, 10));
  // The badge adds an eighth, and at least one point, before the same-type bonus, which therefore
  // multiplies it too.
  if (hit.badgeTypeBoost) damage += std::max<int64_t>(1, damage / 8);
  info.stab = std::ranges::count(hit.attacker.types, hit.moveType) > 0;
  if (*info.stab) damage = scaled(damage, 15, 10);

  info.effectiveness = hit.matchups.multiplier(hit.moveType, hit.defender.types);
  // An immune target leaves the damage at 0 and uses no random draw.
  if (info.effectiveness == 0) return info;
  // Each of the target's types is applied and rounded on its own; one combined multiplier could
  // give another result.
  for (const int factor : hit.matchups.factors(hit.moveType, hit.defender.types))
    damage = std::max<int64_t>(1, scaled(damage, factor, Matchups::NEUTRAL));

  info.variation = hit.variation ? *hit.variation : MIN_VARIATION + hit.dice.below(MAX_VARIATION - MIN_VARIATION + 1);
  if (damage >= 2) damage = scaled(damage, *info.variation, 100);
  info.damage = static_cast<int>(std::clamp<int64_t>(damage, 1, MAX_DAMAGE));
  return info;
}

// A move with no accuracy figure can't miss and draws nothing.
bool Damage::rollHit(int accuracy, int accuracyStage, int evasionStage, const Dice& dice) {
  if (accuracy <= 0) return true;
  // An aim that has sunk to nothing is not raised again by the target's clumsiness.
  const bool hopeless = Stats::applyStage(100, accuracyStage) * int64_t{accuracy} < 100;
  // Evasion goes in with its sign turned, so one stage of it works like one lost stage of
  // accuracy. Draws run from 0 to 99, so a chance of 100 or more is a sure hit.
  const int chance = hopeless ? 1 : Stats::applyStage(Stats::applyStage(accuracy, accuracyStage), -evasionStage);
  return dice.below(100) < chance;
}

}  // namespace kirvane::gen2
