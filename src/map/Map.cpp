/*
 * Builds the record of a map and answers what lies on its cells. load() joins the definition with
 * its tileset, turns lists of tiles into sets, and files warps and signs by cell. After that, a
 * question about the ground takes one tile lookup and one set lookup. Scripts reach the same C++
 * questions as methods, through the meta table that load() attaches. A changed block is seen by
 * later tile questions, while the picture is rebuilt by a call of its own.
 */
#include "map/Map.h"

#include "base/Merge.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/StateStack.h"

namespace kirvane {

namespace {

constexpr int CELL_TILES = Cell::PIXELS / TileMap::TILE;

// Makes a list of tile numbers into a table keyed by tile, so that a test needs no search. Entries
// that aren't numbers are skipped, so a tileset without a grassTile gets an empty set.
Table setOf(const Table& list) {
  Table set = Table::make();
  for (int i = 1; i <= list.length(); i++)
    if (const Value tile = list.get(i); tile.kind() == Kind::number) set.set(tile.integer(), true);
  return set;
}

template <class Answer>
Function aboutCell(Answer (Map::*question)(Cell) const) {
  // Wraps a Map question for scripts: the record comes first, then x and y. A missing coordinate
  // becomes -1, which is out of bounds. An empty optional is returned as no value at all.
  return Function([question](const Values& given) {
    const Answer answer = (Map(given[0]).*question)({given[1].integer(-1), given[2].integer(-1)});
    if constexpr (std::is_same_v<Answer, std::optional<int>>)
      return answer ? Values{*answer} : Values{};
    else
      return Values{answer};
  });
}

// A map gets its renderer when it is first drawn. Until then there is nothing to rebuild, but an entry script may ask.
// Each asker gets its own: what a mod wrote on a shared one would outlive the session.
Values notDrawnYet(const Values& given) {
  // Reached only for a key found neither on the map nor among its methods; all but "renderer" stay
  // absent.
  if (!given[1].is("renderer")) return {};
  return {Table::make({{"rebuild"_n, Function([](const Values&) { return Values{}; })}})};
}

Function aboutTiles(std::optional<int> (TileMap::*question)(int, int) const) {
  return Function([question](const Values& given) {
    const auto id = (Map(given[0]).tiles().*question)(given[1].integer(-1), given[2].integer(-1));
    return id ? Values{*id} : Values{};
  });
}

const Table& mapMethods() {
  static thread_local const Table methods =
      Table::make({{"inBounds"_n, aboutCell(&Map::inBounds)},
                   {"cellTile"_n, aboutCell(&Map::cellTile)},
                   {"isWalkableCell"_n, aboutCell(&Map::isWalkableCell)},
                   {"isWaterCell"_n, aboutCell(&Map::isWaterCell)},
                   {"isGrassCell"_n, aboutCell(&Map::isGrassCell)},
                   {"isCounterCell"_n, aboutCell(&Map::isCounterCell)},
                   {"isDoorTileCell"_n, aboutCell(&Map::isDoorTileCell)},
                   {"isWarpTileCell"_n, aboutCell(&Map::isWarpTileCell)},
                   {"warpAtCell"_n, aboutCell(&Map::warpAtCell)},
                   {"signAtCell"_n, aboutCell(&Map::signAtCell)},
                   {"blockAt"_n, aboutTiles(&TileMap::blockAt)},
                   {"tileAt"_n, aboutTiles(&TileMap::tileAt)},
                   {"setBlock"_n, Function([](const Values& given) {
                      Map(given[0]).setBlock(given[1].integer(-1), given[2].integer(-1), given[3].integer());
                      return Values{};
                    })}});
  return methods;
}

// A copy, as mods may replace a method for all.
const Table& inherited() {
  // A key is looked for on the record first, then in these methods, then by notDrawnYet(). A
  // renderer set on the record therefore hides the stand-by one.
  static thread_local const Table meta = [] {
    Table methods = Merge::shallowCopy(mapMethods());
    methods.meta(Table::make({{"__index"_n, Function(notDrawnYet)}}));
    return Table::make({{"__index"_n, methods}});
  }();
  return meta;
}

}  // namespace

// Gives an absent Map if the tileset isn't known, which also covers an unknown id. Callers have to
// check for that.
Map Map::load(const Table& data, const std::string& id) {
  const Table def = Data(data).maps().table(Value(id));
  const Value tilesetId = def.get("tileset"_n);
  const Table tileset = Data(data).tilesets().table(tilesetId);
  if (tileset.absent()) return {};
  // These lists are kept in the field data by tileset id, unlike the four below, which the tileset
  // carries itself.
  auto listed = [&](const Name& key) { return setOf(Table(FieldDefaults::field(data, key)).table(tilesetId)); };
  Map map(Table::make({{"id"_n, id},
                       {"def"_n, def},
                       {"tileset"_n, tileset},
                       {"widthCells"_n, sizeOf(def).x},
                       {"heightCells"_n, sizeOf(def).y},
                       {"warps"_n, def.get("warps"_n)},
                       {"grassTiles"_n, setOf(Table::list({tileset.get("grassTile"_n)}))},
                       {"waterTiles"_n, listed("waterTiles"_n)},
                       {"bookshelfTiles"_n, listed("bookshelves"_n)},
                       {"tilePairs"_n, FieldDefaults::field(data, "tilePairs"_n)}}));
  for (const Name& kind : {"walkable"_n, "counterTiles"_n, "doorTiles"_n, "warpTiles"_n})
    map.set(kind, setOf(tileset.table(kind)));
  map.meta(inherited());
  // Has to come after the sizes are set, because index() leaves out whatever is not in bounds.
  map.index();
  return map;
}

// From the last one back, so that the first of two on one cell counts.
void Map::index() {
  Table warpAt = Table::make(), signAt = Table::make();
  const auto enter = [this](Table& lookup, const Table& record, const Value& entry) {
    // A later entry overwrites an earlier one: with warps 2 and 5 on one cell, 5 is entered first
    // and 2 then replaces it. Records outside the map are dropped.
    if (const Cell cell = Cell::of(record); inBounds(cell)) lookup.set(Value(keyOf(cell)), entry);
  };
  // A warp is filed with its number in the list, counted from 1, beside its definition; a sign is
  // filed as it is.
  const Table warps = def().table("warps"_n), signs = def().table("signs"_n);
  for (int i = warps.length(); i >= 1; i--)
    enter(warpAt, warps.table(i), Table::make({{"index"_n, i}, {"def"_n, warps.get(i)}}));
  for (int i = signs.length(); i >= 1; i--) enter(signAt, signs.table(i), signs.get(i));
  set("warpAt"_n, warpAt);
  set("signAt"_n, signAt);
}

bool Map::isOutside(const Table& def, const Table& outsideTilesets) {
  return isListed(outsideTilesets, def.get("tileset"_n));
}

// The towns are the maps with index 0 to 10. A map without an index reads as -1 and is none.
bool Map::isFlyTown(const Table& def) {
  constexpr int TOWNS = 11;
  const int number = def.get("index"_n).integer(-1);
  return number >= 0 && number < TOWNS;
}

bool Map::isOutside(const Table& data) const {
  return isOutside(def(), Table(FieldDefaults::field(data, "outsideTilesets"_n)));
}

bool Map::isDungeon(const Table& data) const {
  return isListed(Table(FieldDefaults::field(data, "escapeTilesets"_n)), def().get("tileset"_n));
}

// The tileset makes a map a dungeon, and noEscapeMaps then excepts single maps by id.
bool Map::canBeEscaped(const Table& data) const {
  return isDungeon(data) && !isListed(Table(FieldDefaults::field(data, "noEscapeMaps"_n)), id());
}

TileMap Map::tiles() const {
  return {id(), def(), tileset(), *this, mapMethods()};
}

// The definition counts in blocks, the rest of the map in cells. With 2 cells to a block, a width
// of 10 makes 20 cells.
Cell Map::sizeOf(const Table& def) {
  return {TileMap::sideOf(def.get("width"_n)) * BLOCK_CELLS, TileMap::sideOf(def.get("height"_n)) * BLOCK_CELLS};
}

bool Map::inBounds(Cell cell) const {
  return cell.x >= 0 && cell.y >= 0 && cell.x < widthCells() && cell.y < heightCells();
}

std::optional<int> Map::cellTile(Cell cell) const {
  if (!inBounds(cell)) return std::nullopt;
  // One tile speaks for the whole cell: the one in its first column and second row. With 2 tiles
  // to a side, cell (3, 4) is judged by tile (6, 9).
  return TileMap{"", def(), tileset()}.tileAt(cell.x * CELL_TILES, cell.y * CELL_TILES + 1);
}

// False outside the map, where there is no tile to look up.
bool Map::isOf(const Name& tileSet, Cell cell) const {
  const auto tile = cellTile(cell);
  return tile && table(tileSet).get(*tile).truthy();
}

Table Map::at(const Name& lookup, Cell cell) const {
  return inBounds(cell) ? table(lookup).table(Value(keyOf(cell))) : Table();
}

// A pair bars the step both ways: a = 5 and b = 9 stop 5 to 9 as well as 9 to 5. It counts only on
// its own tileset, since the same number is another tile elsewhere. Surfers and walkers have
// separate lists.
bool Map::barsStep(int tile, int otherTile, bool surfing) const {
  const Table pairs = table("tilePairs"_n).table(surfing ? "water"_n : "land"_n);
  for (int i = 1; i <= pairs.length(); i++) {
    const Table pair = pairs.table(i);
    const int a = pair.get("a"_n).integer(-1), b = pair.get("b"_n).integer(-1);
    const bool these = (a == tile && b == otherTile) || (b == tile && a == otherTile);
    if (these && pair.get("tileset"_n).is(def().get("tileset"_n))) return true;
  }
  return false;
}

Table Map::connection(const Table& def, Direction side) {
  // The side is used as the index, so this order must follow the values of Direction.
  static constexpr Name COMPASS[] = {"south"_n, "north"_n, "west"_n, "east"_n};
  return def.table("connections"_n).table(COMPASS[static_cast<int>(side)]);
}

// Blocks lie row by row in a list that counts from 1: on a map 10 blocks wide, (3, 2) is entry 2 *
// 10 + 3 + 1 = 24. Where blockAt() finds no block, nothing is written, so the list can't grow by a
// bad position.
void Map::setBlock(int bx, int by, int block) {
  const TileMap blocks = tiles();
  if (blocks.blockAt(bx, by)) def().table("blocks"_n).set(by * blocks.width() + bx + 1, block);
}

// setBlock() doesn't call this, so several blocks can be changed before one rebuild.
void Map::rebuildPicture() const {
  if (const Table renderer = table("renderer"_n); !renderer.absent()) ask(renderer, "rebuild"_n);
}

}  // namespace kirvane
