/*
 * Builds script tables and attaches a place's talks and hooks to its map through MapScripts. The
 * hook setters wrap a C++ body with Scene and go through `set`, while talks go into the map's
 * "talk" table. Both ways refuse a second entry under the same key, and each setter returns the
 * same object so that calls can be chained.
 */
#include "story/PlaceScripts.h"

#include <algorithm>

#include "base/Tables.h"
#include "script/MapScripts.h"

namespace kirvane {

Table rows(std::initializer_list<Row> all) {
  Table script = Table::make();
  for (const Row& row : all) script.append(Table::list(row));
  return script;
}

// Labels are not renamed, so parts that are joined must not declare the same one. A jump may lead
// from one part into another.
Table joined(std::initializer_list<Table> scripts) {
  Table all = Table::make();
  for (const Table& script : scripts)
    for (const Table& row : recordsOf(script)) all.append(row);
  return all;
}

Table directions(const Walk& steps) {
  Table names = Table::make();
  for (const Direction way : steps) names.append(directionName(way));
  return names;
}

bool inCoords(std::initializer_list<Cell> cells, Cell cell) {
  return std::ranges::find(cells, cell) != cells.end();
}

// The check has to come before attachBase, or the key would look taken by its own value. It asks
// MapScripts, not this object, so a second PlaceScripts for the same map is caught too.
PlaceScripts& PlaceScripts::set(const Name& key, const Value& value) {
  // The store would let the later one win without a word.
  if (!MapScripts::get({}, mapId_).get(key).absent()) throw Error(mapId_ + " is given " + key.text() + " twice");
  MapScripts::attachBase(mapId_, Table::make({{key, value}}));
  return *this;
}

// This does not go through `set`, because the people of a map share one "talk" key and the second
// of them would be refused. The check is made for each text constant instead.
PlaceScripts& PlaceScripts::talk(const std::string& textConstant, const Value& script) {
  if (!MapScripts::baseTalk(mapId_, textConstant).absent())
    throw Error(mapId_ + " is given " + textConstant + " twice");
  Table contribution = Table::make();
  contribution.ensure("talk"_n).set(Value(textConstant), script);
  MapScripts::attachBase(mapId_, contribution);
  return *this;
}

PlaceScripts& PlaceScripts::talk(const std::string& textConstant, Scene::Body scene) {
  return talk(textConstant, Scene::talk(std::move(scene)));
}

PlaceScripts& PlaceScripts::onEnter(Scene::Body scene) {
  // The lambda takes two arguments, which picks the overload below and not this one again.
  return onEnter([scene](Scene& playing, const std::string&) { scene(playing); });
}

PlaceScripts& PlaceScripts::onEnter(std::function<void(Scene&, const std::string&)> scene) {
  return set("onEnter"_n, Scene::hook([scene](Scene& playing, const Value& from) { scene(playing, from.text()); }));
}

PlaceScripts& PlaceScripts::onStep(std::function<bool(Scene&, Cell)> scene) {
  return set("onStep"_n, Scene::cellHook(std::move(scene)));
}

PlaceScripts& PlaceScripts::onInteract(std::function<bool(Scene&, Cell)> scene) {
  return set("onInteract"_n, Scene::cellHook(std::move(scene)));
}

PlaceScripts& PlaceScripts::onCheckpoint(Scene::Body setBlocks) {
  return set("onCheckpoint"_n, Scene::hook([setBlocks](Scene& playing, const Value&) { setBlocks(playing); }));
}

PlaceScripts& PlaceScripts::onVictory(Scene::Body scene) {
  return set("onVictory"_n, Scene::hook([scene](Scene& playing, const Value&) { scene(playing); }));
}

PlaceScripts& PlaceScripts::onBoulderMoved(std::function<void(Scene&, Entity)> scene) {
  return set("onBoulderMoved"_n,
             Scene::hook([scene](Scene& playing, const Value& boulder) { scene(playing, Entity(boulder)); }));
}

}  // namespace kirvane
