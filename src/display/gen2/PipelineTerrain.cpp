/*
 * Bakes the tile sheet of a map, with its palettes and current animation frames, into one canvas
 * and hands out its handle. forMap finds or makes the atlas that belongs to the map's table,
 * compares what it was baked from with what the world reports now, and calls bakeAtlas when they
 * differ. Sheets of an unfitting shape and failed bakes give an absent value.
 */
#include "display/gen2/PipelineTerrain.h"

#include <set>

#include "base/Logger.h"
#include "base/Method.h"
#include "base/Numbers.h"
#include "display/Surface.h"
#include "host/graphics/Graphics.h"
#include "render/color/GbcPalette.h"

namespace kirvane::gen2 {
namespace {

constexpr int ATLAS_TILE = 8, ANIMATION_STEPS = 8;

// Whatever influences the baked picture must be a field here, since the defaulted comparison
// decides whether an old atlas is still good.
struct BakedFrom {
  std::string key;
  Image sheet;
  std::vector<ShadePalette> palettes;
  int step = 0;
  unsigned colorMode = 0;
  bool operator==(const BakedFrom&) const = default;
};

// An Object so that a Table can hold it; its empty class gives scripts nothing to look up.
struct TerrainAtlas : Object {
  TerrainAtlas() : Object(type()) {}
  static const ObjectClass& type() {
    static thread_local const ObjectClass nothingToShow{};
    return nothingToShow;
  }
  std::optional<BakedFrom> from;
  Surface surface{Surface::inPixels, Filter::nearest};
};

void bakeAtlas(const Canvas& canvas, TerrainSource& world, const Table& map, const TerrainSource::Tiles& tiles) {
  const Graphics::Scope scope;
  Graphics::reset();
  Graphics::setTarget(canvas);
  Graphics::clear(TRANSPARENT);
  for (size_t tile = 0, count = tiles.tilesPerRow * (canvas.height() / ATLAS_TILE); tile < count; tile++) {
    // With 16 tiles in a row, tile 18 lies in column 2 of row 1, at 16, 8.
    const Rect place{1.0 * ATLAS_TILE * (tile % tiles.tilesPerRow), 1.0 * ATLAS_TILE * (tile / tiles.tilesPerRow),
                     ATLAS_TILE, ATLAS_TILE};
    const auto moving = tiles.animationTimer ? world.animatedTile(map, tile) : std::nullopt;
    const size_t slot = tile < tiles.paletteOfTile.size() ? tiles.paletteOfTile[tile] : 0;
    // Lives until the end of this pass, so the palette is in force during the draw below.
    std::optional<GbcPalette::With> colors;
    if (slot < tiles.palettes.size()) colors.emplace(tiles.palettes[slot]);
    Graphics::draw(moving ? moving->image : tiles.sheet, moving ? moving->region : place, {place.x, place.y});
  }
}

}  // namespace

Gen2PipelineTerrain::Gen2PipelineTerrain() : atlases_(Table::make()) {
  // Weak keys: an entry does not keep its map alive.
  atlases_.meta(Table::make({{"__mode"_n, "k"}}));
}

Value Gen2PipelineTerrain::forMap(TerrainSource& world, const Table& map) {
  if (map.get("id"_n).absent() || map.get("def"_n).absent()) return {};
  const auto tiles = world.tilesOf(map);
  if (!tiles || !tiles->sheet) return {};
  const Size size = tiles->sheet.size();
  // The tile arithmetic of bakeAtlas holds only for a sheet of exactly one row's width and whole
  // rows of tiles.
  if (size.width != tiles->tilesPerRow * ATLAS_TILE || size.height % ATLAS_TILE != 0) return {};

  if (atlases_.get(map).absent()) atlases_.set(map, Held<TerrainAtlas>::make().face());
  TerrainAtlas& atlas = *objectOf<TerrainAtlas>(atlases_.get(map));
  // The step wraps at 8, so a timer of 13 gives 5. Without a timer it stays 0, and time alone
  // causes no new bake.
  BakedFrom from{tiles->key, tiles->sheet, tiles->palettes,
                 flooredMod(tiles->animationTimer.value_or(0), ANIMATION_STEPS), GbcPalette::revision()};
  if (atlas.from == from && atlas.surface.canvas()) return atlas.surface.handle();
  try {
    bakeAtlas(atlas.surface.fit(size), world, map, *tiles);
  } catch (const std::exception& failure) {
    // Drops a half-drawn canvas. As from still describes the last good bake, the missing canvas is
    // what makes the next call try again.
    atlas.surface.release();
    // Warns once for each map id, as a failing bake may be tried again on every call.
    static std::set<std::string> warnedOf;
    if (const std::string id = map.get("id"_n).shown(); warnedOf.insert(id).second)
      Logger::warn("Orvo terrain atlas unavailable for %s: %s", id, failure.what());
    return {};
  }
  atlas.from = std::move(from);
  return atlas.surface.handle();
}

}  // namespace kirvane::gen2
