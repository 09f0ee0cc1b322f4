#include "render/tiles/TileMap.h"

#include <algorithm>

#include "hooks/ReplacedMethod.h"

namespace kirvane {
namespace {

std::optional<int> asId(const Value& value) {
  const int id = value.integer(-1);
  return id < 0 ? std::nullopt : std::optional(id);
}

}  // namespace

// The count of its blocks still fits an int.
int TileMap::sideOf(const Value& blocks) {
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
  return asId(def.table("blocks"_n).get(by * across + bx + 1));
}

Table TileMap::block(int id) const {
  return tileset.table("blocks"_n).table(Value(id + 1.0));
}

std::optional<int> TileMap::tileAt(int tx, int ty) const {
  if (tx < 0 || ty < 0) return std::nullopt;
  return tileIn(blockAt(tx / BLOCK_TILES, ty / BLOCK_TILES), tx, ty);
}

std::optional<int> TileMap::shownBlockAt(int bx, int by) const {
  const auto answer = callReplaced(object, "blockAt"_n, methods, {bx, by});
  return answer ? asId((*answer)[0]) : blockAt(bx, by);
}

std::optional<int> TileMap::shownTileAt(int tx, int ty) const {
  if (const auto answer = callReplaced(object, "tileAt"_n, methods, {tx, ty})) return asId((*answer)[0]);
  if (tx < 0 || ty < 0) return std::nullopt;
  return tileIn(shownBlockAt(tx / BLOCK_TILES, ty / BLOCK_TILES), tx, ty);
}

std::optional<int> TileMap::tileIn(std::optional<int> id, int tx, int ty) const {
  return id ? asId(block(*id).get(ty % BLOCK_TILES * BLOCK_TILES + tx % BLOCK_TILES + 1)) : std::nullopt;
}

}  // namespace kirvane
