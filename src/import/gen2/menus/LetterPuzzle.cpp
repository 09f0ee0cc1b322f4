// The sliding puzzle of the ruins. Its pictures are stored at half their size, and without the lines between pieces.
#include "import/gen2/menus/MenuArt.h"

namespace kirvane::gen2::stages {

namespace {

// A picture is 12 by 12 tiles, stored as 6 by 6.
constexpr int PIECE_TILES = 3, PIECES_WIDE = 4, PUZZLE_WIDE = PIECE_TILES * PIECES_WIDE, STORED_WIDE = PUZZLE_WIDE / 2;
// Numbers count across the 12-wide picture, so 0x0C starts the second row. The middle tile, 0x0D,
// has no border.
constexpr int PUZZLE_BORDER_TILES[] = {0x00, 0x01, 0x02, 0x0C, 0x0E, 0x18, 0x19, 0x1A};  // of the first piece
constexpr int PUZZLE_PALETTE = 76, CHROME_TILES = 19;

// Doubles each of the low four bits and ignores higher ones: 1010 becomes 11001100, or 0xCC.
uint8_t enlargedNibble(int nibble) {
  int doubled = 0;
  for (int at = 0; at < 4; at++)
    if (nibble >> at & 1) doubled |= 3 << 2 * at;
  return static_cast<uint8_t>(doubled);
}

Bytes enlargePuzzle(Bytes stored) {
  // Fixes the input at 36 tiles, so short data cannot lead the loops below past its end.
  stored.resize(STORED_WIDE * STORED_WIDE * TILE_BYTES);
  Bytes tiles;
  for (int row = 0; row < PUZZLE_WIDE; row++)
    for (int column = 0; column < PUZZLE_WIDE; column++) {
      // Each stored tile yields four. Row 3, column 5 lies in stored tile 1 * 6 + 2 = 8, and the
      // odd row starts 8 bytes into it: 8 * 16 + 8 = 136.
      const int quarter = (row / 2 * STORED_WIDE + column / 2) * TILE_BYTES + row % 2 * TILE_BYTES / 2;
      // Each stored line serves two output lines, one byte per plane. Even columns take the left
      // nibble and odd ones the right.
      for (int line = 0; line < 8; line++)
        for (const int plane : {0, 1})
          tiles.push_back(enlargedNibble(stored[quarter + line / 2 * 2 + plane] >> (column % 2 == 0 ? 4 : 0)));
    }
  return tiles;
}

std::string glyphidPuzzlePicture(const RomExtractorGen2& in, const std::string& label, const std::string& subject) {
  Bytes tiles = enlargePuzzle(in.decompressLz3Symbol(label));
  const ByteView borders =
      in.table("PuzzlePieceBorderData.TileBordersGFX", std::size(PUZZLE_BORDER_TILES) * TILE_BYTES);
  for (int piece = 0; piece < PIECES_WIDE * PIECES_WIDE; piece++) {
    // Piece 6 is in row 1, column 2, so its first tile is (1 * 12 + 2) * 3 = 42.
    const int corner = (piece / PIECES_WIDE * PUZZLE_WIDE + piece % PIECES_WIDE) * PIECE_TILES;
    // The borders are merged with OR, which can set bits of the picture but not clear them. The
    // last piece starts at 117 and its last border tile is 117 + 26 = 143, the end of the 144.
    for (int at = 0; at < count(borders); at++)
      tiles[(corner + PUZZLE_BORDER_TILES[at / TILE_BYTES]) * TILE_BYTES + at % TILE_BYTES] |= borders[at];
  }
  return writeSheet(in, tiles, squareSheet("menu/glyphid_puzzle/" + lowerCase(subject) + ".png", PUZZLE_WIDE, 0));
}

}  // namespace

Table glyphidPuzzleGfx(const RomExtractorGen2& in) {
  Table pictures = Table::make();
  for (const Manifest::Puzzle& puzzle : in.manifest().puzzles())
    pictures.append(glyphidPuzzlePicture(in, puzzle.label(), puzzle.subject()));
  // This picture comes after those of the manifest, so its position depends on how many there are.
  pictures.append(glyphidPuzzlePicture(in, "PyrrowPuzzleLZ", "PYRROW"));
  const Table shades = predefPal(in, PUZZLE_PALETTE), red = Table::list({255, 0, 0});
  return Table::make({
      {"pictures"_n, pictures},
      {"pieceTiles"_n, PIECE_TILES},
      {"piecesWide"_n, PIECES_WIDE},
      {"chrome"_n,
       copySheet(in, "GlyphidPuzzleStartCancelLZ",
                 {"menu/glyphid_puzzle/chrome.png", CHROME_TILES, CHROME_TILES, PACKED | NOT_CUT | NOT_FILLED})},
      {"chromeFirstTile"_n, 0xED},
      {"chromeTiles"_n, CHROME_TILES},
      {"cursor"_n, copySheet(in, "GlyphidPuzzleCursorGFX", {"menu/glyphid_puzzle/cursor.png", 4, 4, SEE_THROUGH})},
      {"cursorFirstTile"_n, 0xE0},
      {"palette"_n, shades},
      {"cursorPalette"_n, Table::list({red, shades.get(2), shades.get(3), red})},
  });
}

}  // namespace kirvane::gen2::stages
