/*
 * Writes the pictures of the title screen, some as plain tile sheets and some composed from
 * tilemaps. extractTitleArt does the common sheets, the player and the optional extra digit, then
 * calls extractCorselTitleArt, which returns at once when the ROM has no mascot tiles. That call
 * has to come last, because it saves its composed logo under the name that the plain logo sheet
 * already used. TitleTiles turns tilemap numbers into tiles for the logo, the speech bubble and
 * the mascot.
 */
#include "import/stages/FieldArt.h"

namespace kirvane::stages {

namespace {

// The third edition's title has four runs of tiles, each from a number of its own on.
class TitleTiles {
 public:
  explicit TitleTiles(const RomExtractor& in)
      : runs_{{0x00, in.tiles(tables::TITLE_LOGO, 115)},
              {0x80, in.tiles(tables::MASCOT_TILES, 64)},
              {0xF0, in.tiles(tables::MASCOT_OBJECT_TILES, 12)},
              {0xFD, in.tiles(tables::LOGO_CORNER_TILES, 3)}} {}
  // The first number past the run of twelve that starts at 0xF0, and one short of the next run, so
  // compose finds no tile for it.
  static constexpr uint8_t NONE = 0xFC;

  PixelData compose(ByteView numbers, int columns) const {
    return composeTilemap(numbers, columns, [this](int number) -> const PixelData* {
      // Picks the run with the greatest start that is not above the number: 0x96 falls in the run
      // from 0x80 and is its tile 22. The run at 0 makes sure that there is one to step back to.
      // Numbers in the gaps between runs, such as 0x73, give no tile.
      const auto& [first, tiles] = *std::prev(runs_.upper_bound(number));
      return number - first < count(tiles) ? &tiles[number - first] : nullptr;
    });
  }

