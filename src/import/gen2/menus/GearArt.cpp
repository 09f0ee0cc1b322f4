/*
 * Builds the record of the gear and its town map: one tile sheet joined from two packed symbols,
 * the sprites, the tilemaps and the palettes. The tilemaps are brought to one full screen each,
 * whether stored plainly or as runs.
 */
#include "import/gen2/menus/MenuArt.h"

namespace kirvane::gen2::stages {

namespace {

// The gear's own 48 tiles follow the town map's 48. The palette map is read at two tiles a byte,
// hence 48 bytes for 96 tiles.
constexpr int TOWN_MAP_TILES = 0x30, GEAR_TILES = 2 * TOWN_MAP_TILES;
constexpr uint8_t BLANK_CELL = 0x4F;

enum class Cells { flat, runLength };  // where each tile is followed by how often it comes

Table readTilemap(const RomExtractorGen2& in, const std::string& label, Cells stored) {
  RomCursor cursor{in.rom(), in.symbol(label)};
  Bytes cells;
  // The length is tested first, so a full screen reads no further byte. Only a tile can end the
  // list, not a run's count; a count of 0 adds nothing.
  for (uint8_t tile; count(cells) < SCREEN_CELLS && (tile = cursor.byte()) != END_OF_LIST;)
    cells.insert(cells.end(), stored == Cells::runLength ? cursor.byte() : 1, tile);
  // Pads a map that ended early and cuts off a last run that went past the screen.
  cells.resize(SCREEN_CELLS, BLANK_CELL);
  return listOf(cells);
}

}  // namespace

Table doziriveGfx(const RomExtractorGen2& in) {
  Bytes tiles = in.decompressLz3Symbol("TownMapGFX");
  // Puts the gear's tiles at number 0x30, where the tilemaps expect them.
  overlayTiles(tiles, TOWN_MAP_TILES, in.decompressLz3Symbol("DoziriveGFX"), GEAR_TILES - TOWN_MAP_TILES);
  const Table gear = Table::make({
      {"tiles"_n, writeSheet(in, tiles, {"dozirive/gear.png", SHEET_TILES, GEAR_TILES})},
      {"tilesWide"_n, SHEET_TILES},
      {"townMapTiles"_n, TOWN_MAP_TILES},
      {"sprites"_n,
       copySheet(in, "DoziriveSpritesGFX", {"dozirive/sprites.png", 2, 10, PACKED | SEE_THROUGH | NOT_CUT})},
      {"spritesWide"_n, 2},
      {"cards"_n, Table::make({{"clock"_n, readTilemap(in, "ClockTilemapRLE", Cells::runLength)},
                               {"phone"_n, readTilemap(in, "PhoneTilemapRLE", Cells::runLength)},
                               {"radio"_n, readTilemap(in, "RadioTilemapRLE", Cells::runLength)}})},
      {"maps"_n, Table::make({{"nevra"_n, readTilemap(in, "NevraMap", Cells::flat)},
                              {"ambrel"_n, readTilemap(in, "AmbrelMap", Cells::flat)}})},
      {"palMap"_n, readPalMap(in.table("TownMapPals.PalMap", GEAR_TILES / 2))},
  });
  addPlayerPalettes(in, gear, {"DozirivePals", "MaleDozirivePals", "FemaleDozirivePals"});
  return gear;
}

}  // namespace kirvane::gen2::stages
