/*
 * Steps the ride once per update and paints the screen anew from its state. The scenery is laid
 * down in two passes with the player between them: flat cells first, then the tiles without their
 * lightest shade, so that he stands before the ground but behind the darker pixels. Without a
 * tilemap or a tileset image only the player is drawn.
 */
#include "ui/gen2/scenes/MagnetTrainRide.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Assets.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"
#include "ui/gen2/show/PlayerPicture.h"

namespace kirvane::gen2 {

namespace {

constexpr Name TRAIN_TILESET{"TILESET_TRAIN_STATION"};

MagnetTrain rideOf(const Data& data, bool toMerrick) {
  const Table maps = data.field().table("magnetTrain"_n);
  return MagnetTrain(toMerrick, maps.table("bgTiles"_n), maps.table("tilemap"_n));
}

}  // namespace

// ride_ is declared before map_ and so is built first, which map_ needs: it is taken from the ride
// once and kept.
MagnetTrainRide::MagnetTrainRide(Game& game, const Table& options)
    : Page(game, options), ride_(rideOf(data(), is("toMerrick"_n))), map_(ride_.tilemap()) {
  daytime_ = context().world().get("tod"_n).text("DAY");
  const std::string path = game.data().table("gen2Tilesets"_n).table(TRAIN_TILESET).get("image"_n).text();
  if (Graphics::ready() && TileSheet(path))
    tiles_ = Image(recolored(Assets::imageData(path), GbcPalette::DMG_SHADES, Lightest::keyed));
}

void MagnetTrainRide::enter(const Values&) {
  Music::play(game().data(), "Music_Train");
}

void MagnetTrainRide::update(double) {
  if (const char* sound = ride_.update()) Sound::play(game().data(), sound);
  if (!ride_.done()) return;
  leave();
  tell("onDone"_n);
}

ShadePalette MagnetTrainRide::colorsOfSlot(int slot) const {
  const Table palettes = game().data().table("gen2Palettes"_n);
  // The town's table for this time of day gives a number for the slot, and that number picks the
  // palette in bg.
  const Value pooled = palettes.table("environments"_n).table("TOWN"_n).table(daytime_).get(slot);
  return Chrome::palette(palettes.table("bg"_n).get(pooled.integer()));
}

// First the lightest colour of every tile, and after the player the rest.
void MagnetTrainRide::drawScenery(bool groundOnly) const {
  constexpr double SIDE = TileBox::SIDE;
  const int across = std::max(1, tiles_.width() / TileBox::SIDE);
  for (const int slot : {MagnetTrain::PAL_BG_GRAY, MagnetTrain::PAL_BG_GREEN, MagnetTrain::PAL_BG_YELLOW}) {
    const ShadePalette palette = colorsOfSlot(slot);
    std::optional<Chrome::Colors> colors;
    if (!groundOnly) colors.emplace(palette);
    for (const MagnetTrain::Band& band : ride_.bands()) {
      // Two bands may share a tile row. Both then draw it, each with its own scroll, and the clip
      // keeps each to its lines. `last` is inclusive, hence the 1.
      const Chrome::Clip lines({0, 1.0 * band.first, Fit::WIDTH, band.last - band.first + 1.0});
      for (int row = band.first / TileBox::SIDE; row <= band.last / TileBox::SIDE; row++) {
        // One column more than the screen holds, since the first may be cut. Scroll 250 begins
        // with map column 31, 2 pixels to the left, and goes on with column 0.
        for (int shown = 0; shown <= TileBox::COLUMNS; shown++) {
          const int column = (band.scroll / TileBox::SIDE + shown) % MagnetTrain::COLUMNS, tile = (*map_)[row][column];
          if (MagnetTrain::paletteSlot(column, row) != slot) continue;
          const Rect cell{shown * SIDE - band.scroll % TileBox::SIDE, row * SIDE, SIDE, SIDE};
          groundOnly
              ? Chrome::fill(cell, palette)
              : Graphics::draw(tiles_, {tile % across * SIDE, tile / across * SIDE, SIDE, SIDE}, {cell.x, cell.y});
        }
      }
    }
  }
}

void MagnetTrainRide::drawPlayer() const {
  const auto [sheet, palette] = WalkingSheet::ofPlayer(game().data(), save());
  const Chrome::Colors colors(palette);
  // Tile 5 belongs to frame 3, so it is 4 * 3 + 1 = 13 on the sheet, while tile 2 stays 2.
  for (const MagnetTrain::Sprite& quarter : ride_.playerOam())
    sheet.draw(4 * MagnetTrain::sheetFrame(quarter.tile) + quarter.tile % 4, quarter.x / 8.0, quarter.y / 8.0,
               quarter.xflip ? TileSheet::mirrored : TileSheet::upright);
}

void MagnetTrainRide::drawSurround(double width, double height, const Fit&) {
  fillSurround(width, height, drawColor(GbcPalette::color(GbcPalette::DMG_SHADES, 3)));
}

void MagnetTrainRide::draw() {
  const Chrome::Clip screen;
  Chrome::clear();
  const bool hasArt = map_ && tiles_;
  if (hasArt) drawScenery(true);
  drawPlayer();
  if (hasArt) drawScenery(false);
}

}  // namespace kirvane::gen2
