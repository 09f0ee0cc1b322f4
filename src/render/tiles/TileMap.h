#pragma once
#include <optional>
#include <string>

#include "base/Value.h"

namespace kirvane {

// A map's records, read as blocks of 4 by 4 tiles of 8 pixels. They are the dataset's own, so a changed block shows at
// once. All places are counted from 0.
struct TileMap {
  static constexpr int TILE = 8, BLOCK_TILES = 4, BLOCK = TILE * BLOCK_TILES;
  std::string id;
  Table def;      // its entry in the dataset's `maps`
  Table tileset;  // and that of its tileset
  Table object;   // the map as mods hold it, if there is one
  Table methods;  // and what that had before they could replace any

  static int sideOf(const Value& blocks);  // as mods may write it: far beyond any map at most, and never below 0
  int width() const;                       // in blocks
  int height() const;
  std::optional<int> blockAt(int bx, int by) const;  // none outside the map
  Table block(int id) const;                         // its 16 tiles; absent when the tileset lacks it
  std::optional<int> tileAt(int tx, int ty) const;

  // What is drawn there: the same, unless a mod has replaced the map's `blockAt` or `tileAt`.
  std::optional<int> shownBlockAt(int bx, int by) const;
  std::optional<int> shownTileAt(int tx, int ty) const;

 private:
  std::optional<int> tileIn(std::optional<int> id, int tx, int ty) const;
};

}  // namespace kirvane
