#pragma once
#include "host/graphics/SpriteBatch.h"
#include "render/tiles/AnimatedTile.h"

namespace kirvane {

// The tiles of a map in and around the view, on the graphics card. They are gathered again only when the view leaves
// them.
class TileWindow {
 public:
  static constexpr int WINDOW_MARGIN = 8;  // in tiles
  TileWindow(const TileMap& map, const TileAtlas& atlas);
  void draw(Point camera, Size view);

 private:
  struct Range {
    int left = 0, top = 0, right = 0, bottom = 0;  // in tiles; the last two lie just outside
    bool holds(const Range& other) const {
      return other.left >= left && other.top >= top && other.right <= right && other.bottom <= bottom;
    }
  };
  struct Moving {
    AnimatedTile animation;
    SpriteBatch batch;
  };
  Range onMap(double left, double top, double right, double bottom) const;
  void fill(const Range& range);
  void add(int tile, int tx, int ty);

  const TileMap& map_;
  const TileAtlas& atlas_;
  Size tiles_;
  SpriteBatch still_;
  std::vector<Moving> moving_;
  std::unordered_map<int, size_t> claimedBy_;  // a tile's first declaration, in `moving_`
  std::optional<Range> held_;
};

}  // namespace kirvane
