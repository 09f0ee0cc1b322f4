/*
 * Finds the overworld the game holds, and the first person in its list who covers a given cell.
 */
#include "map/gen2/Overworld.h"

#include "core/Game.h"

namespace kirvane::gen2 {

Overworld* Overworld::of(const kirvane::Game& game) {
  Overworld* world = objectOf<Overworld>(game.face().get("world"_n));
  return world && !world->map().absent() ? world : nullptr;
}

Npc Overworld::npcAt(Cell cell) const {
  for (const Npc& npc : npcs())
    if (npc.covers(cell)) return npc;
  return {};
}

}  // namespace kirvane::gen2
