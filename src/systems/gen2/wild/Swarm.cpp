/*
 * Keeps the day's swarms in the save and lays their monsters over the usual encounter tables. The
 * setters store a map or a fish group and raise one daily flag, without which the readers report
 * nothing. Once a new day has cleared that flag, check() wipes what was stored.
 */
#include "systems/gen2/wild/Swarm.h"

#include "base/Merge.h"
#include "systems/gen2/Daily.h"

namespace kirvane::gen2 {

namespace {

constexpr Name KIND_ORDER[] = {"PRIMARY"_n, "SECONDARY"_n};
constexpr Name LONE_SWARM_MAP = "swarmMap"_n;  // the first kind's once more; all that an older save has
constexpr Name SWARM_FLAG = "swarm"_n, FISHING_SWARM = "fishingSwarm"_n, SWARM_DAY = "dailyResetDay"_n;
constexpr std::pair<Name, Name> SWARM_HABITATS[] = {{"grass"_n, "swarmGrass"_n}, {"water"_n, "swarmWater"_n}};

}  // namespace

// The table is the save's own, for set() writes through it. A lone map stands in as the primary
// one until a secondary is recorded.
Table Swarm::maps() const {
  Table byKind = save_.block("swarmMaps"_n);
  if (const Value lone = save_.get(LONE_SWARM_MAP); !lone.absent() && byKind.get(KIND_ORDER[SECONDARY]).absent())
    byKind.set(KIND_ORDER[PRIMARY], lone);
  return byKind;
}

bool Swarm::hasMaps() const {
  return !save_.get(LONE_SWARM_MAP).absent() || !save_.table("swarmMaps"_n).empty();
}

void Swarm::set(const std::string& map, SwarmKind kind) {
  if (save_.absent()) return;
  Daily::ensureFlags(save_).set(SWARM_FLAG, true);
  maps().set(KIND_ORDER[kind], map);
  if (kind == PRIMARY) save_.set(LONE_SWARM_MAP, map);
}

void Swarm::setFishing(int fishSwarm) {
  Table flags = Daily::ensureFlags(save_);
  flags.set(FISHING_SWARM, fishSwarm);
  flags.set(SWARM_FLAG, true);
}

bool Swarm::active() const {
  return Daily::flags(save_).get(SWARM_FLAG).isTrue();
}

std::optional<std::string> Swarm::mapId(SwarmKind kind) const {
  const Value map = active() ? maps().get(KIND_ORDER[kind]) : Value();
  return map.kind() == Kind::text ? std::optional(map.text()) : std::nullopt;
}

// An inactive swarm has no map id and so matches nothing. If both kinds are on one map, the
// primary is the answer.
std::optional<Swarm::SwarmKind> Swarm::onMap(const std::string& map) const {
  for (SwarmKind kind : {PRIMARY, SECONDARY})
    if (mapId(kind) == map) return kind;
  return std::nullopt;
}

int Swarm::fishing() const {
  return active() ? Daily::flags(save_).get(FISHING_SWARM).integer() : 0;
}

Table Swarm::tables(const Table& encounters, const std::string& map) const {
  Table view = encounters;
  if (!onMap(map)) return view;
  for (const auto& [usual, swarming] : SWARM_HABITATS) {
    const Table entry = encounters.table(swarming).table(Value(map));
    if (entry.absent()) continue;
    // Both levels are copied before they are written, as `view` starts out as the caller's own
    // table. A habitat without a swarm entry for this map keeps its usual one.
    Table byMap = Merge::shallowCopy(encounters.table(usual));
    byMap.set(Value(map), entry);
    view = Merge::shallowCopy(view);
    view.set(usual, byMap);
  }
  return view;
}

Swarm::Answer Swarm::check() {
  if (active()) return STILL_ON;
  if (Table flags = Daily::flags(save_); !flags.absent()) flags.set(FISHING_SWARM, {});
  if (hasMaps()) {
    save_.set(LONE_SWARM_MAP, {});
    save_.set("swarmMaps"_n, Table::make());
  }
  return OVER;
}

// The first day seen is merely recorded. A changed day is recorded too, but clears the flags only
// if daysBetween is above zero.
bool Swarm::checkDailyReset(int day) {
  const Value recorded = save_.get(SWARM_DAY);
  if (save_.absent() || recorded.is(day)) return false;
  save_.set(SWARM_DAY, day);
  const bool newDay = !recorded.absent() && daysBetween(recorded.integer(), day) > 0;
  if (newDay) Daily::clearFlags(save_);
  return newDay;
}

bool Swarm::timeEvents(int day) {
  // The maps must be looked for first, since check() empties them.
  const bool had = hasMaps(), newDay = checkDailyReset(day);
  return check() == OVER && newDay && had;
}

}  // namespace kirvane::gen2
