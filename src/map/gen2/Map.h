#pragma once
#include "map/gen2/MapDef.h"
#include "map/gen2/Permissions.h"
#include "render/tiles/TileMap.h"

namespace kirvane::gen2 {

// A loaded map, as mods hold it. Its `blocks` are its own: what is changed in them ends when the map is loaded anew.
class Map : public Record {
 public:
  static constexpr int BLOCK_CELLS = 2, BLOCK_TILES = 4;

  using Record::Record;
  static Map load(const Table& data, const std::string& id);  // absent when the dataset lacks it or its tileset
  static Map of(const MapDef& def, const Table& tileset);
  static Table methods();  // what every map inherits, for mods

  std::string id() const { return get("id"_n).text(); }
  MapDef def() const { return MapDef(get("def"_n)); }
  Table tileset() const { return table("tileset"_n); }
  Table blocks() const { return table("blocks"_n); }
  TileMap tiles() const { return {.id = id(), .def = *this, .tileset = tileset()}; }  // it has a size and blocks too
  int widthCells() const { return get("widthCells"_n).integer(); }
  int heightCells() const { return get("heightCells"_n).integer(); }
  int revision() const { return get("revision"_n).integer(); }  // moves on with each change of a block

  bool inBounds(Cell cell) const;
  int cellCollision(Cell cell) const;  // solid outside the map
  bool isWalkableCell(Cell cell) const { return Permissions::isLand(cellCollision(cell)); }
  bool isWaterCell(Cell cell) const { return Permissions::surfable(cellCollision(cell)); }
  bool isGrassCell(Cell cell) const { return Permissions::isGrass(cellCollision(cell)); }
  bool stepPermitted(Cell from, Direction direction) const;  // by the rails alone

  int warpAt(Cell cell) const;  // its number among the definition's, from 1; 0 for none

  int blockAt(int bx, int by) const;         // the border's outside the map
  bool setBlock(int bx, int by, int block);  // false outside the map
  void setBlock(int index, int block);       // row by row, from 0
  void setBlocks(const Table& all);

 private:
  int placeOf(int bx, int by) const;
};

}  // namespace kirvane::gen2
