// The third edition's title: a logo that slides in, a gem that drops, and a monster that runs below them.
#include "import/gen2/scenes/TitleArt.h"

namespace kirvane::gen2::stages {

namespace {

constexpr int LOGO_ROW = 3, LOGO_ROWS = 7, NOTICE_ROW = 17, NOTICE_COLUMN = 3, NOTICE_TILES = 13;
// In tiles, as above. The wordmark covers columns 5 to 15 of row 9, which is also the last of the
// logo's rows, 3 to 9.
constexpr int WORDMARK_ROW = 9, WORDMARK_COLUMN = 5, WORDMARK_TILES = 11;
constexpr int GEM_PALETTE = 8;  // the first of the objects'
constexpr Shades COPYRIGHT_BG = {{{0, 0, 0}, {66, 90, 90}, {173, 173, 173}, {255, 255, 255}}};

// A palette is four colours of two bytes, so the palette number picks the start and the steps of 2
// walk through its colours.
Shades titleShades(const RomExtractorGen2& in, int palette) {
  const RomPlace at = in.symbol("TitleScreenPalettes") + palette * PALETTE_BYTES;
  return {color(in, at), color(in, at + 2), color(in, at + 4), color(in, at + 6)};
}

// From 0-255 to 0-1: 255 becomes 1.0.
Table unitColor(Pixel color) {
  return Table::list({color.red / 255.0, color.green / 255.0, color.blue / 255.0});
}

// Column and row are in tiles. The wordmark has to be tested first, since it shares its row with
// the logo: column 5 of row 9 gives palette 1, while column 4 falls through to the row's own 6.
int bgPalAt(int column, int row) {
  constexpr int BY_ROW[SCREEN_ROWS] = {0, 0, 0, 2, 2, 3, 4, 5, 6, 6, 0, 0, 0, 0, 0, 0, 0, 7};
  const bool wordmark = row == WORDMARK_ROW && column >= WORDMARK_COLUMN && column < WORDMARK_COLUMN + WORDMARK_TILES;
  return wordmark ? 1 : BY_ROW[row];
}

// Rebuilds the whole screen in grey first, because the palettes go by place on the screen and the
// smaller pictures are cut from the coloured result.
void addLogo(const RomExtractorGen2& in, const TileSet& tiles, const Table& title) {
  constexpr int WIDTH = 8 * SCREEN_COLUMNS, LOGO_TILES = LOGO_ROWS * SCREEN_COLUMNS;
  PixelData greys = ImageWriter::blank(WIDTH, 8 * SCREEN_ROWS);
  // The logo's tiles are numbered along the screen's rows. With 20 columns, tile 25 lands in
  // column 5 of row 4, at pixel 40, 32.
  for (int tile = 0; tile < LOGO_TILES; tile++)
    tiles.draw(greys, tile, tile % SCREEN_COLUMNS * 8, (LOGO_ROW + tile / SCREEN_COLUMNS) * 8);
  // The notice's 13 tiles follow straight after the logo's 140 in the same set, so they are
  // numbers 140 to 152.
  for (int tile = 0; tile < NOTICE_TILES; tile++)
    tiles.draw(greys, LOGO_TILES + tile, (NOTICE_COLUMN + tile) * 8, NOTICE_ROW * 8);
  const PixelData colored = colorize(greys, [&](int column, int row) { return titleShades(in, bgPalAt(column, row)); });
  const TitleTwins screen = saveTwins(in, "belmire_screen", colored, greys);
  add(title, {{"screen"_n, screen.colored},
              {"screenGray"_n, screen.gray},
              {"image"_n, in.save(cutOut(colored, {0, 8 * LOGO_ROW, WIDTH, 8 * LOGO_ROWS}), "title/belmire_logo.png")},
              {"wordmark"_n, in.save(cutOut(colored, {8 * WORDMARK_COLUMN, 8 * WORDMARK_ROW, 8 * WORDMARK_TILES, 8}),
                                     "title/belmire_wordmark.png")}});
}

// Its four frames are the quarters of one sheet.
void addRunner(const RomExtractorGen2& in, const TileSet& tiles, Table title) {
  constexpr int WIDE = 8, HIGH = 6;
  int number = 0;
  // The first tile of each quarter, with 16 tiles to a row of the sheet. In the third frame, row 1
  // and column 2 take tile 0x80 + 16 + 2 = 0x92. A frame uses six of its quarter's eight rows.
  for (const int base : {0x00, 0x08, 0x80, 0x88}) {
    PixelData greys = ImageWriter::blank(8 * WIDE, 8 * HIGH);
    for (int row = 0; row < HIGH; row++)
      for (int column = 0; column < WIDE; column++)
        tiles.draw(greys, base + row * SHEET_TILES + column, 8 * column, 8 * row);
    const PixelData colored = colorize(greys, titleShades(in, 0));
    // The number goes up here, so the names run from 1 to 4 and the test for the first frame below
    // must stay after this line.
    const TitleTwins frame = saveTwins(in, formatText("belmire_nymbrel_%d", ++number), colored, greys);
    title.ensure("nymbrelFrames"_n).append(frame.colored);
    title.ensure("nymbrelFramesGray"_n).append(frame.gray);
    if (number == 1) title.set("nymbrel"_n, in.save(colored, "title/belmire_nymbrel.png"));
  }
  // A frame is 64 pixels wide, so an x of 48 centres it on a screen of 160.
  add(title, {{"nymbrelX"_n, 48}, {"nymbrelY"_n, 96}, {"nymbrelEvery"_n, 8}});
}

void addGem(const RomExtractorGen2& in, const TileSet& tiles, const Table& title) {
  constexpr int WIDE = 6, STRIPS = 5;
  PixelData greys = ImageWriter::blank(8 * WIDE, 16 * STRIPS);
  // An object is 8 x 16 and takes two tiles, hence the doubled number. Object 7 uses the pair from
  // tile 14 and goes to column 1 of the second strip, at pixel 8, 16.
  for (int object = 0; object < WIDE * STRIPS; object++)
    tiles.drawTall(greys, 2 * object, object % WIDE * 8, object / WIDE * 16);
  const TitleTwins gem = saveTwins(in, "belmire_gem", colorize(greys, titleShades(in, GEM_PALETTE)), greys);
  // The way from -50 to 6 is 56 pixels, exactly 28 steps of 2. Keep it a whole number of steps
  // when changing either end.
  add(title, {{"gem"_n, gem.colored},
              {"gemGray"_n, gem.gray},
              {"gemX"_n, 56},
              {"gemY"_n, 6},
              {"gemFromY"_n, -50},
              {"gemStep"_n, 2}});
}

}  // namespace

void BelmireMovie::extractTitle(const RomExtractorGen2& in) {
  const auto tiles = [&](const char* label) { return TileSet(in.decompressLz3Symbol(label), Backdrop::transparent); };
  const TileSet logo = tiles("TitleLogoGFX"), runner = tiles("TitleNymbrelGFX"), gem = tiles("TitleBelmireGFX");
  Table title = moduleFrom("ROM:TitleNymbrelGFX + TitleLogoGFX + TitleBelmireGFX + TitleScreenPalettes + CopyrightGFX");
  title.set("palettes"_n, paletteSet(in, "TitleScreenPalettes"));
  in.tick(1, 5);
  addLogo(in, logo, title);
  in.tick(2, 5);
  addRunner(in, runner, title);
  in.tick(3, 5);
  addGem(in, gem, title);
  // The numbers are the tiles of the three lines, 13, 16 and 17 long. They share the first seven,
  // 0x60 to 0x66.
  extractCopyright(
      in,
      {29,
       {{0x60, 0x61, 0x62, 0x63, 0x64, 0x65, 0x66, 0x67, 0x68, 0x69, 0x6A, 0x6B, 0x6C},
        {0x60, 0x61, 0x62, 0x63, 0x64, 0x65, 0x66, 0x6D, 0x6E, 0x6F, 0x70, 0x71, 0x72, 0x7A, 0x7B, 0x7C},
        {0x60, 0x61, 0x62, 0x63, 0x64, 0x65, 0x66, 0x73, 0x74, 0x75, 0x76, 0x77, 0x78, 0x79, 0x7A, 0x7B, 0x7C}},
       COPYRIGHT_BG},
      title);
  in.tick(4, 5);
  // The first colour of palette 0, which is also what the rows without a logo are drawn on, so the
  // areas around the picture match it.
  const Table backdrop = unitColor(titleShades(in, 0)[0]);
  // The entrance's 112 pixels at 4 a step make 28 steps, as many as the gem's drop. Its 80 lines
  // reach to the bottom of the logo, 8 x (3 + 7), and hideBelow is the top line of the notice,
  // 136.
  add(title,
      {{"layout"_n, "belmire_title"},
       {"entrance"_n, Table::make({{"scx"_n, 112}, {"step"_n, 4}, {"lines"_n, 80}, {"hideBelow"_n, 8 * NOTICE_ROW}})},
       {"entranceSfx"_n, "Sfx_TitleScreenEntrance"},
       {"timeoutFrames"_n, 4416},
       {"copyrightBackdrop"_n, unitColor(COPYRIGHT_BG[0])},
       {"copyrightInk"_n, unitColor(COPYRIGHT_BG[3])},
       {"sky"_n, backdrop},
       {"below"_n, backdrop}});
  in.write("title", title);
  in.tick(5, 5);
}

}  // namespace kirvane::gen2::stages
