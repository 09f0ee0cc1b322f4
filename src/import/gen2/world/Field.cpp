// The second generation keeps nothing in this module but the ride on the magnet train.
#include "import/gen2/Stages.h"

namespace kirvane::gen2::stages {

namespace {

Value readMagnetTrain(const RomExtractorGen2& in) {
  constexpr int TRAIN_ROWS = 4;
  if (!in.hasSymbol("MagnetTrainBGTiles") || !in.hasSymbol("MagnetTrainTilemap")) return {};
  return Table::make({{"source"_n, "ROM:MagnetTrainBGTiles + MagnetTrainTilemap"},
                      {"bgTiles"_n, listOf(in.table("MagnetTrainBGTiles", 2 * SCREEN_ROWS))},
                      {"tilemap"_n, listOf(in.table("MagnetTrainTilemap", SCREEN_COLUMNS * TRAIN_ROWS))},
                      {"width"_n, SCREEN_COLUMNS},
                      {"rows"_n, TRAIN_ROWS}});
}

}  // namespace

void extractStubs(const RomExtractorGen2& in) {
  // The train is all that this module holds. Its source line is part of the cache's format, and stays as it is.
  Table out = moduleFrom("Orvo Phase 2 stub -- not yet extracted, see docs/orvo-phase1.md");
  out.set("magnetTrain"_n, readMagnetTrain(in));
  in.write("field", out);
  in.tick(1, 1);
}

}  // namespace kirvane::gen2::stages
