/*
 * Writes the title screen of the surfing minigame, four paddling frames and 28 portraits.
 * titleCells arranges tile numbers on a screen of 20 by 18 cells, and composeTilemap turns them
 * into a picture. Both entry points look for their symbols first and return without writing when
 * these are absent.
 */
#include "import/stages/FieldArt.h"

namespace kirvane::stages {

namespace {

constexpr int COLUMNS = 20, ROWS = 18;
constexpr int SHEET_TILES = 144;
constexpr uint8_t WHITE_TILE = 0xFF;

Bytes titleCells(const RomExtractor& in) {
  Bytes screen(COLUMNS * ROWS, WHITE_TILE);
  const auto put = [&](ByteView cells, int width, int left, int top) {
    for (int at = 0; at < count(cells); at++) screen[(top + at / width) * COLUMNS + left + at % width] = cells[at];
  };
  put(in.table(tables::MINIGAME_BEACH_TILEMAP, 20 * 12), 20, 0, 6);
  put(in.table(tables::MINIGAME_TITLE_TILEMAP, 12 * 6), 12, 4, 0);
  // Later cells replace earlier ones, so the order counts: this clears rows 7 to 9 of the beach
  // before the two lines of text go onto rows 7 and 9.
  put(Bytes(15 * 3, WHITE_TILE), 15, 3, 7);
  put(in.table(tables::MINIGAME_LINE_1, 15), 15, 3, 7);
  put(in.table(tables::MINIGAME_LINE_2, 13), 13, 4, 9);
  return screen;
}

// Four by three tiles of a sheet sixteen wide, which looks the other way.
PixelData paddlingFrame(const std::vector<PixelData>& sheet, int frame) {
  PixelData image(32, 24, ImageWriter::CLEAR);
  // Each tile is mirrored and the columns also run from right to left, column 0 landing at x = 24.
  // Frame 2 takes its first row from tile 8 and its second from tile 24.
  for (int row = 0; row < 3; row++)
    for (int column = 0; column < 4; column++)
      ImageWriter::stamp(image, sheet[4 * frame + 16 * row + column], 24 - 8 * column, 8 * row, Mirror::yes);
  return ImageWriter::matteColor0(image);  // the sheet's tiles are opaque
}

}  // namespace

void extractSurfingBramblitTitleArt(const RomExtractor& in) {
  if (!in.hasSymbol(tables::MINIGAME_TILES_3) || !in.hasSymbol(tables::MINIGAME_BEACH_TILEMAP)) return;
  const auto sheet = in.tiles(tables::MINIGAME_TILES_3, SHEET_TILES);
  const PixelData white(8, 8, ImageWriter::WHITE);
  const auto tileOf = [&](int number) {
    // 0x80 gives tile 0 and 0x00 gives tile 128, while 0x10 gives 144, which is past the end and
    // turns white. 0xFF would give tile 127, so it needs its own test.
    const int tile = (number + 0x80) % 256;  // the sheet begins at 0x80 and wraps around
    return number == WHITE_TILE || tile >= SHEET_TILES ? &white : &sheet[tile];
  };
  in.save(composeTilemap(titleCells(in), COLUMNS, tileOf), "minigame/title_bg.png");
  for (int frame = 0; frame < 4; frame++)
    in.save(paddlingFrame(sheet, frame), formatText("minigame/intro_bram_%d.png", frame));
}

void extractBramblitPortraits(const RomExtractor& in) {
  // Number 26 reads the table of number 11 but is still saved under its own name.
  const auto keyOf = [](int number) { return tables::PORTRAIT + std::to_string(number == 26 ? 11 : number); };
  if (!in.hasSymbol(keyOf(1))) return;
  for (int number = 1; number <= 28; number++) {
    const std::string name = formatText("bramblit/brampic_%d.png", number);
    // These four are stored as plain tiles and need a different reader from the compressed ones.
    const bool plainTiles = number == 18 || (number >= 22 && number <= 24);
    if (plainTiles)
      in.save(ImageWriter::matteColor0(in.sheet(keyOf(number), 40, 40)), name);
    else
      in.writeCompressedPic(keyOf(number), name);
  }
}

}  // namespace kirvane::stages
