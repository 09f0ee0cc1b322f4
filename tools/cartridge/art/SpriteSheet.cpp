/*
 * Cuts pictures into tiles and shares equal or mirrored ones in a sheet of fixed size. add asks
 * find for each tile and fills a free place only when there is no match; the pieces it returns
 * tell where and how to show the tiles.
 */
#include "SpriteSheet.h"

#include <algorithm>

namespace kirvane::cartridge {
namespace {

const Picture BLANK_SPRITE{TILE_PIXELS, TILE_PIXELS, std::vector<uint8_t>(TILE_PIXELS* TILE_PIXELS)};

Picture flippedTile(const Picture& tile, bool xFlip, bool yFlip) {
  constexpr int LAST = TILE_PIXELS - 1;
  Picture flipped{TILE_PIXELS, TILE_PIXELS};
  for (int y = 0; y <= LAST; y++)
    for (int x = 0; x <= LAST; x++) flipped.shades.push_back(tile.at(xFlip ? LAST - x : x, yFlip ? LAST - y : y));
  return flipped;
}

}  // namespace

std::optional<std::vector<SpriteSheet::Piece>> SpriteSheet::add(const Picture& picture) {
  std::vector<Piece> pieces;
  for (int y = 0; y < picture.height; y += TILE_PIXELS) {
    for (int x = 0; x < picture.width; x += TILE_PIXELS) {
      const Picture tile = picture.part(x, y, TILE_PIXELS, TILE_PIXELS);
      if (tile == BLANK_SPRITE) continue;
      if (!find(tile)) {
        const auto free = std::ranges::find_if(tiles_, [](const auto& place) { return !place; });
        if (free == tiles_.end()) return std::nullopt;
        *free = tile;
      }
      // A tile just stored is found again here, unmirrored, since that is tried first.
      Piece& piece = pieces.emplace_back(*find(tile));
      // In a picture 16 wide, the tiles at 0 and 8 lie at -8 and 0 from the middle.
      piece.x = x - picture.width / 2;
      piece.y = y - picture.height / 2;
    }
  }
  return pieces;
}

std::optional<SpriteSheet::Piece> SpriteSheet::find(const Picture& tile) const {
  for (const bool yFlip : {false, true}) {
    for (const bool xFlip : {false, true}) {
      // Compared as an optional, so a free place never matches.
      const auto found = std::ranges::find(tiles_, std::optional(flippedTile(tile, xFlip, yFlip)));
      if (found != tiles_.end()) return Piece{0, 0, static_cast<int>(found - tiles_.begin()), xFlip, yFlip};
    }
  }
  return std::nullopt;
}

// Free places are drawn blank, so that tile n starts at row n * 8 whatever is missing before it.
Picture SpriteSheet::column() const {
  Picture all{TILE_PIXELS, TILE_PIXELS * static_cast<int>(tiles_.size())};
  for (const auto& tile : tiles_)
    std::ranges::copy((tile ? *tile : BLANK_SPRITE).shades, std::back_inserter(all.shades));
  return all;
}

}  // namespace kirvane::cartridge
