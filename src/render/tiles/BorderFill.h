#pragma once
#include "render/tiles/AnimatedTile.h"

namespace kirvane {

// What lies around a map: one block or the moving water, over and over on the map's own grid; or black.
class BorderFill {
 public:
  // Only outdoor maps follow the player's choice, one of TileRenderer::VOID_FILLS. Others have their border block.
  BorderFill(const TileMap& map, const TileAtlas& atlas, std::string_view choice);
  std::string_view choice() const { return choice_; }
  bool black() const { return black_; }
  void draw(Point camera, Size view) const;

 private:
  std::string_view choice_;
  bool black_ = false;
  std::optional<AnimatedTile> water_;
  Image block_;
};

// A picture that repeats, no larger than a block, over the whole view and on the map's grid.
void drawRepeated(const Image& pattern, Point camera, Size view);

}  // namespace kirvane
