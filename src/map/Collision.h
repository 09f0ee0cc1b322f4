#pragma once
#include "map/Entity.h"
#include "map/Map.h"

namespace kirvane {

// Who may step where.
class Collision {
 public:
  struct Verdict {
    bool allowed = true;
    std::string reason;  // of a refusal: "bounds", "tile", "entity", or what a mod has said
    explicit operator bool() const { return allowed; }
  };

  // The first one other than the mover who stands on the cell or walks into it, and is not `passable`; else absent.
  static Entity occupied(const Table& entities, Cell cell, const Entity& mover = {});
  // Whether the ground carries the mover: water only one who surfs.
  static bool carries(const Map& map, Cell cell, const Entity& mover);

  // Mods have the last word, through the hook "movement.collision".
  static Verdict canMove(const Map& map, const Table& entities, const Entity& mover, Direction direction);
  // Their word on a step that was judged in another way, such as one over the edge of the map.
  static Verdict askMods(Verdict verdict, const Table& map, const Entity& mover, Direction direction);
};

}  // namespace kirvane
