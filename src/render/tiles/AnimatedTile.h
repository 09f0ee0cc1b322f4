#pragma once
#include "render/tiles/TileAtlas.h"

namespace kirvane {

// Tiles of a map that are drawn over with changing pictures, as one declaration of its tileset asks.
class AnimatedTile {
 public:
  // None for a declaration that is incomplete, of an unknown kind, or whose pictures cannot be had: the tile then
  // stands still.
  static std::optional<AnimatedTile> from(const Table& declaration, const TileAtlas& atlas);

  const std::vector<int>& tiles() const { return tiles_; }
  const std::vector<Image>& textures() const { return textures_; }  // all of one size
  Image textureNow() const;                                         // none while nothing is drawn over the tiles
  // The part of a texture that covers a tile with this place in the atlas.
  Rect partFor(const Rect& quad) const;

 private:
  void shifted(const Table& declaration, const TileAtlas& atlas);
  void framed(const Table& declaration, const TileAtlas& atlas);
  void toggled(const Table& declaration, const TileAtlas& atlas);

  std::vector<int> tiles_;
  std::vector<Image> textures_;
  std::vector<int> sequence_;  // a texture for each step, counted from 0
  int period_ = 1;
  std::optional<std::string> gate_;  // only those have one that are switched instead of stepped
};

}  // namespace kirvane
