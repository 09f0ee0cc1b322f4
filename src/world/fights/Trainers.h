#pragma once
#include "map/Overworld.h"

namespace kirvane {

class OverworldController;

// Trainers on the map: who sees the player, walks up, speaks and fights, and what a win is remembered by.
class Trainers {
 public:
  explicit Trainers(OverworldController& world) : world_(world) {}

  static bool isTrainer(const Entity& npc) { return npc.def().get("trainerClass"_n).truthy(); }
  Table headerOf(const Entity& npc) const;  // {event, range, battle, won, after}, or absent
  bool trainerDefeated(const Entity& npc) const;

  bool checkTrainerSight();  // after a step; true when one comes
  void startTrainerApproach(const Entity& npc, int distance);
  void engageTrainer(const Entity& npc, const Function& onDone, const Engagement& how);
  bool offersGiftAgain(const Entity& npc, const Function& onDone);  // a beaten leader, whose machine found no room
  Function ending(const Entity& npc, const Function& onDone, bool dialogueShown);  // of the battle

 private:
  std::optional<int> distanceSeen(const Entity& npc) const;
  void playMeetingSong(const Entity& npc) const;
  std::string lineOf(const Entity& npc, const Name& occasion) const;
  bool beginBattle(const Entity& npc, const Function& onDone, const Engagement& how);

  OverworldController& world_;
};

}  // namespace kirvane
