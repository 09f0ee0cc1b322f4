#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// The people who want a battle: whom they see, how they come, and the scripts around the fight.
class Trainers {
 public:
  explicit Trainers(World& world) : world_(world) {}

  bool trainerBeaten(const Table& trainer) const;
  bool checkTrainerBattle();  // true when one has seen the player
  bool startTrainerScript(const Npc& npc, bool seen);
  void trainerApproach(const Function& done = {});  // the one who was talked to last

 private:
  bool sees(const Npc& trainer, Cell cell) const;
  World& world_;
};

}  // namespace kirvane::gen2
