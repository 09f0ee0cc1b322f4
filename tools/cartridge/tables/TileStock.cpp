/*
 * Cuts pictures into tiles and gives each distinct tile one number, so that several tilemaps can
 * draw on the same sheet. The constructor lists the free numbers, fix claims chosen ones, and
 * putMap reuses a tile already in stock or takes the lowest free number. Reading out a run with
 * tiles comes last, since later maps may still add to it.
 */
#include "TileStock.h"

#include "PictureFormats.h"

namespace kirvane::cartridge {

Bytes tilesOrBlank(Build& build, const std::string& name, int width, int height) {
  const Picture* picture = build.picture(name, width, height);
  // Two bits a pixel: 16 by 8 gives 32 bytes, which are two blank tiles.
  return picture ? twoBitTiles(*picture) : Bytes(width * height / 4);
}

TileStock::TileStock(Build& build, std::initializer_list<Run> runs) : build_(build) {
  for (const auto [first, count] : runs) {
    for (int at = 0; at < count; at++) free_.insert((first + at) % 256);
  }
}

void TileStock::fix(int first, const Bytes& tiles) {
  for (auto at = tiles.begin(); at != tiles.end(); at += TILE_BYTES, first++) {
    stock_[first] = Bytes(at, at + TILE_BYTES);
    free_.erase(first);
  }
}

void TileStock::putMap(const char* table, const std::string& picture, int width, int height) {
  const Bytes tiles = tilesOrBlank(build_, picture, width, height);
  Bytes tilemap;
  for (auto at = tiles.begin(); at != tiles.end(); at += TILE_BYTES) {
    const Bytes tile(at, at + TILE_BYTES);
    const auto known = std::ranges::find(stock_, tile, &decltype(stock_)::value_type::second);
    if (known == stock_.end() && free_.empty()) throw Error(picture + " finds no room among the tiles");
    tilemap.push_back(known == stock_.end() ? *free_.begin() : known->first);
    fix(tilemap.back(), tile);
  }
  build_.putTiles(table, tilemap);
}

Bytes TileStock::tiles(Run run) const {
  Bytes all;
  for (int at = 0; at < run.count; at++) {
    const auto tile = stock_.find((run.first + at) % 256);
    if (tile != stock_.end()) all.insert(all.end(), tile->second.begin(), tile->second.end());
    // Also fills in for a number without a tile, so that the tiles behind it keep their places in
    // the run.
    all.resize((at + 1) * TILE_BYTES);
  }
  return all;
}

}  // namespace kirvane::cartridge
