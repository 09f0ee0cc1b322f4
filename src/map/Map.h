#pragma once
#include <optional>
#include <string>

#include "base/Record.h"
#include "core/Cell.h"
#include "render/tiles/TileMap.h"

namespace kirvane {

// A loaded map, as scripts and mods hold it: what its cells are to someone who walks there. Its `def` and `tileset` are
// the dataset's own records, so what is written to them lasts until the dataset is loaded again.
class Map : public Record {
 public:
  static constexpr int BLOCK_CELLS = 2;

  using Record::Record;
  static Map load(const Table& data, const std::string& id);  // absent when the dataset lacks it or its tileset
  static bool isOutside(const Table& def, const Table& outsideTilesets);
  bool isOutside(const Table& data) const;
  static bool isFlyTown(const Table& def);  // a cartridge numbers its towns first
  bool isDungeon(const Table& data) const;
  bool canBeEscaped(const Table& data) const;  // by the rope, or by DIG

  std::string id() const { return get("id"_n).text(); }
  Table def() const { return table("def"_n); }
  Table tileset() const { return table("tileset"_n); }
  std::string label() const { return def().get("label"_n).text(); }  // the key of its texts and trainers
  TileMap tiles() const;
  int widthCells() const { return get("widthCells"_n).integer(); }
  int heightCells() const { return get("heightCells"_n).integer(); }
  static Cell sizeOf(const Table& def);  // in cells

  bool inBounds(Cell cell) const;
  // A cell is what its lower left tile is. None outside the map.
  std::optional<int> cellTile(Cell cell) const;
  bool isWalkableCell(Cell cell) const { return isOf("walkable"_n, cell); }
  bool isWaterCell(Cell cell) const { return isOf("waterTiles"_n, cell); }
  bool isGrassCell(Cell cell) const { return isOf("grassTiles"_n, cell); }
  bool isCounterCell(Cell cell) const { return isOf("counterTiles"_n, cell); }
  bool isDoorTileCell(Cell cell) const { return isOf("doorTiles"_n, cell); }
  bool isWarpTileCell(Cell cell) const { return isOf("warpTiles"_n, cell) || isDoorTileCell(cell); }
  bool isBookshelfCell(Cell cell) const { return isOf("bookshelfTiles"_n, cell); }
  // Two tiles that lie at different heights, so that nobody steps from one to the other.
  bool barsStep(int tile, int otherTile, bool surfing) const;

  Table warpAtCell(Cell cell) const { return at("warpAt"_n, cell); }  // {index, def}, or absent
  Table signAtCell(Cell cell) const { return at("signAt"_n, cell); }
  static Table connection(const Table& def, Direction side);  // {map, offset}, or absent

  void setBlock(int bx, int by, int block);  // nothing outside the map
  void rebuildPicture() const;               // after a block or the tileset's animation has changed
  void index();                              // after the definition's warps or signs have changed

 private:
  bool isOf(const Name& tileSet, Cell cell) const;
  Table at(const Name& lookup, Cell cell) const;
  double keyOf(Cell cell) const { return static_cast<double>(cell.y) * widthCells() + cell.x; }
};

}  // namespace kirvane
