#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"
#include "core/PaletteZone.h"
#include "host/graphics/Image.h"

namespace kirvane::gen2 {

// What the world draws a map with. Asking steps no timer. Maps are the tables that mods hold, with `id` and `def`.
class TerrainSource {
 public:
  struct Tiles {
    std::string key;  // under which the world keeps this map's colours
    Image sheet;      // in four greys
    int tilesPerRow = 16;
    std::vector<ShadePalette> palettes;  // without any the tiles stay grey
    std::vector<int> paletteOfTile;      // both count from 0; a tile beyond the list has the first
    std::optional<int> animationTimer;   // none for a tileset in which nothing moves
  };
  struct Frame {
    Image image;
    Rect region;
  };
  virtual ~TerrainSource() = default;
  virtual std::optional<Tiles> tilesOf(const Table& map) = 0;
  virtual std::optional<Frame> animatedTile(const Table& map, int tile) = 0;  // as it looks now; none for a still one
};

// A map's tiles in their colours, as one picture for a mod's pipeline. Each is kept for as long as its map lives, and
// baked anew when what it is made of has changed.
class Gen2PipelineTerrain {
 public:
  Gen2PipelineTerrain();
  Value forMap(TerrainSource& world, const Table& map);  // a canvas handle; absent when there is none

 private:
  Table atlases_;
};

}  // namespace kirvane::gen2
