/*
 * Gives requests their common answers and does their work on map records. Places, sources and
 * overviews are built as plain tables, while objects are added to and removed from a map's
 * definition itself. An object carries its owner, which `addObject` writes and `removeObject`
 * compares.
 */
#include "world/ModRequests.h"

#include "base/Merge.h"
#include "base/Tables.h"

namespace kirvane::ModRequests {

Values notDone(const std::string& reason) {
  return {Value(), reason};
}

Values unknownMap(const Value& mapId) {
  return notDone("unknown map: " + mapId.shown());
}

Table placeOf(const std::string& mapId, const Entity& player) {
  return Table::make({{"mapId"_n, mapId},
                      {"x"_n, player.cell().x},
                      {"y"_n, player.cell().y},
                      {"facing"_n, directionName(player.facing())}});
}

Table sourceOf(const Value& modId, const std::string& mapId, const char* hook) {
  return Table::make({{"modId"_n, modId}, {"mapId"_n, mapId}, {"hook"_n, hook}});
}

Overview::Overview(const std::string& mapId, Cell size, const std::function<char(Cell)>& letter)
    : Table(make(
          {{"mapId"_n, mapId}, {"width"_n, size.x}, {"height"_n, size.y}, {"rows"_n, make()}, {"markers"_n, make()}})) {
  // One string for each y with one letter for each x, so a cell is found by row first.
  for (int y = 0; y < size.y; y++) {
    std::string row;
    for (int x = 0; x < size.x; x++) row += letter({x, y});
    table("rows"_n).append(row);
  }
}

void Overview::mark(const char* kind, Cell cell) {
  table("markers"_n).append(make({{"kind"_n, kind}, {"x"_n, cell.x}, {"y"_n, cell.y}}));
}

void Overview::markAll(const char* kind, const Table& events) {
  for (const Table& event : recordsOf(events)) mark(kind, Cell::of(event));
}

Table addObject(Table mapDef, const Table& object, const std::string& owner) {
  Table objects = mapDef.ensure("objects"_n);
  int last = 0;
  // One above the highest index in use: 1 and 4 give 5, and an empty list gives 1.
  for (const Table& other : recordsOf(objects)) last = std::max(last, other.get("index"_n).integer());
  // The copy keeps `index` and `owner` out of the caller's record.
  const Table added = with(Merge::shallowCopy(object), {{"index"_n, last + 1.0}, {"owner"_n, owner}});
  objects.append(added);
  return added;
}

Result<Table> removeObject(const Table& maps, const Value& id, const std::string& owner) {
  for (const auto& [mapId, def] : maps.entries()) {
    const Table objects = Table(def).table("objects"_n);
    for (const Table& object : recordsOf(objects)) {
      if (!id.is(NPC::idOf(mapId.shown(), object))) continue;
      // Another's object ends the search with a failure and stays where it is.
      if (!object.get("owner"_n).is(owner)) return Failure{"not this mod's object"};
      removeFrom(objects, object);
      return object;
    }
  }
  return Failure{"no such object: " + id.shown()};
}

}  // namespace kirvane::ModRequests
