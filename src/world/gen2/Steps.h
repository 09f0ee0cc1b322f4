#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What follows a step of the player's own. Only one thing begins at a time; the others wait until the player is free.
class Steps {
 public:
  static constexpr int POISON_STEP_INTERVAL = 4;
  explicit Steps(World& world) : world_(world) {}

  void finish();
  bool startWaiting();                        // true when something has begun
  bool anyWaiting() const;                    // so that no menu slips in before it
  void forgetArrival() { arrived_ = false; }  // on another map
  void lookAround() { sightDue_ = true; }     // somebody has turned or moved: a trainer may see the player now

  // Takes one HP of each who is poisoned, and gives those who have fainted of it. None when nobody is poisoned.
  static std::optional<std::vector<Monster>> poisonStep(const Party& party);
  void hatchEggs();

 private:
  void count();
  bool tellOfPoison();
  bool startCoordEvent();
  void hatch(Sequence& then, int index);

  World& world_;
  bool arrived_ = false, sightDue_ = false, repelEnded_ = false, hatchDue_ = false;
  std::vector<Monster> fainted_;
};

}  // namespace kirvane::gen2
