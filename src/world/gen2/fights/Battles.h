#pragma once
#include "battle/gen2/Battle.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Takes the player into a battle and back onto the map, and does all that follows from one there.
class Battles {
 public:
  explicit Battles(World& world) : world_(world) {}

  // Of the options only who is met counts, and how: party, save, dataset and the time of day are filled in. Gives the
  // outcome once the player stands on a map again, which after a loss is another.
  std::string fight(Sequence& then, BattleOptions foe);
  bool meet(const std::optional<BattleOptions>& foe);  // the same as a scene of its own; false without anybody

  // For scripts. `wild` is {species, level}.
  Table lookupTrainer(const Value& trainerClass, const Value& member) const;
  void startBattle(const Table& trainer, const Table& wild, const Function& done);
  void catchTutorial(const Table& wild, const Function& done);
  bool startTowerBattle(const Table& opponent, const Function& done);

  bool startWaiting();  // the whiteout of one who has won with nobody left standing
  bool anyWaiting() const { return aftermath_ != Aftermath::none; }

 private:
  std::string show(Sequence& then, const BattleOptions& options);
  void playSong(const TrainerRecord& trainer) const;
  void afterWild(const BattleOptions& foe, const std::string& outcome) const;
  void letMotherShop() const;
  Monster wildOf(const Table& wild, int battleType) const;

  World& world_;
  enum class Aftermath { none, whiteout, healing } aftermath_ = Aftermath::none;  // if nobody stands by then
};

}  // namespace kirvane::gen2
