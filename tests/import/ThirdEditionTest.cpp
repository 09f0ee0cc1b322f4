// What only the third edition's cartridge has, on tables that are added to the practice cartridge.
#include <gtest/gtest.h>

#include "import/CacheContract.h"
#include "import/Dump.h"
#include "import/stages/FieldArt.h"

namespace kirvane {
namespace {

using namespace stages;
// The greys stand in the order of a tile's shade numbers, 0 to 3; a pixel that no tile paints is
// CLEAR.
constexpr Pixel WHITE = ImageWriter::WHITE, LIGHT = ImageWriter::SHADES[1], DARK = ImageWriter::SHADES[2],
                BLACK = ImageWriter::BLACK, CLEAR = ImageWriter::CLEAR;

// A row of a tile is two bytes, the low bit of the shade first. Shade 1 gives 0xFF, 0x00 and shade
// 2 gives 0x00, 0xFF.
Bytes plainTiles(int count, int shade) {
  Bytes tiles(16 * count);
  for (size_t at = 0; at < tiles.size(); at++) tiles[at] = shade >> at % 2 & 1 ? 0xFF : 0;
  return tiles;
}

// Changes the top bit of the tile's first two bytes, one for each plane, and keeps the other
// pixels. The single pixel shows where a tile lands and whether it is mirrored.
Bytes withCornerPixel(Bytes tiles, int tile, int shade) {
  for (int plane = 0; plane < 2; plane++)
    tiles[16 * tile + plane] = (tiles[16 * tile + plane] & 0x7F) | (shade >> plane & 1) << 7;
  return tiles;
}

// Being a Dump as well as a test, it lets the tests call put, edit and run directly. The tables
// must be added before a stage runs.
struct ThirdEdition : testing::Test, Dump {
  void addTitle() {
    put(tables::TITLE_LOGO, plainTiles(115, 1));
    put(tables::LOGO_CORNER_TILES, plainTiles(3, 3));
    put(tables::MASCOT_TILES, plainTiles(64, 2));
    // The open eye has a black pixel in its first quarter, the half-closed one a grey pixel in its last.
    put(tables::MASCOT_OBJECT_TILES, withCornerPixel(withCornerPixel(plainTiles(12, 0), 0, 3), 7, 1));
    // These numbers lie at the ends of the runs: 0x72 is the last of 115 logo tiles and 0x73 one
    // too far; 0x80 is the first of 64 mascot tiles and 0xC0 one too far; 0xF1 is an object tile
    // and 0xFC one too far; 0xFD is the first corner tile. A number outside the runs stays clear.
    Bytes logo{0x72, 0x73, 0x80, 0xC0, 0xF1, 0xFC, 0xFD};
    logo.resize(16 * 7);
    put(tables::LOGO_TILEMAP, logo);
    put(tables::SPEECH_BUBBLE_TILEMAP, Bytes(7 * 4, 0xF1));
    put(tables::MASCOT_TILEMAP, Bytes(12 * 9, 0x80));
  }

  void addMinigame() {
    // Tile numbers begin at 0x80 and wrap: 0x80 is the sheet's first tile and 0x00 its 129th. So
    // 0x0F and 0x00 are dark, while 0x10 lies past the 144 tiles and shows white.
    Bytes sheet = plainTiles(128, 1), wrapped = plainTiles(16, 2);
    sheet.insert(sheet.end(), wrapped.begin(), wrapped.end());
    put(tables::MINIGAME_TILES_3, withCornerPixel(withCornerPixel(sheet, 4, 3), 4 + 0x23, 3));
    put(tables::MINIGAME_BEACH_TILEMAP, Bytes(20 * 12, 0x80));
    put(tables::MINIGAME_TITLE_TILEMAP, Bytes(12 * 6, 0x0F));
    put(tables::MINIGAME_LINE_1, Bytes(15, 0x10));
    put(tables::MINIGAME_LINE_2, Bytes(13, 0x00));
  }

