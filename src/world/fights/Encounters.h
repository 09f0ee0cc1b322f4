#pragma once
#include "map/Entity.h"

namespace kirvane {

class OverworldController;

// Wild monsters: those that attack in grass, water and caves, and those that stand on a map. Each is {species, level}.
class Encounters {
 public:
  explicit Encounters(OverworldController& world) : world_(world) {}

  static constexpr int ODDS = 256;  // what rates and buckets are parts of

  bool check();  // after a step; true when one attacks
  // From a map's entry in the dataset's `encounters`, for "grass" or "water". Absent when none comes.
  Table rollEncounter(const Table& habitats, const std::string& terrain) const;
  bool attack(const Table& wild, bool hooked = false);

  // An object with `kirvane`. It is gone for good after any result but a loss.
  void challenge(const Entity& npc, const std::string& line, const Function& onDone);
  Function ending(const Entity& npc, const Function& onDone);  // of a wild battle; both may be absent

 private:
  std::string terrainUnderPlayer() const;
  bool isRepelled(const Table& wild) const;

  OverworldController& world_;
};

}  // namespace kirvane
