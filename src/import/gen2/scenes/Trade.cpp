// The trade does without whatever of this a cartridge lacks.
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

Value tradeTilemap(const RomExtractorGen2& in, const std::string& label, int width, int height) {
  if (!in.hasSymbol(label)) return {};
  return Table::make({{"width"_n, width}, {"height"_n, height}, {"tiles"_n, listOf(in.table(label, width * height))}});
}

Table tradeSheet(const std::string& path, const Sheet& sheet) {
  return Table::make({{"image"_n, path}, {"tiles"_n, sheet.tiles}, {"sheetTiles"_n, sheet.wide}});
}

Value tradeObject(const RomExtractorGen2& in, const std::string& label, const std::string& file, int wide, int tiles) {
  const Sheet sheet{file, wide, tiles, SEE_THROUGH};
  return in.hasSymbol(label) ? tradeSheet(copySheet(in, label, sheet), sheet) : Table();
}

Value tradeArrows(const RomExtractorGen2& in) {
  if (!in.hasSymbol("TradeArrowRightGFX") || !in.hasSymbol("TradeArrowLeftGFX")) return {};
  const Sheet sheet{"trade/arrows.png", 1, 2};
  Bytes tiles;
  overlayTiles(tiles, 0, in.table("TradeArrowRightGFX", TILE_BYTES), 1);
  overlayTiles(tiles, 1, in.table("TradeArrowLeftGFX", TILE_BYTES), 1);
  return tradeSheet(writeSheet(in, tiles, sheet), sheet);
}

}  // namespace

void extractTrade(const RomExtractorGen2& in) {
  const Table out = moduleFrom(
      "ROM:TradeGameBoyLZ + TradeGameBoyTilemap + TradeLinkTubeTilemap + TradeBallGFX + TradePoofGFX + TradeCableGFX + "
      "TradeBubbleGFX + TradeArrowRightGFX + TradeArrowLeftGFX");
  if (const Sheet scene = squareSheet("trade/scene.png", 7, PACKED); in.hasSymbol("TradeGameBoyLZ"))
    add(out, {{"image"_n, copySheet(in, "TradeGameBoyLZ", scene)},
              {"tiles"_n, scene.tiles},
              {"sheetTiles"_n, scene.wide},
              {"baseTile"_n, 0x31}});
  in.tick(1, 3);
  add(out, {{"gameBoy"_n, tradeTilemap(in, "TradeGameBoyTilemap", 6, 8)},
            {"tube"_n, tradeTilemap(in, "TradeLinkTubeTilemap", 12, 3)}});
  in.tick(2, 3);
  add(out, {{"ball"_n, tradeObject(in, "TradeBallGFX", "trade/ball.png", 1, 6)},
            {"poof"_n, tradeObject(in, "TradePoofGFX", "trade/poof.png", 2, 12)},
            {"bulge"_n, tradeObject(in, "TradeCableGFX", "trade/bulge.png", 1, 2)},
            {"bubble"_n, tradeObject(in, "TradeBubbleGFX", "trade/bubble.png", 2, 4)},
            {"arrows"_n, tradeArrows(in)}});
  in.write("trade", out);
  in.tick(3, 3);
}

}  // namespace kirvane::gen2::stages
