// The unit in which all of this room's pictures are cut, for its sources. Headers say whose tile they mean.
#pragma once
#include "render/tiles/TileMap.h"

namespace kirvane {

constexpr int TILE = TileMap::TILE, BLOCK_TILES = TileMap::BLOCK_TILES;

}  // namespace kirvane
