#pragma once
#include "script/Scene.h"

namespace kirvane {

// A script, as its rows are written: rows({{"face_player"}, {"show_text", "_HelloText"}}).
using Row = std::initializer_list<Value>;
Table rows(std::initializer_list<Row> all);
Table joined(std::initializer_list<Table> scripts);  // their rows in one new list
Table directions(const Walk& steps);                 // for "walk_npc"
bool inCoords(std::initializer_list<Cell> cells, Cell cell);

// Gives a map the engine's own scripts. Each place's file has one function that does so, named in BaseScripts.cpp:
//
//   void addFerryHouse() {
//     PlaceScripts("FERRY_HOUSE").talk("TEXT_FERRYMAN", ferryman).talk("TEXT_FERRY_CAT", petCry(...)).onStep(gangway);
//   }
//
// A map has one hook of each kind. Where two things may happen, one function asks both.
class PlaceScripts {
 public:
  explicit PlaceScripts(std::string mapId) : mapId_(std::move(mapId)) {}

  PlaceScripts& talk(const std::string& textConstant, const Value& script);  // rows, or a made function
  PlaceScripts& talk(const std::string& textConstant, Scene::Body scene);
  PlaceScripts& onEnter(Scene::Body scene);
  PlaceScripts& onEnter(std::function<void(Scene&, const std::string& fromMapId)> scene);
  PlaceScripts& onStep(std::function<bool(Scene&, Cell)> scene);      // true takes the step
  PlaceScripts& onInteract(std::function<bool(Scene&, Cell)> scene);  // of the faced cell; true takes the press
  // A checkpoint runs no entry hook. This writes the blocks that it would have written, and nothing into the save.
  PlaceScripts& onCheckpoint(Scene::Body setBlocks);
  PlaceScripts& onVictory(Scene::Body scene);
  PlaceScripts& onBoulderMoved(std::function<void(Scene&, Entity boulder)> scene);
  PlaceScripts& set(const Name& key, const Value& value);  // plain data, such as a gym's `leader`

 private:
  std::string mapId_;
};

}  // namespace kirvane
