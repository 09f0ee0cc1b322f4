// The third edition's movie: eight acts, each a whole background with its sheets and colours.
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

// Puts together the movie's tile sheets and writes them as pictures, then builds the table that
// ties them to the acts. The sheets go out first, in two batches, and the table refers to them
// just by path, so a sheet's name in an act has to match one that was written. An act adds its two
// maps and its palettes, read by labels built from parts of names. The fades, shared by the whole
// movie, go beside the acts before the table is written as "intro".
constexpr int MAP_BYTES = 1024;

// A sheet has each tile under the number by which its act asks for it, so some are put together from several streams.
struct TileRun {
  // Here "at" is the first tile number to fill in the sheet, "from" the first tile to take from
  // the stream, and "tiles" how many to copy.
  const char* label;
  int tiles, at = 0, from = 0;
  unsigned form = PACKED;
};
struct MovieSheet {
  const char* name;
  // The size of the finished sheet, which can be more than its runs fill: grass_anim gets 12 tiles
  // from its runs but is written as 16.
  int tiles;
  std::vector<TileRun> runs;
};

// The writer and the acts both get their path here, so the table names the same file that was
// written.
std::string movieSheetFile(const std::string& name) {
  return "intro/" + name + ".png";
}

// Runs are laid down in the order listed, so a later one would win where two overlap. The sheets
// below keep their runs apart.
void writeMovieSheets(const RomExtractorGen2& in, std::initializer_list<MovieSheet> sheets) {
  for (const MovieSheet& sheet : sheets) {
    Bytes tiles;
    for (const TileRun& run : sheet.runs)
      overlayTiles(tiles, run.at, readTiles(in, in.symbol(run.label), {"", 1, run.tiles, run.form}), run.tiles,
                   run.from);
    writeSheet(in, tiles, {movieSheetFile(sheet.name), SHEET_TILES, sheet.tiles, SEE_THROUGH});
  }
}

struct MovieAct {
  const char *key, *tiles, *sprites;
  const char *maps, *palettes;  // the middle of their labels
};
// The three glyphid acts share their sheets and palettes and differ in their maps, so a change to
// one of those sheets shows in all three.
constexpr MovieAct MOVIE_ACTS[] = {
    {"glyphidA", "glyphids_tiles", "pulse_sprites", "GlyphidA", "Glyphids"},
    {"glyphidHI", "glyphids_tiles", "pulse_sprites", "GlyphidHI", "Glyphids"},
    {"glyphids", "glyphids_tiles", "pulse_sprites", "Glyphids", "Glyphids"},
    {"background", "background_tiles", "nymbrel_run_sprites", "Background", "Background"},
    {"nymbrelJump", "nymbrel_jump_tiles", "glyphid_back_sprites", "NymbrelJump", "Nymbrel"},
    {"nymbrelClose", "nymbrel_close_tiles", nullptr, "NymbrelClose", "NymbrelClose"},
    {"nymbrelBack", "nymbrel_back_tiles", "glyphid_back_sprites", "NymbrelBack", "Nymbrel"},
    {"belmireGlyphids", "belmire_glyphids_tiles", nullptr, "BelmireGlyphids", "BelmireGlyphids"},
};

// The labels are put together from the act's parts: "GlyphidA" gives IntroGlyphidATilemap and
// IntroGlyphidAAttrmap, while its palettes come from IntroGlyphidsPalette.
Table readMovieAct(const RomExtractorGen2& in, const MovieAct& act) {
  const auto map = [&](const char* kind) {
    Bytes cells = in.decompressLz3Symbol(formatText("Intro%s%s", act.maps, kind));
    // Cuts a longer map and fills a shorter one with zeros, so both maps of an act have the same
    // 1024 cells.
    cells.resize(MAP_BYTES);
    return listOf(cells);
  };
  // An act whose sprites are null gets an empty value here, because the path helper needs a name
  // to work on.
  return Table::make({{"tiles"_n, assetPath(movieSheetFile(act.tiles))},
                      {"sprites"_n, act.sprites ? Value(assetPath(movieSheetFile(act.sprites))) : Value()},
                      {"tilemap"_n, map("Tilemap")},
                      {"attrmap"_n, map("Attrmap")},
                      {"palettes"_n, paletteSet(in, formatText("Intro%sPalette", act.palettes))}});
}

