/*
 * Makes the people and objects of a map, and the player, as tables with a shared `__index`. Both
 * start from the same standing figure; an object then gets its id, its definition and what its
 * movement type implies, while the player gets no definition, by which objectId tells them apart.
 * The rest settles which cells one covers and which colors it wears.
 */
#include "map/gen2/Npc.h"

#include "base/Merge.h"
#include "map/gen2/NpcFace.h"

namespace kirvane::gen2 {

namespace {

Npc standingOn(Cell cell, Direction facing) {
  Npc npc(Table::make({{"stepFrames"_n, Npc::STEP_FRAMES}, {"timer"_n, 0}, {"stepFlip"_n, false}}));
  npc.meta(Table::make({{"__index"_n, Npc::methods()}}));
  npc.place(cell);
  npc.face(facing);
  return npc;
}

Direction facingOf(int movement) {
  constexpr int FIRST = movementType("FACE_DOWN");
  // This needs the four FACE_ types to be consecutive and in the order of Direction. Other
  // movements start out facing down.
  return movement >= FIRST && movement <= movementType("FACE_RIGHT") ? static_cast<Direction>(movement - FIRST)
                                                                     : Direction::down;
}

bool neverTurns(int movement) {
  switch (movement) {
    case movementType("STILL"):
    case movementType("BIG_SYMMETRIC"):
    case movementType("BOUNCE"):
    case movementType("DISGUISED_TREE"):
    case movementType("ROCK"):
    case movementType("BOULDER"):
      return true;
    default:
      return false;
  }
}

}  // namespace

Table Npc::methods() {
  static thread_local const Table shown = Merge::shallowCopy(NpcFace::builtIn());  // a copy, as mods may change it
  return shown;
}

Npc Npc::make(const std::string& mapId, const ObjectDef& object) {
  Npc npc = standingOn(object.cell(), facingOf(object.movement()));
  npc.set("id"_n, NPC::idOf(mapId, object));
  npc.set("def"_n, object);
  npc.mark("bigSymmetric"_n, object.movement() == movementType("BIG_SYMMETRIC"));
  npc.fixedFacing(neverTurns(object.movement()));
  return npc;
}

Npc Npc::makePlayer(Cell cell, Direction facing) {
  Npc player = standingOn(cell, facing);
  player.set("surfing"_n, false);
  return player;
}

bool Npc::covers(Cell other) const {
  const Cell own = cell();
  // Leaves the 2 by 2 square whose upper left is its own cell: from (4, 7) that reaches to (5, 8).
  // Only a big one covers more than the first of these.
  if (other.x < own.x || other.y < own.y || other.x > own.x + 1 || other.y > own.y + 1) return false;
  return other == own || big();
}

void Npc::dress(const Table& spriteDef) {
  set("spriteDef"_n, spriteDef);
  set("spriteId"_n, spriteDef.get("id"_n));
}

int Npc::paletteId() const {
  constexpr int OWN_COLORS = 8;  // the bit by which an object says that it has any
  const int ofObject = def().palette();
  // An id set on the npc goes first, then the object's if it has the bit, then the sprite's. The
  // mask drops that bit: an object's 11 gives 3, while a 3 without the bit leaves the choice to
  // the sprite.
  return get("paletteId"_n).integer(ofObject & OWN_COLORS ? ofObject : spriteDef().get("paletteId"_n).integer()) & 7;
}

}  // namespace kirvane::gen2
