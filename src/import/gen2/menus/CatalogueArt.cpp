/*
 * Builds the records for the species catalogue and for the PC, and writes their pictures as sheets
 * on the way. The catalogue's record also carries the footprints, which are first regrouped so
 * that the halves of one species lie together. Both records take their main colours from the same
 * predefined palette.
 */
#include "import/gen2/menus/MenuArt.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int CATALOGUE_PALETTE = 29;

// Eight species share a block: all their upper halves, then all their lower ones.
std::string writeFootprints(const RomExtractorGen2& in) {
  // Half a footprint is 16 bytes, two tiles side by side at one bit a pixel.
  constexpr int HALF = 16, A_BLOCK = 8;
  const RomPlace table = in.symbol("Footprints");
  const int species = in.manifest().species().size();
  Bytes prints;
  for (int index = 0; index < species; index++)
    for (const int half : {0, 1}) {
      // Index 10 is the third species of block 1, so its upper half is row (1 * 2 + 0) * 8 + 2 =
      // 18 and its lower half row 26. Appended in turn, they make 2 by 2 tiles in a sheet two
      // tiles wide.
      const ByteView stored = in.row(table, (index / A_BLOCK * 2 + half) * A_BLOCK + index % A_BLOCK, HALF);
      prints.insert(prints.end(), stored.begin(), stored.end());
    }
  return writeSheet(in, prints, {"voskdex/footprints.png", 2, Sheet::ALL, ONE_BIT});
}

}  // namespace

Table voskdexGfx(const RomExtractorGen2& in) {
  // Kept in a variable because the tile count below comes from the unpacked length.
  const Bytes tiles = in.decompressLz3Symbol("VoskdexLZ");
  return Table::make({
      {"tiles"_n, writeSheet(in, tiles, {"voskdex/dex.png", SHEET_TILES, Sheet::ALL})},
      {"tilesWide"_n, SHEET_TILES},
      {"firstTile"_n, 0x31},
      {"tileCount"_n, count(tiles) / TILE_BYTES},
      {"objs"_n, copySheet(in, in.manifest().labels().catalogueObjects(),
                           {"voskdex/objs.png", SHEET_TILES, Sheet::ALL, PACKED | SEE_THROUGH})},
      {"objsWide"_n, SHEET_TILES},
      {"palette"_n, predefPal(in, CATALOGUE_PALETTE)},
      {"cursorPalette"_n, palette(in, "VoskdexCursorPalette")},
      {"questionMark"_n,
       copySheet(in, "LoadQuestionMarkPic.QuestionMarkLZ", squareSheet("voskdex/question_mark.png", 7, PICTURE))},
      {"questionMarkPalette"_n, palette(in, "VoskdexQuestionMarkPalette")},
      {"footprints"_n, writeFootprints(in)},
      {"footprintOrder"_n, in.manifest().species().list()},
  });
}

Table tavishsPcGfx(const RomExtractorGen2& in) {
  Table storage = Table::make({{"icons"_n, copySheet(in, "PCMailGFX", {"pc/mail_item.png", 4, 4})},
                               {"firstTile"_n, 0x5C},
                               {"palette"_n, predefPal(in, CATALOGUE_PALETTE)}});
  // Without this symbol the key is left out, so readers must expect it to be absent.
  if (in.hasSymbol("TavishsPCOrangePalette")) storage.set("orangePalette"_n, palette(in, "TavishsPCOrangePalette"));
  return storage;
}

}  // namespace kirvane::gen2::stages