// A symbol gives just the start of its colours, so the counts of 8 and 16 are what decide how much
// is read.
Table readMovieFades(const RomExtractorGen2& in) {
  return Table::make({
      {"toWhite"_n, palettes(in, in.symbol("Intro_Scene24_ApplyPaletteFade.FadePals"), 8)},
      {"glyphidAppear"_n, palette(in, "Intro_Scene20_AppearGlyphid.pal1")},
      {"glyphidAppear2"_n, palette(in, "Intro_Scene20_AppearGlyphid.pal2")},
      {"wordFast"_n, colors(in, in.symbol("Intro_FadeGlyphidWordPals.FastFadePalettes"), 16)},
      {"wordSlow"_n, colors(in, in.symbol("Intro_FadeGlyphidWordPals.SlowFadePalettes"), 16)},
  });
}

}  // namespace

void BelmireMovie::extractIntro(const RomExtractorGen2& in) {
  writeMovieSheets(in, {{"glyphids_tiles", 128, {{"IntroGlyphidsGFX", 128}}},
                        {"pulse_sprites", 16, {{"IntroPulseGFX", 16}}},
                        {"background_tiles", 128, {{"IntroBackgroundGFX", 128}}},
                        {"nymbrel_run_sprites", 192, {{"IntroNymbrelRunGFX", 192}}},
                        {"zippet_glubbo_sprites", 128, {{"IntroZippetGlubboGFX", 128}}}});
  in.tick(1, 4);
  // The form of 0 replaces the default PACKED, since the grass is stored as plain tiles and must
  // not go through the unpacking.
  const auto grass = [](const char* label, int tiles, int at) { return TileRun{label, tiles, at, 0, 0}; };
  // In nymbrel_close_tiles one stream is swapped about: its first 128 tiles go to 0x80-0xFF and
  // the next 127 to 0x00-0x7E. In nymbrel_back_tiles the glyphids take 0x80-0xFE, which leaves
  // 0xFF free for the grass.
  writeMovieSheets(
      in, {{"nymbrel_jump_tiles", 256, {{"IntroNymbrelJumpGFX", 128}, grass("IntroGrass4GFX", 1, 0x80)}},
           {"glyphid_back_sprites", 144, {{"IntroGlyphidBackGFX", 48}, grass("IntroGrass4GFX", 1, 0x80)}},
           {"nymbrel_close_tiles", 256, {{"IntroNymbrelCloseGFX", 128, 0x80}, {"IntroNymbrelCloseGFX", 127, 0, 128}}},
           {"nymbrel_back_tiles",
            256,
            {{"IntroNymbrelBackGFX", 128}, {"IntroGlyphidsGFX", 127, 0x80}, grass("IntroGrass4GFX", 1, 0xFF)}},
           {"belmire_glyphids_tiles", 32, {{"IntroBelmireGlyphidsGFX", 32}}},
           {"grass_anim",
            16,
            {grass("IntroGrass1GFX", 4, 0), grass("IntroGrass2GFX", 4, 4), grass("IntroGrass3GFX", 4, 8)}}});
  in.tick(2, 4);

  // The acts table already sits inside the output, so what is set on it below needs no putting
  // back.
  Table out = moduleFrom("ROM:BelmireIntro (engine/movie/intro.asm)"), acts = out.ensure("acts"_n);
  // This has to run before the second sprite sheet is added, which looks up the finished
  // "background" act by its key.
  for (const MovieAct& act : MOVIE_ACTS) acts.set(Value(act.key), readMovieAct(in, act));
  // For its objects of the second bank of tiles.
  acts.table("background"_n).set("sprites1"_n, assetPath(movieSheetFile("zippet_glubbo_sprites")));
  in.tick(3, 4);
  add(out, {{"layout"_n, "belmire"},
            {"grassFrames"_n, assetPath(movieSheetFile("grass_anim"))},
            {"fades"_n, readMovieFades(in)}});
  in.write("intro", out);
  in.tick(4, 4);
}

}  // namespace kirvane::gen2::stages
