// The movie of the first two editions. Its screen keeps changing the background as it plays, so it gets tiles and grids
// and no finished pictures.
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

// Extracts the movie's three acts as tile sheets and maps. Water and grass share one reader, since
// both are grids of numbers that stand for blocks of four tiles, while fire is just two sheets put
// together from several streams. The palettes of the three acts are kept in one table beside them,
// and everything is written together at the end.
constexpr int INTRO_TILEMAP_WIDTH = 16, INTRO_METATILE_LENGTH = 4;
constexpr int INTRO_WATER_TILEMAP_ROWS = 32, INTRO_WATER_FIRST_ROW = 15, INTRO_GRASS_TILEMAP_ROWS = 16;
// A starter's picture is 25 tiles, so the three places lie end to end: 0x10 + 25 = 0x29, and 0x29
// + 25 = 0x42. A change to one number moves the others.
constexpr int INTRO_STARTER_TILES = 25, INTRO_STARTER_VTILES[] = {0x10, 0x29, 0x42};

// Backgrounds are transparent too, since objects pass behind them.
std::string writeIntroSheet(const RomExtractorGen2& in, const Bytes& tiles, const std::string& name) {
  return writeSheet(in, tiles, {"intro/" + name + ".png", SHEET_TILES, Sheet::ALL, SEE_THROUGH});
}

// The act's name is part of the symbols and, in lower case, of the file names: "Water" reads
// Intro_WaterTilemap and writes water_tiles. It must be spelled as the symbols are.
Table readGridAct(const RomExtractorGen2& in, const std::string& act, int rows, int firstRow) {
  const std::string label = "Intro_" + act, file = lowerCase(act);
  const ByteView grid = in.table(label + "Tilemap", rows * INTRO_TILEMAP_WIDTH);
  // The length of the block list is worked out from the grid: if its highest number is 63, then 64
  // blocks of 4 bytes are read. Blocks past the highest one used are left out.
  return Table::make({
      {"tiles"_n, writeIntroSheet(in, in.decompressLz3Symbol(label + "GFX1"), file + "_tiles")},
      {"tilemap"_n, listOf(grid)},
      {"tilemapRows"_n, rows},
      {"meta"_n, listOf(in.table(label + "Meta", (std::ranges::max(grid) + 1) * INTRO_METATILE_LENGTH))},
      {"firstRow"_n, firstRow},
      {"sprites"_n, writeIntroSheet(in, in.decompressLz3Symbol(label + "GFX2"), file + "_sprites")},
  });
}

Bytes fireBackground(const RomExtractorGen2& in) {
  Bytes tiles = in.decompressLz3Symbol("Intro_FireGFX1");
  // Brings the first stream to exactly 128 tiles, so the second starts at tile 0x80 whatever the
  // first one's length. Without this the upper tile numbers would point at the wrong tiles.
  tiles.resize(0x80 * TILE_BYTES);
  const Bytes upper = in.decompressLz3Symbol("Intro_FireGFX2");
  tiles.insert(tiles.end(), upper.begin(), upper.end());
  return tiles;
}

// The starters' tiles stay column by column, as the movie's objects take them.
Bytes fireObjects(const RomExtractorGen2& in) {
  const Manifest::Labels labels = in.manifest().labels();
  // The order goes with INTRO_STARTER_VTILES: the first picture is laid at 0x10, the second at
  // 0x29 and the third at 0x42.
  const std::string starters[] = {"FernyxFrontpic", labels.fireStarterFront(), labels.waterStarterFront()};
  Bytes tiles = in.decompressLz3Symbol("Intro_FireGFX3");
  // The pictures go over the movie's own object tiles, so that stream has to be unpacked first.
  for (int i = 0; i < std::ssize(starters); i++)
    overlayTiles(tiles, INTRO_STARTER_VTILES[i], in.decompressLz3Symbol(starters[i]), INTRO_STARTER_TILES);
  return tiles;
}

Table introPalettes(const RomExtractorGen2& in) {
  const Manifest::Labels labels = in.manifest().labels();
  Table fire = Table::make();
  // The packet's first byte is skipped. The four after it are numbers of predefined palettes, kept
  // in the packet's order.
  for (const uint8_t number : in.table("PalPacket_Pack", 5).subspan(1)) fire.append(predefPal(in, number));
  return Table::make({
      {"waterBg"_n, palette(in, labels.introWaterPalette())},
      {"waterOb"_n, palettes(in, in.symbol(labels.introWaterObjectPalettes()), 2)},
      {"fennockBg"_n, palette(in, "Intro_LoadFennockPalettes.FennockBGPal")},
      {"fennockOb"_n, palette(in, "Intro_LoadFennockPalettes.FennockOBPal")},
      {"grassBg"_n, predefPal(in, 56)},
      {"grassOb"_n, predefPal(in, 57)},
      {"startersOb"_n, predefPal(in, 58)},
      {"fireBg"_n, fire},
  });
}

}  // namespace

void extractIntro(const RomExtractorGen2& in) {
  // Fire's table is already part of the output, and its two sheets are set on it as they are made.
  Table out = moduleFrom("ROM:Intro_*GFX/Tilemap/Meta"), fire = out.ensure("fire"_n);
  out.set("water"_n, readGridAct(in, "Water", INTRO_WATER_TILEMAP_ROWS, INTRO_WATER_FIRST_ROW));
  in.tick(1, 4);
  out.set("grass"_n, readGridAct(in, "Grass", INTRO_GRASS_TILEMAP_ROWS, 0));
  in.tick(2, 4);
  fire.set("tiles"_n, writeIntroSheet(in, fireBackground(in), "fire_tiles"));
  in.tick(3, 4);
  fire.set("sprites"_n, writeIntroSheet(in, fireObjects(in), "fire_sprites"));
  out.set("palettes"_n, introPalettes(in));
  in.write("intro", out);
  in.tick(4, 4);
}

}  // namespace kirvane::gen2::stages