  void addVoice() {
    const RomPlace clip = put("clip", {1, 0, 0x80});
    Bytes rows;
    // A row is a bank and an address, and all 42 share one clip. The bank is written out as 63, so
    // the clip has to lie there.
    for (int row = 0; row < 42; row++) rows.insert(rows.end(), {63, low(clip), high(clip)});
    put(tables::VOICE_CLIPS, rows);
  }
};

TEST_F(ThirdEdition, ComposesItsTitleFromFourRunsOfTiles) {
  addTitle();
  run(extractCorselTitleArt);
  const Pixel cells[] = {LIGHT, CLEAR, DARK, CLEAR, WHITE, CLEAR, BLACK};
  for (int cell = 0; cell < 7; cell++)
    EXPECT_EQ(picture("title/kirvane_logo.png").at(8 * cell, 0), cells[cell]) << cell;
  EXPECT_EQ(picture("title/bram_bubble.png").at(0, 0), CLEAR);
  EXPECT_EQ(picture("title/bram_bubble.png").at(39, 39), LIGHT);

  const PixelData mascot = picture("title/bramblit.png"), half = picture("title/eyes_half.png");
  EXPECT_EQ(mascot.at(96, 15), CLEAR);
  EXPECT_EQ(mascot.at(96, 16), DARK);
  // The same corner pixel appears at 39 and at 56, the right edge of one tile and the left edge of
  // another, because one eye is the mirror image of the other.
  EXPECT_EQ(mascot.at(39, 16), BLACK);
  EXPECT_EQ(mascot.at(56, 16), BLACK);
  EXPECT_EQ(half.at(32, 0), DARK) << "the open eyes must not shine through";
  // The eyes' picture begins at 24, 16 of the mascot. The corner of the last quarter is thus at 7,
  // 8 in the mirrored eye and at 40, 8 in the other, and its shade 1 comes out white.
  EXPECT_EQ(half.at(7, 8), WHITE);
  EXPECT_EQ(half.at(40, 8), WHITE);
}

TEST_F(ThirdEdition, PaintsTheMinigamesTitleAndWholePaddlingFrames) {
  addMinigame();
  run(extractSurfingBramblitTitleArt);
  const PixelData title = picture("minigame/title_bg.png"), frame = picture("minigame/intro_bram_1.png");
  for (const auto& [column, row, expected] : {std::tuple{3, 0, WHITE},
                                              {4, 0, DARK},
                                              {15, 5, DARK},
                                              {0, 6, LIGHT},
                                              {3, 7, WHITE},
                                              {17, 8, WHITE},
                                              {18, 8, LIGHT},
                                              {3, 9, WHITE},
                                              {16, 9, DARK}})
    EXPECT_EQ(title.at(8 * column, 8 * row), expected) << column << ", " << row;
  // The frame is mirrored as a whole. Tile 4, the first of its row, lands at the right, with its
  // corner at 31; 0x23 is two rows down and three tiles on, which lands at the left, with its
  // corner at 7, 16.
  EXPECT_EQ(frame.at(31, 0), BLACK);
  EXPECT_EQ(frame.at(7, 16), BLACK);
  EXPECT_EQ(frame.at(0, 0), LIGHT);
}

TEST_F(ThirdEdition, TurnsVoiceClipsIntoSoundFiles) {
  addVoice();
  run(extractAudio);
  using namespace std::string_literals;
  // The clip is one byte of eight one-bit samples, 1 and then seven times 0. With two channels of
  // 16 bits that makes 8 * 4 = 32 bytes of data, 0x20 in the header. The 1 becomes 0x5FFF twice,
  // the zeros 14 times 0xA000.
  std::string expected =
      "RIFF\x44\0\0\0WAVEfmt \x10\0\0\0\1\0\2\0\x22\x56\0\0\x88\x58\1\0\4\0\x10\0data\x20\0\0\0\xFF\x5F\xFF\x5F"s;
  for (int sample = 0; sample < 14; sample++) expected += "\0\xA0"s;
  EXPECT_EQ(files.read(assetPath("audio/bram_cries/cry_42.wav")).valueOr(""), expected);
  EXPECT_EQ(written("audio", "bramCries"), "42");
}

TEST_F(ThirdEdition, GivesAllThatItsCacheRequires) {
  addTitle();
  addMinigame();
  // 25 tiles make a portrait of 5 by 5, which is the dark square of 40 pixels expected below.
  put("raw", plainTiles(25, 2));
  edit(
      R"(symbols.MinigameTiles1, symbols.MinigameTiles2, symbols.SurfingBramblitSprite = symbols.raw, symbols.raw, symbols.raw
    symbols.ProfessorBackPicture, symbols.VillainDuoPicture = symbols.GhostPicture, symbols.GhostPicture
    symbols.HandheldPalettes, symbols.IntroBackTiles, symbols.IntroFront1 = symbols.ColorPalettes, nil, nil
    for n = 1, 28 do symbols["Portrait" .. n] = (n == 18 or n >= 22 and n <= 24) and symbols.raw or symbols.GhostPicture end
    symbols.Portrait26 = nil
    sprites.surfBramblit = {label = "SurfingBramblitSprite", imageBase = "surfer", imageWidth = 16, imageHeight = 96})");
  extractor().run();
  for (const std::string& path : CacheContract::requiredFiles(*GameVersion::info("corsel")))
    EXPECT_TRUE(files.info(path)) << path;
  EXPECT_EQ(picture("bramblit/brampic_23.png"), PixelData(40, 40, DARK));
  // The edit takes intro symbols out, yet this picture is written at its full size, wholly clear,
  // so that the required file exists.
  EXPECT_EQ(picture("intro/shadrel_3.png"), PixelData(56, 56, CLEAR));
  EXPECT_EQ(picture("title/kirvane_logo.png").at(8, 0), CLEAR);
  EXPECT_EQ(written("trainers", "OPP_CORVAX.picVeskaDorrin"), R"("assets/generated/battle/trainers/veska_dorrin.png")");
  EXPECT_EQ(written("sprites", "SPRITE_SURFING_BRAMBLIT.source"), R"("ROM:SurfingBramblitSprite")");
  // Both palette symbols name the same table after the edit, so the two results must agree.
  EXPECT_EQ(written("palettes", "cgbBase.ROUTE"), written("palettes", "palettes.ROUTE"));
}

}  // namespace
}  // namespace kirvane
