#pragma once
#include <vector>

#include "map/Entity.h"
#include "map/Map.h"

namespace kirvane {

class OverworldController;

// The people and things of the loaded map and of those around it: who is there, and what they do when left alone.
class People {
 public:
  static constexpr int ROAM_RADIUS = 3;  // how many cells from their place wanderers go

  explicit People(OverworldController& world) : world_(world) {}

  // Before another map is filled, or this one anew. Over a seam everyone who stays in sight stays as they are.
  void leaveMap(bool keepsSight);
  // Those of a map's objects that are there now, by its defaults and what the save knows.
  Table npcsOf(const Map& map);
  // A save knows nothing of where wanderers had got to, so the player may come back on the very place of one.
  void makeRoomForPlayer();
  bool isPresent(const std::string& mapId, const Table& object) const;  // as the save has it
  // Steps under way go on; new ones begin only while they `mayWander`.
  void update(bool mayWander);

 private:
  void idle(Entity npc);
  void stir(Entity npc);
  bool mayStep(const Entity& npc, Direction direction) const;
  bool wouldTrapPlayer(const Entity& npc, Cell cell) const;

  OverworldController& world_;
  Table formerPool_;
  std::vector<Entity> leftWalking_;  // on the map behind the seam
};

}  // namespace kirvane
