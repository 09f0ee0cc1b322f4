/*
 * Works out what one strike does, from the move's category through the critical hit, the two stats
 * and the level to the types and the random factor. It also holds the rolls for critical hits and
 * accuracy, and the badge boosts that feed the stats. Extra badge boosts are counted on the
 * battler by stageChanged and take effect when applyBadgeBoost next reads them. The critical roll
 * is drawn before the damage factor, and several early returns draw nothing, so moving a step
 * changes the sequence of draws.
 */
#include "kirvane/rules/Damage.h"

#include <cmath>
#include <set>

#include "base/Logger.h"
#include "hooks/ModTag.h"
#include "hooks/Runtime.h"
#include "kirvane/Stats.h"
#include "kirvane/rules/BadgeBoost.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

constexpr int HIGHEST_BYTE = 255, HIGHEST_BOOSTED = 999;
constexpr int MOST_EXTRA_BOOSTS = 1000;  // far more than take any stat to its top
constexpr std::string_view HIGH_CRIT_MOVES[] = {"KARATE_CHOP", "RAZOR_LEAF", "CRABHAMMER", "SLASH"};

// The value is clamped before the shift, so it can neither overflow nor be negative: 40 doubled
// three times would be 320 and becomes 255.
int doubled(int value, int times) {
  return std::min(HIGHEST_BYTE, std::clamp(value, 0, HIGHEST_BYTE) << times);
}

// Clamps while still a double, because casting a number that an int cannot hold is undefined.
int wholeDamage(double damage) {
  return static_cast<int>(std::clamp<double>(std::floor(damage), 0, Blow::MOST_DAMAGE));
}

// The move's own category wins over that of its type. An unknown type is warned about once, an
// empty one not at all.
std::string categoryOf(const MoveDef& move) {
  if (const auto own = move.category()) return *own;
  const std::string type = move.type();
  if (const auto ofType = TypeChart::category(type)) return *ofType;
  static std::set<std::string> warned;
  if (!type.empty() && warned.insert(type).second)
    Logger::warn("%smove type %s has no category; treated as physical", ModTag::record(type), type);
  return MoveDef::PHYSICAL;
}

bool isCritical(const Ruleset& ruleset, const Battler& attacker, const MoveDef& move, const Rng& rng) {
  if (!Runtime::wantsHook("battle.crit"_n)) return Damage::critRoll(ruleset, attacker, move.id(), rng, move.highCrit());
  // Reads everything back from the table it is given, so changes made by a hook on the way count.
  // MoveDef is laid over that table only to read its highCrit; when that is unset, the move's id
  // decides.
  const auto roll = [](const Values& given) {
    const Table asked(given[0]);
    return Values{Damage::critRoll(Ruleset(asked.get("ruleset"_n)), Battler(asked.get("attacker"_n)),
                                   asked.get("moveId"_n).text(), Rng(asked.get("rng"_n)), MoveDef(asked).highCrit())};
  };
  const Table asked = Table::make({{"ruleset"_n, ruleset},
                                   {"attacker"_n, attacker},
                                   {"moveId"_n, move.id()},
                                   {"rng"_n, rng.absent() ? Rng::game() : rng},
                                   {"highCrit"_n, move.highCrit() ? Value(*move.highCrit()) : Value()}});
  return Runtime::call("battle.crit"_n, roll, {asked})[0].truthy();
}

struct Matched {
  int attack, defense;
};

Matched statsOfBlow(const Ruleset& ruleset, const Battler& attacker, const Battler& defender, bool special, bool crit,
                    const DamageOptions& options) {
  const BattleStat attack = special ? BattleStat::special : BattleStat::attack;
  const BattleStat defense = special ? BattleStat::special : BattleStat::defense;
  Matched stats;
  // Such a critical hit takes the current stats as they are, without stages, status penalty, badge
  // boosts or screens.
  if (crit && ruleset.critIgnoresStages()) {
    stats = {attacker.curStats().get(StatStages::key(attack)).integer(),
             defender.curStats().get(StatStages::key(defense)).integer()};
  } else {
    stats = {
        Status::penalized(attacker, attack, Damage::applyBadgeBoost(attacker, attack, attacker.stagedStat(attack))),
        Damage::applyBadgeBoost(defender, defense, defender.stagedStat(defense))};
    // A typeless blow does not fall back on the defender's screens; it heeds only those handed to
    // it.
    const Battler screened = options.screens().absent() && !options.typeless() ? defender : options.screens();
    // The doubling must come before the byte test below. Attack 120 against defence 150 behind a
    // screen becomes 120 against 300, and both are then quartered to 30 and 75.
    if (!crit && (special ? screened.lightScreen() : screened.reflect())) stats.defense *= 2;
  }
  // The cartridge divides bytes.
  if (stats.attack > HIGHEST_BYTE || stats.defense > HIGHEST_BYTE)
    stats = {std::max(1, stats.attack / 4), std::max(1, stats.defense / 4)};
  if (options.explode()) stats.defense /= 2;
  // Halving can leave 0, and compute divides by this.
  return {stats.attack, std::max(1, stats.defense)};
}

}  // namespace

