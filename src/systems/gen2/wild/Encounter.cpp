/*
 * Picks wild monsters from the encounter tables for grass, water, rods and trees. A method first
 * finds the table for the map or fishing group, narrows it by daytime or rod where that matters,
 * and then lets one roll choose a row. Nothing here changes the tables, and an empty result means
 * that no monster comes.
 */
#include "systems/gen2/wild/Encounter.h"

#include <algorithm>
#include <span>

#include "base/Numbers.h"
#include "base/Tables.h"

namespace kirvane::gen2 {

namespace {

// Of 100, summed up.
constexpr int GRASS_SLOT_CHANCES[] = {30, 60, 80, 90, 95, 99, 100}, WATER_SLOT_CHANCES[] = {60, 90, 100};

constexpr struct {
  FishSwarm swarm;
  const char *usual, *swarming;
} FISH_SWARM_GROUPS[] = {{FISHSWARM_FIRST, "FISHGROUP_RIVER", "FISHGROUP_RIVER_SWARM"},
                         {FISHSWARM_SECOND, "FISHGROUP_LAKE", "FISHGROUP_LAKE_SWARM"}};
constexpr std::pair<std::string_view, std::string_view> ROD_LISTS[] = {
    {"OLD_ROD", "old"}, {"GOOD_ROD", "good"}, {"SUPER_ROD", "super"}};

bool isLightless(Daytime daytime) {
  return daytime == Daytime::night || daytime == Daytime::dark;
}

// Dark reads the entry of night, and a missing entry falls back to that of day. The fallback is
// for the whole entry, not for single slots.
Value forDaytime(const Table& byWord, Daytime daytime) {
  const Value own = byWord.get(Value(daytimeWord(isLightless(daytime) ? Daytime::night : daytime)));
  return own.absent() ? byWord.get("DAY"_n) : own;
}

// A row without a species, or with "NO_ITEM", is a valid row that gives nothing.
std::optional<WildPick> pickOf(const Table& row, int slot = 0) {
  const std::string species = row.get("species"_n).text();
  if (species.empty() || species == "NO_ITEM") return std::nullopt;
  return WildPick{species, row.get("level"_n).integer(), slot};
}

std::optional<WildPick> rollSlot(const Table& slots, std::span<const int> chances, const Dice& dice) {
  if (slots.absent()) return std::nullopt;
  // Takes the first bound above the roll, counted from 1. In grass, 29 gives slot 1, 30 gives slot
  // 2 and 99 gives slot 7. The last bound has to be 100, or a high roll would run past the slots.
  const int slot = std::ranges::upper_bound(chances, dice.below(100)) - chances.begin() + 1;
  return pickOf(slots.table(slot), slot);
}

}  // namespace

int Encounter::grassRate(const std::string& map, Daytime daytime) const {
  return forDaytime(entry("grass"_n, map).table("rates"_n), daytime).integer();
}

std::optional<WildPick> Encounter::grassSlot(const std::string& map, Daytime daytime, const Dice& dice) const {
  return rollSlot(Table(forDaytime(entry("grass"_n, map).table("slots"_n), daytime)), GRASS_SLOT_CHANCES, dice);
}

int Encounter::waterRate(const std::string& map) const {
  return entry("water"_n, map).get("rate"_n).integer();
}

std::optional<WildPick> Encounter::waterSlot(const std::string& map, const Dice& dice) const {
  return rollSlot(entry("water"_n, map).table("slots"_n), WATER_SLOT_CHANCES, dice);
}

std::optional<WildPick> Encounter::fish(const std::string& group, std::string_view rod, Daytime daytime,
                                        const Dice& dice) const {
  // An item's name is turned into the key of its list; other text stays as it is and is taken for
  // a key.
  for (const auto& [item, key] : ROD_LISTS)
    if (rod == item) rod = key;
  const std::vector<Table> rows = recordsOf(entry("fishGroups"_n, group).table(Value(rod)));
  if (rows.empty()) return std::nullopt;
  const int roll = dice.byte();
  const Name time = isLightless(daytime) ? "nite"_n : "day"_n;
  // The chances are rising bounds for a byte, not shares: with 100 and 256, a roll of 99 takes the
  // first row and 100 the second. The rows must therefore stand in ascending order.
  for (const Table& row : rows) {
    if (roll >= row.get("chance"_n).integer()) continue;
    const Table shared = tables_.table("timeFishGroups"_n).table(row.get("timeGroup"_n));
    // The row's own entry for the time goes before that of its shared time group, and the row
    // itself comes last. The first one present decides, even if it holds no monster.
    for (const Table& slot : {row.table(time), shared.table(time), row})
      if (!slot.absent()) return pickOf(slot);
  }
  return std::nullopt;
}

// The swarm's group replaces the usual one only where the tables have it, so a dataset without it
// goes on fishing in the usual group.
std::string Encounter::fishGroupFor(const std::string& group, int fishSwarm) const {
  for (const auto& [swarm, usual, swarming] : FISH_SWARM_GROUPS)
    if (swarm == fishSwarm && group == usual && !entry("fishGroups"_n, swarming).absent()) return swarming;
  return group;
}

std::optional<WildPick> Encounter::fishSlot(const Table& mapRecord, std::string_view rod, int fishSwarm,
                                            Daytime daytime, const Dice& dice) const {
  const Value group = mapRecord.get("fishGroup"_n);
  return fish(fishGroupFor(group.absent() ? "FISHGROUP_POND" : group.text(), fishSwarm), rod, daytime, dice);
}

std::optional<std::string> Encounter::treeSet(const std::string& map) const {
  const Value set = tables_.table("trees"_n).get(Value(map));
  return set.absent() ? std::nullopt : std::optional(set.text());
}

// Depends on the cell alone, so a tree keeps its kind. Cell (1, 5) gives 5 + 35 = 40 and is rare,
// (1, 0) gives 5 and is common. The wide integers keep the products from overflowing.
bool Encounter::treeIsRare(int cellX, int cellY) {
  return flooredMod(int64_t{5} * cellX + int64_t{7} * cellY, 10) == 0;
}

std::optional<WildPick> Encounter::treeSlot(const std::string& map, int cellX, int cellY, const Dice& dice) const {
  const Table set = entry("treeSets"_n, treeSet(map).value_or(""));
  const std::vector<Table> rows = recordsOf(set.table(treeIsRare(cellX, cellY) ? "rare"_n : "common"_n));
  if (rows.empty()) return std::nullopt;
  int64_t roll = dice.below(100);
  // Here the chances are shares, unlike those of the rods. With 50 and 15, a roll of 55 leaves 5
  // after the first row and -10 after the second, which is taken. If the shares add up to less
  // than 100, the rest of the rolls give nothing.
  for (const Table& row : rows)
    if ((roll -= row.get("chance"_n).integer()) < 0) return pickOf(row);
  return std::nullopt;
}

}  // namespace kirvane::gen2
