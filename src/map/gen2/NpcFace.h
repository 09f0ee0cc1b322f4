#pragma once
#include "map/gen2/Npc.h"

namespace kirvane::gen2 {

class Overworld;

// What mods may ask of a person, and may replace.
struct NpcFace {
  static const Table& builtIn();
  // False when ours is due.
  static bool updatedByMod(const Npc& npc, const Overworld& world);
  static bool drawnByMod(const Npc& npc, Point camera);
  static void giveSprite(Npc npc);  // its field `sprite`, for one that the world has not drawn; none if that fails
};

}  // namespace kirvane::gen2