DamageOptions DamageOptions::make(const Fields& fields) {
  DamageOptions options(Table::make({{"rng"_n, fields.rng}, {"screens"_n, fields.screens}}));
  options.put("forceCrit"_n, fields.forceCrit);
  options.mark("explode"_n, fields.explode);
  options.mark("typeless"_n, fields.typeless);
  return options;
}

DamageOptions DamageOptions::withRng(const Rng& other) const {
  if (!rng().absent()) return *this;
  DamageOptions copy(Table::make());
  for (const auto& [key, value] : entries()) copy.set(key, value);
  copy.set("rng"_n, other);
  return copy;
}

Values Blow::answer() const {
  Table info = Table::make({{"crit"_n, crit}, {"typeMult"_n, typeMult}});
  if (missed) info.set("missed"_n, true);
  if (ohko) info.set("ohko"_n, true);
  return {damage, info};
}

std::optional<Blow> Blow::fromAnswer(const Values& answer) {
  // NAN marks an answer without a number, so a damage that is itself NaN is refused too.
  const double damage = answer[0].number(NAN);
  if (std::isnan(damage)) return std::nullopt;
  const Table info(answer[1]);
  return Blow{.damage = wholeDamage(damage),
              .crit = info.get("crit"_n).truthy(),
              .typeMult = info.get("typeMult"_n).integer(TypeChart::NEUTRAL),
              .missed = info.get("missed"_n).truthy(),
              .ohko = info.get("ohko"_n).truthy()};
}

// Uses the first row for this stat whose badge is held and whose divisor is positive; later rows
// do not add to it. The boost is applied once and then once more for each extra, rounding down
// each time: 100 at 9 over 8 with one extra goes to 112, then 126.
int Damage::applyBadgeBoost(const Battler& battler, BattleStat stat, int value) {
  const Table badges = battler.badges();
  if (badges.empty() || battler.hazeStatReset()) return value;
  const Name& key = StatStages::key(stat);
  for (const BadgeBoost& row : BadgeBoost::rows(battler.badgeBoosts())) {
    if (row.stat() != key.text() || !badges.get(Value(row.badge())).truthy() || row.den() <= 0) continue;
    const int extra = std::clamp(battler.badgeExtraBoosts().get(key).integer(), 0, MOST_EXTRA_BOOSTS);
    for (int time = 0; time <= extra; time++)
      value = static_cast<int>(std::clamp<double>(std::floor(value * row.num() / row.den()), 1, HIGHEST_BOOSTED));
    break;
  }
  return value;
}

void Damage::reapplyBadgeBoosts(Battler battler, BattleStat changed) {
  const Table badges = battler.badges();
  if (badges.absent()) return;
  if (battler.badgeExtraBoosts().absent()) battler.badgeExtraBoosts(Table::make());
  // Fetched after the line above has made sure it exists, so the counts are written to the table
  // that the battler holds.
  Table extra = battler.badgeExtraBoosts();
  for (const BadgeBoost& row : BadgeBoost::rows(battler.badgeBoosts())) {
    if (!badges.get(Value(row.badge())).truthy()) continue;
    const Value stat(row.stat());
    // The changed stat starts over at a single boost while the others gain one. If attack changes
    // twice and the badges for attack and defence are held, defence has 2 extras and is boosted
    // three times, attack once.
    extra.set(stat, row.stat() == StatStages::key(changed).text() ? 0 : extra.get(stat).finite() + 1);
  }
}

void Damage::stageChanged(const BattleBasics& battle, Battler battler, BattleStat changed) {
  // Done under every ruleset, since applyBadgeBoost skips all boosts while this flag is set.
  battler.hazeStatReset(false);
  if (battle.ruleset().badgeBoostReapplyBug() && !battle.isLink() && battler.isPlayer())
    reapplyBadgeBoosts(battler, changed);
}

