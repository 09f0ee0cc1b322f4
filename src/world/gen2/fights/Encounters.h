#pragma once
#include "battle/gen2/Battle.h"
#include "systems/gen2/wild/WildPick.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Who is met in grass, caves and water, on a rod, in a tree and under a rock. The rolls are those of systems/gen2/wild;
// this knows where the player stands, and what keeps monsters away. Nobody is met without a monster that can fight.
class Encounters {
 public:
  static constexpr int CALM_STEPS = 4;  // after a battle
  static constexpr int BATTLETYPE_TREE = 8, BATTLETYPE_FORCEITEM = 10;
  using Foe = std::optional<BattleOptions>;  // for Battles

  explicit Encounters(World& world) : world_(world) {}

  bool onStep();  // true when a battle has begun
  void allow(bool on) { allowed_ = on; }
  void calmDown() { calm_ = CALM_STEPS; }

  Foe lured();  // as a step would meet, without the odds against it and whatever repels
  Foe hooked(const std::string& rod);
  Foe inTree(Cell tree);
  Foe underRock();

  // For scripts. The rock's monster is what `rollWild` gives next.
  Table rollWild();
  void rockMonEncounter() { prepared_ = pickUnderRock(); }
  std::optional<std::string> rareWildMon() const;

  Monster make(const WildPick& pick, int battleType = 0) const;  // absent for a species that the dataset lacks

  Dice dice;

 private:
  enum class Terrain { none, land, water };
  Terrain terrain() const;
  Table tables() const;
  int rate(Terrain terrain) const;
  std::optional<WildPick> pickOn(Terrain terrain);
  std::optional<WildPick> pickUnderRock();
  std::optional<WildPick> asModsHaveIt(const std::optional<WildPick>& pick, const char* terrain) const;
  Foe met(Terrain terrain, bool repellable);
  Foe foeOf(const std::optional<WildPick>& pick, const Value& battleType = {}) const;
  bool isRepelled(int level) const;
  bool canFight() const { return Battle::firstHealthy(world_.save().party()).has_value(); }

  World& world_;
  bool allowed_ = true;
  int calm_ = 0;
  std::optional<WildPick> prepared_;
};

}  // namespace kirvane::gen2
