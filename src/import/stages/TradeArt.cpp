/*
 * Writes the pictures of the trade animation and returns a table of where they were saved. Single
 * cable tiles come straight from one atlas, larger pieces are composed from tile numbers by plate,
 * and the balls are unfolded from a stored quarter. Building the table is what saves the files in
 * it.
 */
#include "import/stages/FieldArt.h"

namespace kirvane::stages {

namespace {

// Tile numbers run from 0x31 to 0x61, so FIRST_TILE has to be taken off before the atlas is
// indexed.
constexpr int FIRST_TILE = 0x31, TILE_COUNT = 49;
// The values count up from 0x5D, which makes VERTICAL 0x61, the atlas's last tile.
enum CableTile : uint8_t { CONNECTOR = 0x5D, SEGMENT, CORNER, END, VERTICAL };

// Only the upper left quarter of a ball is stored.
PixelData wholeBall(const PixelData& quarter) {
  PixelData ball(16, 16);
  // Past the middle the coordinates run back, so x = 10 reads column 5 of the quarter.
  for (int y = 0; y < 16; y++)
    for (int x = 0; x < 16; x++) ball.set(x, y, quarter.at(std::min(x, 15 - x), std::min(y, 15 - y)));
  return ball;
}

}  // namespace

Table extractTradeArt(const RomExtractor& in) {
  const auto atlas = in.tiles(tables::TRADE_TILES, TILE_COUNT);
  const auto plate = [&](ByteView numbers, int columns) {
    return composeTilemap(numbers, columns, [&](int number) {
      // A number outside the atlas is an error here, not an empty cell, as the pointer returned
      // below would be out of range.
      require(number >= FIRST_TILE && number < FIRST_TILE + TILE_COUNT,
              formatText("trade tile $%02X is outside the animation atlas", number));
      return &atlas[number - FIRST_TILE];
    });
  };
  const auto keep = [&](const PixelData& image, const std::string& name) {
    return in.save(image, "trade/" + name + ".png");
  };
  const auto balls = in.tiles(tables::TRADE_BALL_TILES, 4, Backdrop::transparent);

  // Saved for its file alone; the table has no entry for it.
  keep(atlas[SEGMENT - FIRST_TILE], "cable_seg");
  return Table::make({
      {"gameBoy"_n,
       keep(ImageWriter::matteColor0(plate(in.table(tables::TRADE_HANDHELD_TILEMAP, 6 * 8), 6)), "game_boy")},
      {"openCable"_n, keep(plate(in.table(tables::TRADE_CABLE_TILEMAP, 12 * 3), 12), "open_cable")},
      {"cableHoriz"_n, keep(plate(Bytes(20, SEGMENT), 20), "cable_horiz")},
      {"cableConn"_n, keep(atlas[CONNECTOR - FIRST_TILE], "cable_conn")},
      {"cableVert"_n, keep(atlas[VERTICAL - FIRST_TILE], "cable_vert")},
      {"cableCorner"_n, keep(atlas[CORNER - FIRST_TILE], "cable_corner")},
      {"cableEnd"_n, keep(atlas[END - FIRST_TILE], "cable_end")},
      {"cableBall"_n, keep(wholeBall(balls[2]), "cable_ball")},
      {"cableBallAlt"_n, keep(wholeBall(balls[3]), "cable_ball_alt")},
      {"bubble"_n, in.raw2bpp(tables::TRADE_BUBBLE, 16, 32, "trade/bubble.png", Backdrop::transparent)},
      {"source"_n, formatText("ROM:%s + %s (trade animation)", tables::TRADE_TILES, tables::TRADE_BALL_TILES)},
  });
}

}  // namespace kirvane::stages
