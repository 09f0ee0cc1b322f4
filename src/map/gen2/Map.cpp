/*
 * Builds a loaded map from its definition and tileset, and answers questions about its cells from
 * collision bytes. A cell leads to its block, the block to four bytes in the tileset, and the
 * cell's corner picks one of them. Blocks are written through one function, which also moves the
 * revision on.
 */
#include "map/gen2/Map.h"

#include "base/Merge.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

Map Map::load(const Table& data, const std::string& id) {
  const MapDef def(Data(data).maps().get(Value(id)));
  const Table tileset = def.absent() ? Table() : Data(data).tilesets().table(def.tileset());
  Map map = of(def, tileset);
  // The id that was asked for replaces the one which the definition gives.
  if (!map.absent()) map.set("id"_n, id);
  return map;
}

Map Map::of(const MapDef& def, const Table& tileset) {
  if (def.absent() || tileset.absent()) return {};
  const int width = TileMap::sideOf(def.width()), height = TileMap::sideOf(def.height());
  Map map(Table::make({{"id"_n, def.id()},
                       {"def"_n, def},
                       {"tileset"_n, tileset},
                       {"blocks"_n, def.blocks().absent() ? Table::make() : Merge::shallowCopy(def.blocks())},
                       {"warps"_n, def.warps()},
                       {"width"_n, width},
                       {"height"_n, height},
                       {"widthCells"_n, width * BLOCK_CELLS},
                       {"heightCells"_n, height * BLOCK_CELLS}}));
  map.meta(Table::make({{"__index"_n, methods()}}));
  return map;
}

bool Map::inBounds(Cell cell) const {
  return cell.x >= 0 && cell.y >= 0 && cell.x < widthCells() && cell.y < heightCells();
}

int Map::cellCollision(Cell cell) const {
  constexpr int SOLID = collision("SOLID");
  // Tested before the division, since -1 / 2 is 0 and would fall into the first block.
  if (!inBounds(cell)) return SOLID;
  const int block = blockAt(cell.x / BLOCK_CELLS, cell.y / BLOCK_CELLS);
  if (block == 0) return collision("VOID");
  const Table corners = tileset().table("collision"_n).table(Value(block + 1.0));
  // Corners run row by row from 1: cell (5, 3) lies in block (2, 1) and takes corner 1 * 2 + 1 + 1
  // = 4, the lower right. A missing byte counts as solid.
  return corners.get(cell.y % BLOCK_CELLS * BLOCK_CELLS + cell.x % BLOCK_CELLS + 1).integer(SOLID);
}

bool Map::stepPermitted(Cell from, Direction direction) const {
  return Permissions::stepPermitted(cellCollision(from), cellCollision(from.toward(direction)), direction);
}

int Map::warpAt(Cell cell) const {
  const ListOf<WarpDef> warps = def().warps();
  for (int number = 1; number <= warps.length(); number++)
    if (warps.at(number).cell() == cell) return number;
  return 0;
}

// Counted from 1; 0 outside the map.
int Map::placeOf(int bx, int by) const {
  const int width = widthCells() / BLOCK_CELLS;
  // On a map 10 blocks wide, block (2, 1) has place 1 * 10 + 2 + 1 = 13.
  return bx < 0 || by < 0 || bx >= width || by >= heightCells() / BLOCK_CELLS ? 0 : by * width + bx + 1;
}

int Map::blockAt(int bx, int by) const {
  const int place = placeOf(bx, by);
  return place ? blocks().get(place).integer() : def().borderBlock();
}

bool Map::setBlock(int bx, int by, int block) {
  const int place = placeOf(bx, by);
  // Places count from 1 and the other setBlock from 0.
  if (place) setBlock(place - 1, block);
  return place != 0;
}

void Map::setBlock(int index, int block) {
  // An index outside the list is dropped, and the revision stays. Writing the same block again
  // still moves it on.
  if (index < 0 || index >= blocks().length()) return;
  blocks().set(index + 1, block);
  set("revision"_n, revision() + 1);
}

void Map::setBlocks(const Table& all) {
  // A shorter list leaves the remaining blocks alone, and what goes beyond the map's own is
  // ignored.
  for (int index = 0; index < all.length(); index++) setBlock(index, all.get(index + 1).integer());
}

}  // namespace kirvane::gen2
