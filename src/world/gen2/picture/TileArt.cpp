/*
 * Builds the grey tile sheet of a map and the pictures its moving tiles show at each of eight
 * steps. The constructor loads the sheet, lays the roof over it and then runs once through the
 * animation program, which fills `moving_` and sets the flags for water and cave light. After that
 * nothing changes: `sheetAt` and `colorsAt` work on copies, so a caller may ask for the steps in
 * any order.
 */
#include "world/gen2/picture/TileArt.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/Numbers.h"
#include "core/Assets.h"
#include "core/gen2/Data.h"
#include "render/Tile.h"
#include "render/color/GbcPalette.h"
#include "render/tiles/TileAtlas.h"

namespace kirvane::gen2 {

namespace {

constexpr int FIRST_ROOF_TILE = 0x0A, ROOF_TILES = 9, USUAL_FLOWER_TILE = 0x03;
constexpr std::array<int, TileArt::STEPS> TO_AND_FRO{0, 1, 2, 3, 4, 3, 2, 1}, SLOW_ROUND{0, 0, 1, 1, 2, 2, 3, 3};

std::optional<PixelData> optionalPixels(const Value& path) {
  if (path.absent()) return std::nullopt;
  try {
    return Assets::imageData(path.text());
  } catch (const std::exception& error) {
    Logger::warn("tiles %s cannot be drawn: %s", path.text(), error.what());
    return std::nullopt;
  }
}

}  // namespace

// The row length is bounded by the sheet's real width: a sheet 12 tiles wide gets 12 even where
// the tileset says 16, so that `quad` stays inside it.
TileArt::TileArt(const Table& data, const MapDef& map, const Table& tileset)
    : sheet_(Assets::imageData(tileset.get("image"_n).text())),
      perRow_(std::clamp(tileset.get("tilesPerRow"_n).integer(16), 1, std::max(1, sheet_.width() / TILE))) {
  // The dataset counts slots from 1 and the code from 0: 4 becomes 3, and 9 is held at 7.
  for (const Value& slot : ListOf<Value>(tileset.get("tilePalettes"_n)))
    slots_.push_back(std::clamp(slot.integer(1), 1, MapColors::SLOTS) - 1);
  const Table roofs = data.table("gen2Roofs"_n);
  const Value roof = roofs.table("mapGroupRoofs"_n).get(map.group());
  if (const auto tiles =
          map.isOutdoor() ? optionalPixels(roofs.table("roofs"_n).table(roof).get("image"_n)) : std::nullopt)
    for (int at = 0; at < ROOF_TILES; at++)
      pasteTile(sheet_, cutTile(*tiles, {1.0 * at * TILE, 0, TILE, TILE}), quad(FIRST_ROOF_TILE + at));
  // This comes after the roof, because `scroll` cuts a tile's own picture from the finished sheet.
  readProgram(Data(data).tilesets(), tileset.table("anim"_n));
}

int TileArt::tileCount() const {
  return perRow_ * (sheet_.height() / TILE);
}

Rect TileArt::quad(int tile) const {
  return {1.0 * (tile % perRow_) * TILE, 1.0 * (tile / perRow_) * TILE, TILE, TILE};
}

int TileArt::slotOf(int tile) const {
  return tile >= 0 && tile < std::ssize(slots_) ? slots_[tile] : 0;
}

// The steps for which a cartridge keeps no pictures move the tile's own: a fountain runs down, and a tree sways.
void TileArt::readProgram(const Table& tilesets, const Table& program) {
  // `stepAt` divides by the period, so it is at least 1.
  period_ = std::max(1, program.get("period"_n).integer());
  int buffered = 0;  // pixels to the right, which the import leaves out of a step's `scroll`
  for (const Table& step : ListOf<Table>(program.get("frames"_n))) {
    const std::string name = step.get("func"_n).text();
    const int tile = step.get("tile"_n).integer(name == "AnimateFlowerTile" ? USUAL_FLOWER_TILE : -1);
    const int sideways = (name == "ScrollTileRight") - (name == "ScrollTileLeft");
    shimmers_ |= name == "AnimateWaterPalette";
    flickers_ |= name == "FlickeringCaveEntrancePalette";
    if (name == "ReadTileToAnimBuffer") buffered = 0;
    if (tile < 0 || tile >= tileCount()) {
      // Scrolls without a tile of their own act on the buffer and add up until it is written.
      // After a read and two `ScrollTileRight`, the write gets 2, and at step 3 its tile has moved
      // 2 * 3 = 6 pixels.
      buffered += sideways;
    } else if (name == "AnimateWaterTile") {
      waterTile_ = tile;
      showFrames(tile, tilesets.get("waterFrames"_n), SLOW_ROUND);
    } else if (name == "AnimateFlowerTile") {
      // The dataset counts these rows from 1, so the defaults 2 and 4 mean rows 1 and 3. Without
      // true colours rows 0 and 2 are shown.
      const int first = GbcPalette::showsTrueColor() ? tilesets.table("flowerCgbFrames"_n).get(1).integer(2) - 1 : 0;
      const int second = GbcPalette::showsTrueColor() ? tilesets.table("flowerCgbFrames"_n).get(2).integer(4) - 1 : 2;
      showFrames(tile, tilesets.get("flowerFrames"_n), {first, first, second, second, first, first, second, second});
    } else if (name == "AnimateWhirlpoolTile") {
      showFrames(tile, step.get("sheet"_n), {0, 1, 2, 3, 0, 1, 2, 3});
    } else if (name == "AnimateTowerPillarTile") {
      showFrames(tile, step.get("sheet"_n), TO_AND_FRO);
    } else if (name.starts_with("AnimateLavaBubbleTile")) {
      // The tile whose name ends in 1 runs four steps, half a round, apart from the other.
      showFrames(tile, step.get("sheet"_n), name.ends_with("1") ? Rows{2, 2, 3, 3, 0, 0, 1, 1} : SLOW_ROUND);
    } else if (name == "WriteTileFromAnimBuffer") {
      scroll(tile, step.table("scroll"_n).get("h"_n).integer(), buffered, step.table("scroll"_n).get("v"_n).integer());
    } else if (name.starts_with("ScrollTile") || name == "AnimateFountainTile") {
      scroll(tile, name == "ScrollTileRightLeft", sideways,
             (name == "ScrollTileDown" || name == "AnimateFountainTile") - (name == "ScrollTileUp"));
    } else if (name.starts_with("ForestTree")) {
      scroll(tile, 0, name.starts_with("ForestTreeLeft") ? -1 : 1, 0);
      // Both pictures are copied out, since the loop overwrites their places. Steps 0 and 1 stand
      // still, 2 and 3 sway, and so on by twos. A name ending in 2 begins swayed, so such trees
      // move in turn with the others.
      const auto [still, swayed] = std::pair(moving_[tile][0], moving_[tile][1]);
      for (int at = 0; at < STEPS; at++) moving_[tile][at] = (at / 2 + name.ends_with("2")) % 2 ? swayed : still;
    }
  }
}

void TileArt::showFrames(int tile, const Value& strip, const Rows& rows) {
  const auto frames = optionalPixels(strip);
  if (!frames) return;
  for (int step = 0; step < STEPS; step++) {
    // A row beyond the strip wraps round: in a strip of three rows, row 3 is row 0 again.
    const int row = flooredMod(rows[step], std::max(1, frames->height() / TILE));
    moving_[tile][step] = cutTile(*frames, {0, 1.0 * row * TILE, TILE, TILE});
  }
}

void TileArt::scroll(int tile, int swing, int right, int down) {
  const PixelData own = cutTile(sheet_, quad(tile));
  for (int step = 0; step < STEPS; step++) {
    PixelData& moved = moving_[tile][step] = own;
    const int64_t byX = int64_t{swing} * TO_AND_FRO[step] + right * step, byY = int64_t{down} * step;
    // Pixels pushed over one side come back at the other, so each place in the tile is written
    // once.
    for (int y = 0; y < TILE; y++)
      for (int x = 0; x < TILE; x++) moved.set(flooredMod(x + byX, TILE), flooredMod(y + byY, TILE), own.at(x, y));
  }
}

PixelData TileArt::sheetAt(int step) const {
  PixelData sheet = sheet_;
  for (const auto& [tile, frames] : moving_) pasteTile(sheet, frames[step], quad(tile));
  return sheet;
}

// The glints on the water come and go, and in the dark so does the light from a cave's mouth.
MapColors::Backgrounds TileArt::colorsAt(int step, MapColors::Backgrounds colors, Daytime daytime) const {
  if (shimmers_) {
    ShadePalette& water = colors[MapColors::WATER_SLOT];
    // The glint goes at most four tenths of the way to the deep shade: from 200 towards 100 it is
    // 190 at step 1 and 160 at step 4, then climbs back.
    const auto dimmed = [&](uint8_t glint, uint8_t deep) -> uint8_t {
      return glint + (deep - glint) * TO_AND_FRO[step] / 10;
    };
    water[0] = {dimmed(water[0].red, water[2].red), dimmed(water[0].green, water[2].green),
                dimmed(water[0].blue, water[2].blue)};
  }
  // Odd steps halve the light. `colors` is the caller's copy, so the halving does not pile up from
  // step to step.
  if (ShadePalette& light = colors[MapColors::YELLOW_SLOT]; flickers_ && daytime == Daytime::dark && step % 2)
    light[0] = {uint8_t(light[0].red / 2), uint8_t(light[0].green / 2), uint8_t(light[0].blue / 2)};
  return colors;
}

}  // namespace kirvane::gen2