bool Damage::critRoll(const Ruleset& ruleset, const Battler& attacker, std::string_view moveId, const Rng& rng,
                      std::optional<bool> highCrit) {
  const int speed =
      ruleset.critUsesBaseSpeed() ? attacker.def().baseStats()[Stat::speed] : attacker.stagedStat(BattleStat::speed);
  // At speed 40 this is 20, doubled to 40, and halved at the end to 20 in 256; a move with high
  // crit gets 160 instead. With focus energy it is 80 in 256, or only 5 where focusEnergyBug is
  // on. The cap of 255 means that even the best chance fails on a draw of 255.
  int chance = speed / 2;
  if (!attacker.focusEnergy())
    chance = doubled(chance, 1);
  else
    chance = ruleset.focusEnergyBug() ? chance / 2 : doubled(chance, 3);
  return rng.below(highCrit.value_or(std::ranges::count(HIGH_CRIT_MOVES, moveId) > 0) ? doubled(chance, 2)
                                                                                      : chance / 2);
}

int Damage::accuracyThreshold(const Ruleset& ruleset, const MoveDef& move, const Battler& attacker,
                              const Battler& defender) {
  if (attacker.xAccuracy()) return SURE_HIT;
  const int aim = attacker.stages()[BattleStat::accuracy], evasion = defender.stages()[BattleStat::evasion];
  if (!ruleset.oneIn256Miss() && move.accuracy() >= 100 && aim >= evasion) return SURE_HIT;
  // From here on 255 is the most, so a draw of 255 still misses. An accuracy of 80 gives 204.
  int threshold = Value(move.accuracy() * double{HIGHEST_BYTE} / 100).integer(HIGHEST_BYTE);
  // Aim comes first and is capped before evasion is applied, so what aim gains beyond 255 cannot
  // make up for evasion.
  for (const int stage : {aim, -evasion}) threshold = std::min(HIGHEST_BYTE, Stats::applyStage(threshold, stage));
  return threshold;
}

double Damage::accuracyChance(const Ruleset& ruleset, const MoveDef& move, const Battler& attacker,
                              const Battler& defender) {
  return accuracyThreshold(ruleset, move, attacker, defender) * 100.0 / SURE_HIT;
}

bool Damage::accuracyRoll(const Ruleset& ruleset, const MoveDef& move, const Battler& attacker, const Battler& defender,
                          const Rng& rng) {
  const int threshold = accuracyThreshold(ruleset, move, attacker, defender);
  // A sure hit takes no draw.
  return threshold == SURE_HIT || rng.below(threshold);
}

bool Damage::isSpecial(std::string_view type) {
  // Goes by the type alone; a category set on the move itself is not seen here.
  return TypeChart::category(type) == MoveDef::SPECIAL;
}

Blow Damage::compute(const Ruleset& ruleset, const Battler& attacker, const Battler& defender, const MoveDef& move,
                     const DamageOptions& options) {
  if (move.power() <= 0) return {};
  const std::string category = categoryOf(move);
  if (category == MoveDef::STATUS) return {};
  const Rng rng = options.rng();
  // A forced result takes no draw. Otherwise the roll happens before the types are looked at, so
  // it is drawn even against an immune target.
  Blow blow{.crit = options.forceCrit() ? *options.forceCrit() : isCritical(ruleset, attacker, move, rng)};

  // In doubles, so that no number of a mod's can overflow it.
  const Matched stats = statsOfBlow(ruleset, attacker, defender, category == MoveDef::SPECIAL, blow.crit, options);
  // A critical hit doubles the level, not the damage. At level 50 with power 40 and equal stats,
  // 22 * 40 = 880 gives 17 + 2 = 19; a critical hit counts as level 100 and gives 33 + 2 = 35.
  const double level = attacker.mon().level() * (blow.crit ? 2.0 : 1.0);
  double damage = std::floor((std::floor(2 * level / 5) + 2) * move.power() * stats.attack / stats.defense);
  damage = std::min(std::floor(damage / 50), 997.0) + 2;

  if (!options.typeless()) {
    const std::string type = move.type();
    if (attacker.hasType(type)) damage = std::floor(damage * 3 / 2);
    blow.typeMult = TypeChart::effectiveness(type, defender.curTypes());
    if (blow.typeMult == 0) return {.typeMult = 0};
    // Each row rounds down by itself, so their order and number matter: 3 halved twice goes to 1
    // and then 0, which counts as missed below.
    for (const int row : TypeChart::rows(type, defender.curTypes()))
      damage = wholeDamage(damage * row / TypeChart::NEUTRAL);
    if (damage == 0) return {.typeMult = blow.typeMult, .missed = true};
    // A damage of 1 skips the factor and its draw.
    if (damage > 1) damage = damage * rng(ruleset.randMin(), ruleset.randMax()) / Ruleset::HIGHEST_FACTOR;
  }
  // The factor may have pushed the damage below 1, yet a blow that got this far takes at least 1.
  blow.damage = std::max(1, wholeDamage(damage));
  return blow;
}

}  // namespace kirvane
