#pragma once
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// Who is on the loaded map and on those around it, and what they do while no script moves them. Every object of those
// maps is in the world's `npcPool`; the ones that are present are its `npcs` or its `ghosts`.
class People {
 public:
  static constexpr int FIRST_VARIABLE_SPRITE = 240;
  static constexpr Name GUEST{"guest"};  // marks one that a mod has made: once listed, it stays until the map is left
  explicit People(World& world) : world_(world) {}
  static Table iconSprite(const Table& data, const std::string& species);  // of a monster that stands on the map

  void onMapEntered(bool overSeam);  // over a seam everybody stays where they are
  void rebuild();                    // who is present, by flags, hours and variable sprites
  void rebuildLater() { stale_ = true; }
  void dress();  // those who are present, anew
  void scriptEnded();
  void update();
  void step(Npc npc, bool mayWalk);

  Npc objectEntity(int objectId) const;  // also one that is hidden; absent for none
  Npc pooledNpc(const std::string& mapId, const ObjectDef& object);
  Npc blocker(Cell cell, const Npc& mover = {}) const;  // who stands there or walks in, on any map
  void show(const Npc& npc, bool present);              // by its flag for good, or else for this visit
  void list(const Npc& npc, bool present);              // among `npcs` and `entities`, until the next rebuild
  void admit(Npc npc);                                  // one who is new to the map, if they are present
  void setVariableSprite(int slot, const Value& sprite);
  void hold(Npc npc);  // it does nothing of its own accord until the script has ended
  // After a loss the running script means the objects of a map that the player is no longer on.
  void loseSight() { outOfSight_ = true; }

 private:
  bool isPresent(const Npc& npc) const;
  Table spriteOf(const Npc& npc) const;
  void act(Npc npc, bool mayWalk);
  void stroll(Npc npc, Direction direction);

  World& world_;
  std::vector<Npc> held_;
  bool stale_ = false, outOfSight_ = false;
};

}  // namespace kirvane::gen2
