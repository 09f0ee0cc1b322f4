// What mods may ask of a map: the first generation's questions, answered by collision bytes.
#include "base/Logger.h"
#include "base/Tables.h"
#include "map/gen2/Map.h"

namespace kirvane::gen2 {

namespace {

// Turns a question about a map and a cell into a function for mods, called with the map, x and y.
// std::invoke lets the question be a method of Map or a plain callable.
template <class Question>
Function ofCell(Question question) {
  return Function([question](const Values& given) {
    // A coordinate that is not given becomes -1, which lies outside every map.
    return Values{Value(std::invoke(question, Map(given[0]), Cell{given[1].integer(-1), given[2].integer(-1)}))};
  });
}

// For questions that the collision byte alone decides. Outside the map the byte is the solid one,
// so `kind` is still asked.
Function cellIs(bool (*kind)(int)) {
  return ofCell([kind](const Map& map, Cell cell) { return kind(map.cellCollision(cell)); });
}

Value cellTile(const Map& map, Cell cell) {
  static bool warned = false;
  // The flag is shared by all maps, so the warning is logged at the first call only.
  if (!std::exchange(warned, true)) Logger::warn("Map:cellTile answers a collision byte on Gen 2, and no tile id");
  // Absent outside the map, where cellCollision would answer solid.
  return map.inBounds(cell) ? map.cellCollision(cell) : Value();
}

Table warpAtCell(const Map& map, Cell cell) {
  const int number = map.warpAt(cell);
  // `index` is the warp's number in the definition, from 1, which leaves 0 free to mean none.
  return number ? Table::make({{"index"_n, number}, {"def"_n, map.def().warps().at(number)}}) : Table();
}

Table signAtCell(const Map& map, Cell cell) {
  // Where several events share a cell, the first in the definition's order is the answer.
  for (const BgEvent& event : map.def().bgEvents())
    if (event.cell() == cell) return event;
  return {};
}

// These functions take the map as their first argument, as a method call through `__index` passes
// it. They read the map anew at each call and hold nothing of it themselves.
Table builtInMapMethods() {
  return Table::make({
      {"inBounds"_n, ofCell(&Map::inBounds)},
      {"cellCollision"_n, ofCell(&Map::cellCollision)},
      {"cellTile"_n, ofCell(cellTile)},
      {"isWalkable"_n, ofCell(&Map::isWalkableCell)},
      {"isWalkableCell"_n, ofCell(&Map::isWalkableCell)},
      {"isWaterCell"_n, ofCell(&Map::isWaterCell)},
      {"isGrassCell"_n, ofCell(&Map::isGrassCell)},
      {"isCounterCell"_n, cellIs([](int byte) { return byte == collision("COUNTER"); })},
      {"isDoorTileCell"_n, cellIs([](int byte) { return byte == collision("DOOR"); })},
      {"isWarpTileCell"_n, cellIs(Permissions::isEntrance)},
      {"warpAt"_n, ofCell([](const Map& map, Cell cell) { return map.def().warps().at(map.warpAt(cell)); })},
      {"warpAtCell"_n, ofCell(warpAtCell)},
      {"signAtCell"_n, ofCell(signAtCell)},
      {"blockAt"_n, ofCell([](const Map& map, Cell at) { return orAbsent(map.tiles().blockAt(at.x, at.y)); })},
      {"tileAt"_n, ofCell([](const Map& map, Cell at) { return orAbsent(map.tiles().tileAt(at.x, at.y)); })},
      {"setBlock"_n, Function([](const Values& given) {
         return Values{Map(given[0]).setBlock(given[1].integer(-1), given[2].integer(-1), given[3].integer())};
       })},
      {"stepPermitted"_n, Function([](const Values& given) {
         const auto way = directionNamed(given[3].text());
         // A direction whose name is not known bars nothing: the answer is true.
         return Values{!way || Map(given[0]).stepPermitted(Cell::from(given[1], given[2]), *way)};
       })},
      {"connection"_n, Function([](const Values& given) {
         // Without a direction the answer is absent, and no lookup is made.
         return Values{given[1].absent() ? Value() : Map(given[0]).def().table("connections"_n).get(given[1])};
       })},
  });
}

}  // namespace

// Built at the first call in a thread and then shared: Map::of makes it the `__index` of each map,
// so a function replaced in it changes for all of that thread's maps.
Table Map::methods() {
  static thread_local const Table shown = builtInMapMethods();
  return shown;
}

}  // namespace kirvane::gen2
