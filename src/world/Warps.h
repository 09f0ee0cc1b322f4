#pragma once
#include "map/Map.h"

namespace kirvane {

class OverworldController;

// Takes the player to another map behind a fade, and remembers the way back out of doors.
class Warps {
 public:
  explicit Warps(OverworldController& world) : world_(world) {}

  void start(const std::string& mapId, Cell cell, std::optional<Direction> facing, const Function& onDone,
             bool keepMusic);
  void take(const Table& warp);
  bool takeUnderPlayer();  // a door or stairs; false where there are none
  void rememberOutdoor(const std::string& mapId, Cell door);
  Table healPoint() const;  // {map, x, y}, and perhaps the `outdoor` that its exits lead to
  void toHealPoint(const Function& onDone);
  void reset();

 private:
  struct Destination {
    std::string mapId;
    Cell cell;
  };
  std::optional<Destination> destinationOf(const Table& warp) const;
  bool takeMark(const Name& mark);

  OverworldController& world_;
  int underWay_ = 0;  // a map's entry script may begin the next one
};

}  // namespace kirvane
