#pragma once
#include <functional>

#include "map/Entity.h"

namespace kirvane {

// Where a follower goes: onto each cell that the player leaves. `x` and `y` are where the player was last seen standing
// or going.
class Trail : public Record {
 public:
  using Record::Record;
  static Trail behind(const Entity& player);

  std::optional<Cell> goal() const;  // the cell before that, until it is reached
  void goal(std::optional<Cell> cell);
  bool watch(const Entity& player);  // false when someone has put the player elsewhere
  void shift(Cell by);               // into the cells of another map

  // Sets the walker out. Where the goal is neither next to it nor beyond a ledge, `detour` tells the first step;
  // without one the walker is put there.
  struct Ground {
    std::function<bool(Cell)> walkable;
    std::function<std::optional<Direction>(Cell goal)> detour{};
  };
  void lead(Entity walker, const Entity& player, const Ground& ground);

 private:
  void last(Cell cell);
};

}  // namespace kirvane
