#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What mods put on a map, and move there. Each of the operations answers as `mod.world` does: what was asked for, or
// absent and the reason.
class ModObjects {
 public:
  explicit ModObjects(World& world) : world_(world) {}

  // A copy that this generation can use, of an object that may have been written for the first.
  static ObjectDef translated(const Table& data, const Table& object);

  Values add(const Value& mapId, const Table& object, const std::string& owner);  // gives its id
  Values remove(const Value& id, const std::string& owner);
  // One at a time. One that collides stops before the first step that is blocked.
  Values walk(const Npc& entity, const Value& direction, const Value& cells, const Function& onDone,
              bool collides = false);
  bool replaceBlock(int bx, int by, int block);  // mods are told either way; false outside the map
  void reloadMap();                              // from the dataset, under the player's feet

 private:
  bool mayStep(const Npc& entity, Cell from, Direction direction) const;
  World& world_;
};

}  // namespace kirvane::gen2
