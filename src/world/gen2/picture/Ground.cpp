/*
 * Keeps one map's tiles baked in their current colours as a single image, and draws the ground,
 * the grass over feet and the surrounding border from it. `prepare` settles the map, the colours
 * and the animation step, and the rest reads what it left behind. When the step or the time of day
 * changes, it bakes anew and empties the images derived from that, which are made again when asked
 * for. The terrain methods hand out greys and palettes instead of baked colours.
 */
#include "world/gen2/picture/Ground.h"

#include "render/Tile.h"
#include "render/color/GbcPalette.h"

namespace kirvane::gen2 {

// The initializers lean on the order in which the members are declared: sheet, image, atlas. The
// image is still grey here and gets its colours at the first `prepare`.
Ground::Ground(const Table& data, const Map& map)
    : art_(data, map.def(), map.tileset()), atlasImage_(art_.sheet()), atlas_(atlasImage_, art_.tilesPerRow()) {}

void Ground::prepare(const Map& map, const MapColors& colors, int64_t frame) {
  if (!map_.is(map) || revision_ != map.revision()) {
    window_.reset();
    map_ = map;
    revision_ = map.revision();
    tiles_ = map.tiles();
  }
  const int step = art_.stepAt(frame);
  if (colors_ && colors_->daytime() == colors.daytime() && step == step_) return;
  colors_ = colors;
  step_ = step;
  palettes_ = art_.colorsAt(step, colors.backgrounds(map.def()), colors.daytime());
  baked_ = colored(false);
  // The atlas was built on this image, so new pixels reach the drawing without a new atlas or
  // window.
  atlasImage_.paste(baked_, 0, 0);
  blades_ = border_ = movedGreys_ = {};
}

// The two lighter shades of tall grass are the lawn between its blades.
PixelData Ground::colored(bool bladesOnly) const {
  PixelData sheet = art_.sheetAt(step_);
  if (!bladesOnly && map_.tileset().get("trueColor"_n).truthy() && GbcPalette::showsTrueColor()) return sheet;
  MapColors::Backgrounds shown;
  for (int slot = 0; slot < MapColors::SLOTS; slot++) shown[slot] = colors_->shown(palettes_[slot], slot);
  for (int y = 0; y < sheet.height(); y++)
    for (int x = 0; x < sheet.width(); x++) {
      // At 16 tiles to a row, a pixel in tile row 2 and column 3 belongs to tile 2 * 16 + 3 = 35,
      // whose slot picks the palette.
      const Pixel grey = sheet.at(x, y);
      if (bladesOnly)
        sheet.set(x, y, shadeOf(grey) < 2 ? Pixel{0, 0, 0, 0} : baked_.at(x, y));
      else
        sheet.set(x, y, recolored(grey, shown[art_.slotOf(y / TILE * art_.tilesPerRow() + x / TILE)]));
    }
  return sheet;
}

void Ground::draw(Point camera, Size view) {
  if (!window_) window_.emplace(tiles_, atlas_);
  window_->draw(camera, view);
}

void Ground::drawBlades(Cell cell, Point camera) {
  if (!blades_) blades_ = Image(colored(true));
  // A cell is two tiles wide and high: cell (3, 5) has its lower half in tiles (6, 11) and (7,
  // 11).
  const int ty = 2 * cell.y + 1;
  for (const int tx : {2 * cell.x, 2 * cell.x + 1})
    if (const auto quad = atlas_.quad(tiles_.tileAt(tx, ty).value_or(-1)))
      Graphics::draw(blades_, *quad, {tx * TILE - camera.x, ty * TILE - camera.y});
}

// Only out of doors has the player a choice. The first block of a tileset is solid, and there it is the woods.
std::array<int, 16> Ground::borderTiles(std::string_view voidFill) const {
  const bool outdoor = map_.def().isOutdoor();
  const Table block = tiles_.block(outdoor && voidFill == "trees" ? 0 : map_.def().borderBlock());
  // A tileset whose program animates no water has no water tile, and then the map's own border
  // block shows instead.
  const std::optional<int> water = outdoor && voidFill == "water" ? art_.waterTile() : std::nullopt;
  std::array<int, 16> tiles;
  for (int at = 0; int& tile : tiles) tile = water.value_or(block.get(++at).integer(-1));
  return tiles;
}

Image Ground::border(std::string_view voidFill) {
  if (voidFill == "black" && map_.def().isOutdoor()) return {};
  if (border_ && borderFill_ == voidFill) return border_;
  PixelData block(TileMap::BLOCK, TileMap::BLOCK, Pixel{});
  for (int at = 0; const int tile : borderTiles(voidFill)) {
    if (const auto quad = atlas_.quad(tile))
      pasteTile(block, cutTile(baked_, *quad),
                {1.0 * TILE * (at % Map::BLOCK_TILES), 1.0 * TILE * (at / Map::BLOCK_TILES)});
    at++;
  }
  borderFill_ = voidFill;
  border_ = Image(block);
  border_.setWrap(Wrap::repeat);
  return border_;
}

TerrainSource::Tiles Ground::terrain() {
  if (!greys_) greys_ = Image(art_.sheet());
  TerrainSource::Tiles tiles{.key = map_.id() + "|" + daytimeWord(colors_->daytime()),
                             .sheet = greys_,
                             .tilesPerRow = art_.tilesPerRow(),
                             .palettes = {palettes_.begin(), palettes_.end()},
                             .animationTimer = art_.animated() ? std::optional(step_) : std::nullopt};
  for (int tile = 0; tile < art_.tileCount(); tile++) tiles.paletteOfTile.push_back(art_.slotOf(tile));
  return tiles;
}

std::optional<TerrainSource::Frame> Ground::animatedTile(int tile) {
  if (!art_.moves(tile)) return std::nullopt;
  // One sheet serves all moving tiles until the step changes.
  if (!movedGreys_) movedGreys_ = Image(art_.sheetAt(step_));
  return TerrainSource::Frame{movedGreys_, art_.quad(tile)};
}

}  // namespace kirvane::gen2
