/*
 * Finds blocks and tiles by position in the map's `def` and `tileset` tables. tileAt gets the
 * block's id from blockAt and then the tile within that block; a place outside the map gives
 * nothing.
 */
#include "render/TileMap.h"

#include <algorithm>

namespace kirvane {
namespace {

std::optional<int> idAt(const Table& list, int index) {
  // Lists count from 1, and -1 stands for a missing id.
  const int id = list.get(index + 1).integer(-1);
  return id < 0 ? std::nullopt : std::optional(id);
}

}  // namespace

// The count of its blocks still fits an int.
int TileMap::sideOf(const Value& blocks) {
  // 32768 blocks each way make 2^30, below the int's limit.
  constexpr int LONGEST = 1 << 15;
  return std::clamp(blocks.integer(), 0, LONGEST);
}

int TileMap::width() const {
  return sideOf(def.get("width"_n));
}

int TileMap::height() const {
  return sideOf(def.get("height"_n));
}

std::optional<int> TileMap::blockAt(int bx, int by) const {
  const int across = width();
  if (bx < 0 || by < 0 || bx >= across || by >= height()) return std::nullopt;
  return idAt(def.table("blocks"_n), by * across + bx);
}

Table TileMap::block(int id) const {
  return tileset.table("blocks"_n).table(Value(id + 1.0));
}

std::optional<int> TileMap::tileAt(int tx, int ty) const {
  // Division rounds towards zero, so -1 would otherwise land in block 0.
  if (tx < 0 || ty < 0) return std::nullopt;
  const auto id = blockAt(tx / BLOCK_TILES, ty / BLOCK_TILES);
  if (!id) return std::nullopt;
  return idAt(block(*id), ty % BLOCK_TILES * BLOCK_TILES + tx % BLOCK_TILES);
}

}  // namespace kirvane
