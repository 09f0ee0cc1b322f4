// The first page only: the second is for a printer.
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

// Gathers the diploma's tile sheet, the map of its first page and its eight palettes into one
// table. Each part goes in only if its symbol exists, together with the sizes needed to use it,
// and the table is written whatever was found.
void extractDiploma(const RomExtractorGen2& in) {
  constexpr int TILES = 112;
  Table out = moduleFrom("ROM:DiplomaGFX + DiplomaPage1Tilemap + DiplomaPalettes");
  if (in.hasSymbol("DiplomaGFX"))
    add(out, {{"image"_n, copySheet(in, "DiplomaGFX", {"diploma/diploma.png", SHEET_TILES, TILES, PACKED})},
              {"tiles"_n, TILES},
              {"sheetTiles"_n, SHEET_TILES}});
  in.tick(1, 3);
  if (in.hasSymbol("DiplomaPage1Tilemap"))
    add(out, {{"page1"_n, listOf(in.table("DiplomaPage1Tilemap", SCREEN_CELLS))},
              {"width"_n, SCREEN_COLUMNS},
              {"height"_n, SCREEN_ROWS}});
  in.tick(2, 3);
  if (in.hasSymbol("DiplomaPalettes")) out.set("palettes"_n, palettes(in, in.symbol("DiplomaPalettes"), 8));
  in.write("diploma", out);
  in.tick(3, 3);
}

}  // namespace kirvane::gen2::stages