 private:
  std::map<int, std::vector<PixelData>> runs_;
};

// The tilemaps leave out the tail of the bubble and that of the mascot.
Bytes bubbleCells(const RomExtractor& in) {
  const ByteView stored = in.table(tables::SPEECH_BUBBLE_TILEMAP, 7 * 4);
  Bytes cells(stored.begin(), stored.end());
  // Four rows of seven are stored. The fifth starts out empty, and the tail then takes its columns
  // 3 and 4.
  cells.resize(7 * 5, TitleTiles::NONE);
  cells[4 * 7 + 3] = 0x64;
  cells[4 * 7 + 4] = 0x65;
  return cells;
}

Bytes mascotCells(const RomExtractor& in) {
  constexpr uint8_t NONE = TitleTiles::NONE;
  // One cell for each row, put after the twelve stored ones, which makes the 13 columns that the
  // caller passes to compose.
  constexpr uint8_t LAST_COLUMN[9] = {NONE, NONE, 0x96, 0x9D, 0xA7, 0xB1, NONE, NONE, NONE};
  const ByteView stored = in.table(tables::MASCOT_TILEMAP, 12 * 9);
  Bytes cells;
  for (int row = 0; row < 9; row++) {
    cells.insert(cells.end(), stored.begin() + 12 * row, stored.begin() + 12 * (row + 1));
    cells.push_back(LAST_COLUMN[row]);
  }
  return cells;
}

constexpr ImageWriter::Area EYES = {24, 16, 48, 16};  // in the mascot's picture
// The order is that of the tiles, four for each state: open uses 0 to 3, half 4 to 7, closed 8 to
// 11.
enum class Lids { open, half, closed };

// The strip of the face that blinks. The tiles hold the right eye, in four quarters; the left one mirrors it.
PixelData face(const PixelData& mascot, const std::vector<PixelData>& eyeTiles, Lids lids) {
  PixelData strip(EYES.width, EYES.height);
  // The eyes cover only the outer 16 pixels on either side, so the middle of the strip has to come
  // from the mascot.
  ImageWriter::blit(strip, mascot, 0, 0, EYES);
  for (int quarter = 0; quarter < 4; quarter++) {
    const PixelData tile = ImageWriter::applyTitleObp0(eyeTiles[4 * static_cast<int>(lids) + quarter]);
    const int x = quarter % 2 * 8, y = quarter / 2 * 8;
    // Mirroring each tile is not enough; the columns change places too, so the quarter at x = 0
    // goes to 8 and the one at 8 goes to 0.
    ImageWriter::stamp(strip, tile, 8 - x, y, Mirror::yes);
    ImageWriter::stamp(strip, tile, 32 + x, y);
  }
  return strip;
}

// Some cartridges keep one more digit of the copyright line between the maker's name and the text box's tiles.
void writeNine(const RomExtractor& in) {
  constexpr int NAME_BYTES = 9 * ImageWriter::TILE_BYTES;
  if (!in.hasSymbol(tables::TEXT_BOX_TILES)) return;
  const RomPlace nine = in.symbol(tables::MAKER_NAME) + NAME_BYTES;
  // The digit is there only if exactly one tile lies between the end of the name's nine tiles and
  // the text box's tiles.
  if (in.symbol(tables::TEXT_BOX_TILES).address != nine.address + ImageWriter::TILE_BYTES) return;
  in.save(ImageWriter::decode2bpp(in.rom().bytes(nine, ImageWriter::TILE_BYTES), 8, 8), "title/nine.png");
}

}  // namespace

void extractCorselTitleArt(const RomExtractor& in) {
  if (!in.hasSymbol(tables::MASCOT_TILES)) return;
  in.raw2bpp(tables::MASCOT_TILES, 128, 32, "title/bramblit_bg.png", Backdrop::transparent);
  in.raw2bpp(tables::MASCOT_OBJECT_TILES, 96, 8, "title/bramblit_ob.png", Backdrop::transparent);
  const TitleTiles tiles(in);
  in.save(tiles.compose(in.table(tables::LOGO_TILEMAP, 16 * 7), 16), "title/kirvane_logo.png");
  in.save(ImageWriter::matteColor0(tiles.compose(bubbleCells(in), 7)), "title/bram_bubble.png");

  PixelData mascot = ImageWriter::matteColor0(tiles.compose(mascotCells(in), 13));
  // The same twelve tiles as in TitleTiles, loaded again with a transparent backdrop for stamping
  // onto the face.
  const auto eyeTiles = in.tiles(tables::MASCOT_OBJECT_TILES, 12, Backdrop::transparent);
  in.save(face(mascot, eyeTiles, Lids::half), "title/eyes_half.png");
  in.save(face(mascot, eyeTiles, Lids::closed), "title/eyes_closed.png");
  // Comes after the other two strips, since face copies from the mascot and would otherwise take
  // over eyes that are already open.
  ImageWriter::blit(mascot, face(mascot, eyeTiles, Lids::open), EYES.x, EYES.y);
  in.save(mascot, "title/bramblit.png");
}

// Takes seven steps from the caller's total, four for sheets and three below, whichever of the
// optional pictures exist.
void extractTitleArt(const RomExtractor& in, Steps& steps) {
  writeSheets(in, steps,
              {
                  {tables::TITLE_LOGO, 128, 56, "title/kirvane_logo.png", Backdrop::opaque},
                  {tables::TITLE_EDITION, 80, 8, "title/oxa_version.png", Backdrop::opaque, 1},
                  {tables::COPYRIGHT_LINE, 152, 8, "title/copyright.png", Backdrop::opaque},
                  {tables::MAKER_NAME, 72, 8, "title/harbek_inc.png", Backdrop::opaque},
              });
  in.save(ImageWriter::matteColor0(in.sheet(tables::TITLE_PLAYER, 40, 56)), "title/player.png");
  steps.step();
  writeNine(in);
  steps.step();
  extractCorselTitleArt(in);
  steps.step();
}

}  // namespace kirvane::stages
