#pragma once
#include "base/Object.h"
#include "base/Result.h"
#include "map/Entity.h"

// What `mod.world` does alike in both generations.
namespace kirvane::ModRequests {

Values notDone(const std::string& reason);
Values unknownMap(const Value& mapId);

Table placeOf(const std::string& mapId, const Entity& player);

// Of a script's run: whose rows they are, and where from.
Table sourceOf(const Value& modId, const std::string& mapId, const char* hook);

// A map in letters, with what there is on it.
class Overview : public Table {
 public:
  template <class AnyMap, class IsWarp>
  Overview(const AnyMap& map, IsWarp isWarp)
      : Overview(map.id(), {map.widthCells(), map.heightCells()}, [&](Cell cell) {
          if (isWarp(cell)) return '+';
          if (map.isGrassCell(cell)) return '"';
          return map.isWalkableCell(cell) ? '.' : map.isWaterCell(cell) ? '~' : '#';
        }) {}
  void mark(const char* kind, Cell cell);
  void markAll(const char* kind, const Table& events);

 private:
  Overview(const std::string& mapId, Cell size, const std::function<char(Cell)>& letter);
};

// A copy joins the map's objects until the session ends; no save knows of it.
Table addObject(Table mapDef, const Table& object, const std::string& owner);
Result<Table> removeObject(const Table& maps, const Value& id, const std::string& owner);

}  // namespace kirvane::ModRequests
