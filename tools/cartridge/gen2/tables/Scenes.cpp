/*
 * Turns pictures and plans written in letters into tile maps and stores them under their labels.
 * Within a scene the maps, layers and blocks all go through one TilePool, so they share one
 * numbering, and the tiles themselves are stored once the last row has added its own. Colour rows
 * do not touch the pool. Plans have no pictures: their letters get tile numbers from rows that
 * must come earlier, and storedMap packs the result.
 */
#include "gen2/tables/Scenes.h"

#include <algorithm>

namespace kirvane::cartridge::gen2 {
namespace {

constexpr uint8_t END_OF_TILE_MAP = 0xFF, LONGEST_RUN = 0xFF;
constexpr size_t TILE_NUMBERS = 256;
constexpr int LAYER_SIDE = 32;

// blocks GRID TABLE PICTURE: a grid of blocks of 2 by 2 tiles, and the tiles of each.
void putBlocks(Build& build, TilePool& pool, const Line& row) {
  const Picture picture = build.gallery.drawn(row.word(3));
  std::map<Bytes, int> numbers;
  Bytes grid, table;
  for (int top = 0; top < picture.height; top += CELL_PIXELS) {
    for (int left = 0; left < picture.width; left += CELL_PIXELS) {
      // Equal tiles have equal numbers in the pool, so two blocks look the same exactly when these
      // bytes match.
      const Bytes block = pool.mapOf(picture.part(left, top, CELL_PIXELS, CELL_PIXELS));
      const auto [known, isNew] = numbers.try_emplace(block, numbers.size());
      if (isNew) table.insert(table.end(), block.begin(), block.end());
      grid.push_back(known->second);
    }
  }
  // The grid has one byte for a block, which can tell no more than 256 apart.
  if (numbers.size() > TILE_NUMBERS) row.fail("it has too many different blocks");
  build.put(row.word(1), grid);
  build.put(row.word(2), table);
}

// layer LABEL PICTURE
void putLayer(Build& build, TilePool& pool, const Line& row, int firstTile) {
  const Picture picture = build.gallery.drawn(row.word(2));
  if (std::max(picture.width, picture.height) > LAYER_SIDE * TILE_PIXELS) row.fail("it is larger than a layer");
  const Bytes drawn = pool.mapOf(picture);
  const size_t across = picture.width / TILE_PIXELS;
  // Cells that the picture does not cover repeat its top left tile.
  Bytes cells(LAYER_SIDE * LAYER_SIDE, drawn[0] + firstTile);
  // Moves from the picture's width to the layer's: with 20 tiles across, tile 45 is row 2, column
  // 5, and lands in cell 2 * 32 + 5 = 69.
  for (size_t at = 0; at < drawn.size(); at++) cells[at / across * LAYER_SIDE + at % across] = drawn[at] + firstTile;
  build.put(row.word(1), compressLz3(cells));
}

// colors LABEL, then PALETTE X Y WIDTH HEIGHT as often as needed.
void putAttributes(Build& build, const Line& row) {
  // Cells outside every box keep palette 0, and where boxes overlap the later one wins.
  Bytes cells(LAYER_SIDE * LAYER_SIDE);
  for (size_t at = 2; at < row.size(); at += 5) {
    const int left = row.number(at + 1, 0, LAYER_SIDE - 1), top = row.number(at + 2, 0, LAYER_SIDE - 1);
    // The limits keep a box inside the layer: from column 20 it can be at most 12 wide.
    const int width = row.number(at + 3, 1, LAYER_SIDE - left), height = row.number(at + 4, 1, LAYER_SIDE - top);
    for (int y = top; y < top + height; y++) std::fill_n(&cells[y * LAYER_SIDE + left], width, row.number(at, 0, 7));
  }
  build.put(row.word(1), compressLz3(cells));
}

}  // namespace

// Numbering goes on from call to call. Tiles are compared byte for byte, so a mirrored one counts
// as new. The map holds bytes, so the caller must ask overflows() before relying on it.
Bytes TilePool::mapOf(const Picture& picture) {
  const Bytes all = twoBitTiles(picture);
  Bytes map;
  for (auto tile = all.begin(); tile != all.end(); tile += TILE_BYTES) {
    const auto [known, isNew] = numbers_.try_emplace(Bytes(tile, tile + TILE_BYTES), numbers_.size());
    if (isNew) tiles_.insert(tiles_.end(), tile, tile + TILE_BYTES);
    map.push_back(known->second);
  }
  return map;
}

std::set<std::string> waysOf(const Line& row, size_t from, const std::vector<std::string>& known) {
  std::set<std::string> ways;
  for (size_t at = from; at < row.size(); at++) ways.insert(known[row.choice(at, known)]);
  return ways;
}

// The steps have a fixed order, whatever the order of the words in the row: runs, then the end
// mark, then compression over both.
Bytes storedMap(const Bytes& cells, const Line& row, size_t from) {
  const std::set<std::string> ways = waysOf(row, from, {"lz3", "runs", "ended"});
  Bytes bytes;
  for (uint8_t tile : cells) {
    if (!ways.contains("runs"))
      bytes.push_back(tile);
    else if (!bytes.empty() && bytes.end()[-2] == tile && bytes.back() < LONGEST_RUN)
      bytes.back()++;
    else
      bytes.insert(bytes.end(), {tile, 1});
  }
  if (ways.contains("ended")) bytes.push_back(END_OF_TILE_MAP);
  return ways.contains("lz3") ? compressLz3(bytes) : bytes;
}

void writeScene(Build& build, const Section& scene) {
  const Line& heading = scene.heading;
  // "swapped" adds 128 to the numbers in layers only. They wrap within a byte, so tile 130 becomes
  // 2 and the two halves change places.
  const int firstTile = waysOf(heading, 3, {"swapped"}).empty() ? 0 : TILE_NUMBERS / 2;
  TilePool pool(heading.number(2, 1, TILE_NUMBERS));
  for (const Line& row : scene.lines) {
    enum Kind { MAP, LAYER, BLOCKS, COLORS };
    const int kind = row.choice(0, {"map", "layer", "blocks", "colors"});
    if (kind == BLOCKS) putBlocks(build, pool, row);
    if (kind == COLORS) putAttributes(build, row);
    if (kind == MAP) build.put(row.word(1), pool.mapOf(build.gallery.drawn(row.word(2))));
    if (kind == LAYER) putLayer(build, pool, row, firstTile);
  }
  // Can be judged only here, when all rows have added their tiles.
  if (pool.overflows()) heading.fail("its pictures have " + std::to_string(pool.count()) + " different tiles");
  build.put(heading.word(1), compressLz3(pool.tiles()));
}

void writePlans(Build& build, const Section& plans) {
  std::map<char, uint8_t> tiles;
  for (size_t at = 0; at < plans.lines.size();) {
    const Line& head = plans.lines[at++];
    if (head.choice(0, {"tiles", "map"}) == 0) {
      // Letters take successive numbers: "tiles 16 abc" makes a 16, b 17 and c 18. They hold for
      // all maps further down, so none may be given twice.
      uint8_t number = head.number(1);
      for (char letter : head.word(2)) {
        if (!tiles.emplace(letter, number++).second) head.fail(std::string("another tile is ") + letter + " already");
      }
      continue;
    }
    Bytes cells;
    // The loop has no step of its own for these rows, and relies on takePages to move at past
    // them.
    const std::vector<Line> rows = takePages(plans.lines, at);
    for (const Line& row : rows) {
      // The map is stored without its width, so rows of unequal length would shift all that
      // follows.
      if (row.word(0).size() != rows[0].word(0).size()) row.fail("it is not as long as the first row");
      for (char letter : row.word(0)) {
        if (!tiles.contains(letter)) row.fail(std::string("no tile is ") + letter);
        cells.push_back(tiles.at(letter));
      }
    }
    build.put(head.word(1), storedMap(cells, head, 2));
  }
}

}  // namespace kirvane::cartridge::gen2
