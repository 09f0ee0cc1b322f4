/*
 * Writes the pictures of the opening, from the falling star and the maker's name to the fighters
 * and the shrinking pictures. Most go through keep, which saves a picture and takes its step. The
 * number of steps is the same for every edition, because a missing fighter yields a blank picture
 * and the optional scene sheets are not counted.
 */
#include "import/stages/FieldArt.h"

namespace kirvane::stages {

namespace {

constexpr int POSES = 3;

PixelData lightGreyOf(PixelData image) {
  for (Pixel& pixel : image.pixels())
    if (pixel != ImageWriter::SHADES[1]) pixel = ImageWriter::CLEAR;
  return image;
}

// The maker's name is spelled from the letters of the strip that says it presents.
PixelData makerName(const RomExtractor& in) {
  constexpr uint8_t SPACE = 0xFF;
  // The numbers pick from the strip's first 7 tiles, so a letter that occurs twice is stored once.
  // SPACE lies outside them and yields no tile, which composeTilemap leaves clear.
  constexpr uint8_t SPELLING[] = {0, 1, 2, 3, SPACE, 4, 5, 3, 1, 6};
  const auto letters = in.tiles(tables::MAKER_INTRO_TILES, 7, Backdrop::transparent);
  return composeTilemap(SPELLING, 10, [&](int letter) { return letter == SPACE ? nullptr : &letters[letter]; });
}

PixelData bigStar(const RomExtractor& in) {
  const auto tiles = in.tiles(tables::ANIMATION_TILES_0, 20, Backdrop::transparent);
  PixelData star(16, 16);
  // Tile 3 is the upper left quarter and tile 19 the lower left one; the right half is their
  // mirror image. Tile 19 is also why 20 tiles are read.
  for (const auto& [tile, y] : {std::pair{3, 0}, std::pair{19, 8}}) {
    ImageWriter::blit(star, tiles[tile], 0, y);
    ImageWriter::blit(star, tiles[tile], 8, y, Mirror::yes);
  }
  return star;
}

// An edition that opens without the fight gets empty pictures of both fighters.
PixelData backFighter(const RomExtractor& in, int pose) {
  constexpr const char* TILEMAPS[POSES] = {tables::INTRO_BACK_TILEMAP_1, tables::INTRO_BACK_TILEMAP_2,
                                           tables::INTRO_BACK_TILEMAP_3};
  if (!in.hasSymbol(tables::INTRO_BACK_TILES)) return {56, 56, ImageWriter::CLEAR};
  const auto tiles = in.tiles(tables::INTRO_BACK_TILES, 96);
  // Each pose has its own 7 by 7 numbers, but all draw on the same 96 tiles. A number from 96 up
  // is rejected before it can index past them.
  return ImageWriter::matteColor0(composeTilemap(in.table(TILEMAPS[pose], 7 * 7), 7, [&](int number) {
    require(number < count(tiles), formatText("intro tile $%02X is outside its sheet", number));
    return &tiles[number];
  }));
}

PixelData frontFighter(const RomExtractor& in, int pose) {
  constexpr const char* SHEETS[POSES] = {tables::INTRO_FRONT_1, tables::INTRO_FRONT_2, tables::INTRO_FRONT_3};
  // The first sheet stands for all three: an edition that has it must have the other two.
  if (!in.hasSymbol(SHEETS[0])) return {48, 48, ImageWriter::CLEAR};
  // A pose is 576 bytes, 6 by 6 tiles stored column by column.
  const Bytes tiles = ImageWriter::columnsToRows(in.table(SHEETS[pose], 48 * 48 / 4), 6, 6);
  return ImageWriter::decode2bpp(tiles, 48, 48, Backdrop::transparent);
}

}  // namespace

void extractIntroArt(const RomExtractor& in, Steps& steps) {
  const auto keep = [&](const PixelData& image, const std::string& name) {
    in.save(image, "intro/" + name + ".png");
    steps.step();
  };
  const PixelData star = in.sheet(tables::FALLING_STAR, 8, 8, Backdrop::transparent);
  keep(star, "falling_star");
  keep(lightGreyOf(star), "falling_star_blink");

  // The logo lies directly behind the strip, so one cursor reads both and their order must stay:
  // first 208 bytes of strip, then 96 of logo.
  RomCursor maker{in.rom(), in.symbol(tables::MAKER_INTRO_TILES)};
  keep(ImageWriter::decode2bpp(maker.bytes(104 * 8 / 4), 104, 8, Backdrop::transparent), "harbek_presents");
  keep(ImageWriter::decode2bpp(maker.bytes(16 * 24 / 4), 16, 24, Backdrop::transparent), "harbek_logo");
  keep(makerName(in), "harbek_text");
  keep(bigStar(in), "big_star");

  for (int pose = 0; pose < POSES; pose++) keep(backFighter(in, pose), formatText("shadrel_%d", pose + 1));
  for (int pose = 0; pose < POSES; pose++) keep(frontFighter(in, pose), formatText("oxa_brannik_%d", pose + 1));
  writeSheetsPresent(in, {
                             {tables::INTRO_SCENE_TILES_1, 128, 64, "intro/corsel_intro_1.png", Backdrop::opaque},
                             {tables::INTRO_SCENE_TILES_2, 128, 128, "intro/corsel_intro_2.png", Backdrop::transparent},
                             {tables::CLOUD_TILES, 32, 16, "intro/clouds.png", Backdrop::opaque},
                         });

  in.writeCompressedPic(tables::SHRINKING_PICTURE_1, "intro/shrink1.png");
  steps.step();
  in.writeCompressedPic(tables::SHRINKING_PICTURE_2, "intro/shrink2.png");
  steps.step();
}

}  // namespace kirvane::stages
