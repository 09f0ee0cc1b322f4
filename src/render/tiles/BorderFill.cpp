/*
 * Prepares what fills the view around a map, then paints it in one draw. The constructor settles
 * on black, water or a block; `draw` follows that choice and passes a pattern to `drawRepeated`,
 * which relies on the texture's repeating wrap.
 */
#include "render/tiles/BorderFill.h"

#include <cmath>

#include "render/Tile.h"
#include "render/tiles/TileAnimation.h"

namespace kirvane {
namespace {

constexpr int TREE_WALL_BLOCK = 0x0F, WATER_BORDER_BLOCK = 0x43;

Image repeating(const Table& block, const TileAtlas& atlas) {
  if (block.absent()) return {};
  const PixelData tiles = atlas.pixels();
  // White stays where the block names no tile of the atlas.
  PixelData picture(TileMap::BLOCK, TileMap::BLOCK, Pixel{255, 255, 255});
  for (int cell = 0; cell < BLOCK_TILES * BLOCK_TILES; ++cell)
    if (const auto quad = atlas.quad(block.get(cell + 1).integer(-1)))
      pasteTile(picture, cutTile(tiles, *quad),
                {double{TILE} * (cell % BLOCK_TILES), double{TILE} * (cell / BLOCK_TILES)});
  Image image(picture);
  image.setWrap(Wrap::repeat);
  return image;
}

}  // namespace

// `choice_` only refers to the caller's characters, which must outlive this object.
BorderFill::BorderFill(const TileMap& map, const TileAtlas& atlas, std::string_view choice) : choice_(choice) {
  int block = map.def.get("borderBlock"_n).integer(-1);
  if (map.def.get("tileset"_n).text() == "OVERWORLD") {
    black_ = choice == "black";
    if (choice == "water") water_ = AnimatedTile::from(TileAnimation::water(), atlas);
    block = choice == "water" ? WATER_BORDER_BLOCK : TREE_WALL_BLOCK;
  }
  // If the water could not be made, its block, set above, is drawn standing still instead.
  if (!black_ && !water_) block_ = repeating(map.block(block), atlas);
}

void BorderFill::draw(Point camera, Size view) const {
  if (black_) return Graphics::fill(Rect::of(view), BLACK);
  if (const Image pattern = water_ ? water_->textureNow() : block_) drawRepeated(pattern, camera, view);
}

void drawRepeated(const Image& pattern, Point camera, Size view) {
  const double width = view.width, height = view.height;
  // Far from the origin the graphics card no longer tells one pixel of the pattern from the next.
  const auto phase = [](double at) { return std::fmod(std::floor(at), TileMap::BLOCK); };
  // With blocks of 32 pixels, camera 1000.7 starts the pattern at 8. The pattern's sides must
  // divide a block evenly, or it would jump where the phase wraps.
  Graphics::draw(pattern, {phase(camera.x), phase(camera.y), width, height}, {});
}

}  // namespace kirvane
