// The tiles and blocks that the maps of one tileset turned out to need, and what each tile means to a walker.
#pragma once
#include <array>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "Picture.h"

namespace kirvane::cartridge {

// What a cell is. The engine tells by the cell's lower left tile, so a tile has one role.
enum class Role { solid, floor, grass, door, stairs, counter, ledge, water, bookshelf, computer, statue };

inline const std::vector<std::string> TILE_ANIMATIONS{"TILEANIM_NONE", "TILEANIM_WATER", "TILEANIM_WATER_FLOWER"};

using Block = std::array<uint8_t, 16>;  // four rows of four tiles

using BlockKinds = std::array<int, 4>;  // two rows of two cells, where cells have kinds in place of roles

// A cell of a block on which a tree stands, and the block that is left when it is cut.
struct Tree {
  int block, x, y, felled;
  auto operator<=>(const Tree&) const = default;
};

struct Tileset {
  std::string id;
  int animation = 0;        // its position among TILE_ANIMATIONS
  Picture sheet;            // 16 tiles to a row
  std::vector<Role> roles;  // by tile number
  std::vector<Block> blocks;
  std::vector<std::string> colors;  // by tile number, as pieces name them
  std::vector<BlockKinds> kinds;    // by block number
  std::set<Tree> trees;
  std::set<int> pinned;  // the blocks that scripts write
  bool outdoors = false;

  // Ascending. There is at most one grass tile and there are at most three counter tiles; ledges are hopped downwards.
  std::vector<uint8_t> tilesOf(Role role) const;
  std::vector<uint8_t> walkableTiles() const;
  std::vector<uint8_t> warpTiles() const;  // doors and stairs: they take whoever steps on them
};

}  // namespace kirvane::cartridge
