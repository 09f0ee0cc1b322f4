/*
 * Builds the record that a monster fights with and changes the parts of it that take more than
 * setting a field. make starts it off from the party's monster and its species; after that, stages
 * are kept apart from the stats and only combined when stagedStat is asked.
 */
#include "kirvane/rules/Battler.h"

#include "core/Data.h"
#include "core/Strings.h"
#include "core/Timing.h"
#include "kirvane/Stats.h"
#include "kirvane/rules/BadgeBoost.h"

namespace kirvane {

// The place in KEYS is cast to the enum, so both must keep the same order, as must LABELS below:
// "speed" is at 2 in all three.
std::optional<BattleStat> StatStages::named(std::string_view key) {
  for (size_t at = 0; at < KEYS.size(); at++)
    if (key == KEYS[at].text()) return static_cast<BattleStat>(at);
  return std::nullopt;
}

std::string StatStages::label(BattleStat stat) {
  static constexpr const char* LABELS[] = {Strings::source("ATTACK"),   Strings::source("DEFENSE"),
                                           Strings::source("SPEED"),    Strings::source("SPECIAL"),
                                           Strings::source("ACCURACY"), Strings::source("EVADE")};
  return Strings::get(LABELS[static_cast<size_t>(stat)]);
}

// Stats::ensure runs before HP and stats are read from the monster. The shown values start out
// equal to the real ones.
Battler Battler::make(const Table& data, Monster mon, bool isPlayer, const Table& save) {
  const Species species = mon.speciesIn(data);
  if (species.absent()) throw Error("unknown species " + mon.species());
  Stats::ensure(species, mon);
  const Table boosts = Data(data).constants().table("badgeBoosts"_n);
  Battler battler(Table::make({{"mon"_n, mon},
                               {"def"_n, species},
                               {"name"_n, mon.displayName(data)},
                               {"isPlayer"_n, isPlayer},
                               {"badges"_n, isPlayer && !save.absent() ? BadgeBoost::heldIn(save, boosts) : Table()},
                               {"badgeBoosts"_n, boosts},
                               {"statuses"_n, data.table("statuses"_n)}}));
  battler.shownHP(mon.hp());
  battler.shownPx(Timing::hpBarPixels(mon.hp(), std::max(1, mon.maxHp())));
  battler.shownStatus(mon.status());
  battler.stages(StatStages(Table::make()));
  battler.curStats(mon.stats());
  battler.curTypes(species.types());
  battler.curMoves(mon.ensure("moves"_n));
  return battler;
}

std::string Battler::displayName() const {
  return isPlayer() ? name() : Strings::get("Enemy %s", name());
}

// Only the first place that has the name changes: "ROCKY fainted" becomes "Enemy ROCKY fainted".
// An empty name is left alone, since find would match it at the very start.
std::string Battler::prefixEnemy(std::string line) const {
  const std::string bare = name();
  const size_t at = isPlayer() || bare.empty() ? line.npos : line.find(bare);
  return at == line.npos ? line : line.replace(at, bare.size(), displayName());
}

// The sum is made in 64 bits so that a huge step cannot overflow before the clamp. From 5, a step
// of 2 ends at 6 and gives true; from 6 it gives false.
bool Battler::shiftStage(BattleStat stat, int by) {
  const int before = stages()[stat];
  const int after = static_cast<int>(std::clamp<int64_t>(int64_t{before} + by, -StatStages::MOST, StatStages::MOST));
  if (after != before) ensure("stages"_n).set(StatStages::key(stat), after);
  return after != before;
}

int Battler::stagedStat(BattleStat stat) const {
  return Stats::applyStage(curStats().get(StatStages::key(stat)).integer(), stages()[stat]);
}

void Battler::clearRampage() {
  thrashTurns({});
  thrashMove({});
  thrashAnnounced(false);
}

void Battler::clearTrapping() {
  if (absent()) return;
  trappingTurns({});
  trapMove({});
  trapDamage({});
  trapHitSfx({});
}

}  // namespace kirvane
