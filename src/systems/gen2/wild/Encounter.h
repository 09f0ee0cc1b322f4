#pragma once
#include "base/Value.h"
#include "core/gen2/Daytime.h"
#include "core/gen2/Dice.h"
#include "systems/gen2/wild/WildPick.h"

namespace kirvane::gen2 {

enum FishSwarm { FISHSWARM_NONE, FISHSWARM_FIRST, FISHSWARM_SECOND };

// Which wild monster the encounter tables give. Each roll is one draw, and none is made where there is nothing to
// choose from. A step asks for the rate and `triggers`, then Roamers::checkEncounter, then for a slot of Swarm::tables.
class Encounter {
 public:
  explicit Encounter(Table encounters) : tables_(std::move(encounters)) {}

  static bool triggers(int rate, const Dice& dice = {}) { return rate > 0 && dice.byte() < rate; }
  // In the dark it is night. What a map lacks for a time of day it has as by day.
  int grassRate(const std::string& map, Daytime daytime) const;
  std::optional<WildPick> grassSlot(const std::string& map, Daytime daytime, const Dice& dice = {}) const;
  int waterRate(const std::string& map) const;
  std::optional<WildPick> waterSlot(const std::string& map, const Dice& dice = {}) const;

  // What a bite turns out to be. The rod is its item, or the key of a group's list.
  std::optional<WildPick> fish(const std::string& group, std::string_view rod, Daytime daytime,
                               const Dice& dice = {}) const;
  std::string fishGroupFor(const std::string& group, int fishSwarm) const;
  std::optional<WildPick> fishSlot(const Table& mapRecord, std::string_view rod, int fishSwarm, Daytime daytime,
                                   const Dice& dice = {}) const;

  std::optional<std::string> treeSet(const std::string& map) const;
  static bool treeIsRare(int cellX, int cellY);
  std::optional<WildPick> treeSlot(const std::string& map, int cellX, int cellY, const Dice& dice = {}) const;

 private:
  Table entry(const Name& habitat, const std::string& id) const { return tables_.table(habitat).table(Value(id)); }
  Table tables_;
};

}  // namespace kirvane::gen2
