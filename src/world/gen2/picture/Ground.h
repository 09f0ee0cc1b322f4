#pragma once
#include "display/gen2/PipelineTerrain.h"
#include "map/gen2/Map.h"
#include "render/tiles/TileWindow.h"
#include "world/gen2/picture/TileArt.h"

namespace kirvane::gen2 {

// Draws the tiles of one map. Their colours are baked into one small picture, anew at each step of the animation. The
// camera is the map's pixel at the top left corner of the view.
class Ground {
 public:
  Ground(const Table& data, const Map& map);  // raises Error when the tileset's sheet is missing
  Ground(const Ground&) = delete;

  void prepare(const Map& map, const MapColors& colors, int64_t frame);  // once in a frame, before all below
  void draw(Point camera, Size view);
  void drawBlades(Cell cell, Point camera);  // of the lower half of a cell, over somebody's feet

  // A block's worth of what lies around the map under a choice of the option `voidFill`, to repeat. None for black.
  Image border(std::string_view voidFill);

  TerrainSource::Tiles terrain();
  std::optional<TerrainSource::Frame> animatedTile(int tile);

 private:
  PixelData colored(bool bladesOnly) const;
  std::array<int, 16> borderTiles(std::string_view voidFill) const;

  Map map_;
  int revision_ = 0;
  TileArt art_;
  TileMap tiles_;
  Image atlasImage_;
  TileAtlas atlas_;
  std::optional<TileWindow> window_;

  std::optional<MapColors> colors_;
  int step_ = 0;
  MapColors::Backgrounds palettes_{};
  PixelData baked_;
  std::string borderFill_;
  Image blades_, border_, greys_, movedGreys_;  // each is made when it is first wanted
};

}  // namespace kirvane::gen2
