#pragma once
#include "map/gen2/MapDef.h"
#include "online/gen2/protocol/Snapshot.h"

namespace kirvane::gen2::wire {

// Holds the people and things that a server lists against the player's own cartridge, as it was imported: mods may have
// changed the game's tables. The server names each by its place among the map's objects, and counts on it standing in
// the way; so a list with anybody who isn't exactly what it says raises Error, and nothing is drawn by guess.
class ListedObjects {
 public:
  static ListedObjects ofCache();  // the active edition's
  struct Tables {
    Table maps, tilesets, sprites, constants, icons, initialEvents;
  };
  explicit ListedObjects(Tables tables) : tables_(std::move(tables)) {}

  void check(const Snapshot& snapshot) const;
  // The three first monsters to choose from, which no list has: their places among the lab's objects.
  static constexpr std::array<int, 3> STARTER_TABLE{3, 4, 5};
  void checkStarterTable() const;

 private:
  class MapOf;
  struct Stand {
    Cell cell;
    Direction facing = Direction::down;
  };
  bool isPerson(const MapOf& map, int objectEvent, const Stand& stand, std::optional<int> flag = {}) const;
  bool isWalker(const MapOf& map, const MovingObject& walker) const;
  bool isFieldObject(const MapOf& map, const FieldObject& object) const;
  bool hasSheet(const Table& object, int spriteId) const;
  bool hasMonsterIcon(int spriteId) const;
  std::optional<int> firstSpriteOf(int slot) const;
  std::string spriteName(int spriteId) const;

  Tables tables_;
};

}  // namespace kirvane::gen2::wire
