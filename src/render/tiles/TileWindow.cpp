#include "render/tiles/TileWindow.h"

#include <algorithm>
#include <cmath>

#include "render/Tile.h"
#include "render/tiles/TileAnimation.h"

namespace kirvane {
TileWindow::TileWindow(const TileMap& map, const TileAtlas& atlas)
    : map_(map), atlas_(atlas), tiles_{map.width() * BLOCK_TILES, map.height() * BLOCK_TILES}, still_(atlas.image()) {
  Table declarations = map.tileset.table("animatedTiles"_n);
  if (declarations.absent()) declarations = TileAnimation::defaultAnimatedTiles(map.tileset);
  for (int at = 1; at <= declarations.length(); ++at) {
    const auto animation = AnimatedTile::from(declarations.table(at), atlas);
    if (!animation) continue;
    for (const int tile : animation->tiles()) claimedBy_.try_emplace(tile, moving_.size());
    moving_.push_back({*animation, SpriteBatch(animation->textures()[0])});
  }
}

void TileWindow::draw(Point camera, Size view) {
  const Range seen =
      onMap(std::floor(camera.x / TILE), std::floor(camera.y / TILE), std::floor((camera.x + view.width) / TILE) + 1,
            std::floor((camera.y + view.height) / TILE) + 1);
  if (!held_ || !held_->holds(seen))
    fill(onMap(seen.left - WINDOW_MARGIN, seen.top - WINDOW_MARGIN, seen.right + WINDOW_MARGIN,
               seen.bottom + WINDOW_MARGIN));
  const Placement origin{-std::floor(camera.x), -std::floor(camera.y)};
  Graphics::draw(still_, origin);
  for (auto& [animation, batch] : moving_) {
    const Image texture = batch.count() > 0 ? animation.textureNow() : Image();
    if (!texture) continue;
    batch.setImage(texture);
    Graphics::draw(batch, origin);
  }
}

TileWindow::Range TileWindow::onMap(double left, double top, double right, double bottom) const {
  const auto within = [](double tile, int most) {
    return tile > 0 ? static_cast<int>(std::min<double>(tile, most)) : 0;
  };
  return {within(left, tiles_.width), within(top, tiles_.height), within(right, tiles_.width),
          within(bottom, tiles_.height)};
}

void TileWindow::fill(const Range& range) {
  still_.clear();
  for (Moving& moving : moving_) moving.batch.clear();
  for (int ty = range.top; ty < range.bottom; ++ty) {
    int id = -1;
    Table block;
    for (int tx = range.left; tx < range.right; ++tx) {
      if (tx == range.left || tx % BLOCK_TILES == 0) {
        id = map_.shownBlockAt(tx / BLOCK_TILES, ty / BLOCK_TILES).value_or(-1);
        block = map_.block(id);
      }
      const int cell = ty % BLOCK_TILES * BLOCK_TILES + tx % BLOCK_TILES;
      if (!block.absent()) add(atlas_.aliased(id, cell, block.get(cell + 1).integer(-1)), tx, ty);
    }
  }
  held_ = range;
}

void TileWindow::add(int tile, int tx, int ty) {
  const auto quad = atlas_.quad(tile);
  if (!quad) return;
  const Placement at{double{TILE} * tx, double{TILE} * ty};
  still_.add(*quad, at);
  if (const auto claim = claimedBy_.find(tile); claim != claimedBy_.end()) {
    Moving& moving = moving_[claim->second];
    moving.batch.add(moving.animation.partFor(*quad), at);
  }
}

}  // namespace kirvane
