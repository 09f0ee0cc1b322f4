#pragma once
#include "base/Object.h"
#include "core/gen2/Daytime.h"
#include "map/gen2/FieldActions.h"
#include "map/gen2/Map.h"
#include "map/gen2/Npc.h"

namespace kirvane {
class Game;
}

namespace kirvane::gen2 {

// The second generation's overworld as screens know it; world/gen2/World.h is the world itself. It is no screen: the
// game holds it as `world`. What stands still lies in fields of its face, for mods and us alike:
//
//   map, player, npcs, entities, npcPool    who and what is there; `entities` are the player and the `npcs`
//   neighbors, ghosts                       the maps around, each {id, map, ox, oy}, and the people on them
//   daytime, tod                            "MORN", "DAY", "NITE" or "DARK" of the palettes, and the clock's own
//   playerState, backupWarp, mapScenes, variableSprites    as the save has them
//   vm, events, heldDir, moveState, battleActive, status, camera, viewW, viewH
//   maps, tilesets, landmarks, encounters, text, game      the dataset's tables, and the game
class Overworld : public Object {
 public:
  static Overworld* of(const kirvane::Game& game);  // null until the game's world shows a map

  Map map() const { return Map(get("map"_n)); }
  Npc player() const { return Npc(get("player"_n)); }
  ListOf<Npc> npcs() const { return ListOf<Npc>(get("npcs"_n)); }
  ListOf<Npc> entities() const { return ListOf<Npc>(get("entities"_n)); }
  Npc npcAt(Cell cell) const;  // who stands there; not who walks in

  std::string playerState() const { return get("playerState"_n).text(); }  // one of Save::PLAYER_STATES
  bool isSurfing() const { return playerState().starts_with("surf"); }
  bool isCycling() const { return playerState() == "bike"; }
  bool battleActive() const { return get("battleActive"_n).truthy(); }
  void battleActive(bool on) { set("battleActive"_n, on); }

  // The byte of the place on the region's map. A map that has none of its own lies where it was entered from.
  virtual int landmark() const = 0;
  virtual Daytime daytime() const = 0;  // by which the map is coloured

  virtual void playMapMusic() = 0;  // the map's, the bicycle's or the water's song, unless it sounds already
  virtual void keepSong(const std::string& label) = 0;  // the radio's: it stands for the map's until another is entered

  virtual bool startScript(const Value& keyOrRows) = 0;  // false while one runs
  virtual bool continueScript() = 0;  // a step of it, for a screen that stays open beneath it; false once it has ended
  virtual void reloadMap(bool withSetup) = 0;
  FieldActions* fieldActions() const { return fieldActions_; }

 protected:
  using Object::Object;
  Value get(const Name& field) const { return face().get(field); }
  void set(const Name& field, const Value& value) { face().set(field, value); }
  FieldActions* fieldActions_ = nullptr;
};

}  // namespace kirvane::gen2
