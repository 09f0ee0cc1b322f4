#include "render/tiles/TileAtlas.h"

#include <algorithm>

#include "core/Assets.h"
#include "render/PictureCache.h"
#include "render/Tile.h"

namespace kirvane {
namespace {

PictureCache& atlases() {
  static PictureCache cache;
  return cache;
}

}  // namespace

PixelData cutTile(const PixelData& picture, const Rect& quad) {
  PixelData tile(TILE, TILE);
  tile.paste(picture, 0, 0, static_cast<int>(quad.x), static_cast<int>(quad.y), TILE, TILE);
  return tile;
}

void pasteTile(PixelData& picture, const PixelData& tile, const Rect& quad) {
  picture.paste(tile, static_cast<int>(quad.x), static_cast<int>(quad.y), 0, 0, TILE, TILE);
}

TileAtlas::TileAtlas(const TileMap& map, const Table& data)
    : path_(map.tileset.get("image"_n).text()),
      tilesetId_(map.tileset.get("id"_n).text(map.def.get("tileset"_n).text())),
      mapId_(map.id),
      image_(atlases().file(path_)),
      perRow_(std::max(1, map.tileset.get("tilesPerRow"_n).integer(image_.width() / TILE))),
      slots_(image_.width() / TILE * (image_.height() / TILE)) {
  if (data.absent() || !PaletteFX::usesGbcPack() || !PaletteFX::hasWorldTileset(tilesetId_)) return;
  if (const auto colors = PaletteFX::worldGroupColors(data, tilesetId_, mapId_)) bake(*colors);
}

void TileAtlas::bake(const GroupColors& colors) {
  colors_ = colors;
  colorKey_ = "#gbc:" + mapId_ + PaletteFX::darkKey();
  aliases_ = PaletteFX::tileAliases(mapId_);
  std::erase_if(aliases_, [&](const TileAlias& row) { return !quad(row.tile) || !quad(row.alias); });
  image_ = atlases().get(path_ + colorKey_, [&] { return Image(pixels()); });
}

TileAtlas::TileAtlas(const Image& image, int tilesPerRow)
    : image_(image), perRow_(tilesPerRow), slots_(tilesPerRow * (image.height() / TileMap::TILE)) {}

std::optional<Rect> TileAtlas::quad(int tile) const {
  if (tile < 0 || tile >= slots_) return std::nullopt;
  return Rect{double{TILE} * (tile % perRow_), double{TILE} * (tile / perRow_), TILE, TILE};
}

std::optional<ShadePalette> TileAtlas::colorsOf(int tile) const {
  const auto group = colors_ ? PaletteFX::worldGroupAt(tilesetId_, mapId_, tile) : std::nullopt;
  return group ? std::optional((*colors_)[*group]) : std::nullopt;
}

int TileAtlas::aliased(int block, int cell, int tile) const {
  for (const TileAlias& row : aliases_)
    if (row.block == block && std::ranges::count(row.cells, cell)) return row.alias;
  return tile;
}

PixelData TileAtlas::pixels() const {
  const PixelData gray = Assets::imageData(path_);
  PixelData picture = gray;
  const auto paint = [&](int slot, int tile, const ShadePalette& colors) {
    pasteTile(picture, recolored(cutTile(gray, *quad(tile)), colors), *quad(slot));
  };
  for (int tile = 0; tile < slots_; ++tile)
    if (const auto colors = colorsOf(tile)) paint(tile, tile, *colors);
  for (const TileAlias& row : aliases_) paint(row.alias, row.tile, (*colors_)[row.group]);
  return picture;
}

PixelData TileAtlas::grayTile(int tile) const {
  const auto place = quad(tile);
  if (!place) throw Error(path_ + " has no tile " + std::to_string(tile));
  return cutTile(Assets::imageData(path_), *place);
}

PixelData TileAtlas::coloredTile(int tile) const {
  const auto colors = colorsOf(tile);
  return colors ? recolored(grayTile(tile), *colors) : grayTile(tile);
}

Image TileAtlas::keyedTile(int tile) {
  if (!baked() || !quad(tile)) return {};
  Image& keyed = keyed_[tile];
  if (!keyed) keyed = Image(recolored(grayTile(tile), colorsOf(tile).value_or(PaletteFX::GRAYS), Lightest::keyed));
  return keyed;
}

void TileAtlas::forgetBake() const {
  if (baked()) atlases().forget(path_ + colorKey_);
}

}  // namespace kirvane
