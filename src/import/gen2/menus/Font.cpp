/*
 * Extracts the text glyphs and window frames as sheets, and writes the font module that tells
 * which character code each sheet starts at. Most sheets are copied straight from their symbols.
 * The extra page is put together in memory first, since other symbols replace some of its cells,
 * and only the finished page is saved.
 */
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

namespace {

// The bases are character codes. The extra page's 32 tiles run from 0x60 to 0x7F, right up to the
// main page's 128 from 0x80, and the frame's six tiles, 0x79 to 0x7E, fall inside the extra page.
constexpr int MAIN_BASE = 0x80, EXTRA_BASE = 0x60, FRAME_BASE = 0x79, FRAME_STYLES = 8, BOX_FRAME_TILES = 6;
constexpr int LETTER_TILES = 27, LETTERS_WIDE = 3;

// Glyphs that the cartridge loads over the first of the extra page, in this order.
struct GlyphPatch {
  const char* label;
  int code, tiles;
  unsigned form;
};
// Order matters: a later entry covers an earlier one on the same cell, and entries whose symbol is
// missing are skipped.
constexpr GlyphPatch GLYPH_PATCHES[] = {{"FontsExtra_SolidBlackAndUpArrowGFX", 0x60, 2, ONE_BIT},
                                        {"FontsExtra_SolidBlackGFX", 0x60, 1, ONE_BIT},
                                        {"FontsExtra2_UpArrowGFX", 0x61, 1, 0},
                                        {"DozirivePhoneIconGFX", 0x62, 1, 0}};

// Starts from the stored page, then draws the frame and the glyph patches over it.
PixelData drawExtraPage(const RomExtractorGen2& in) {
  const auto ink = [&](const char* label, int wide, int tiles, unsigned form) {
    const Sheet sheet{"", wide, tiles, form | INK};
    return drawSheet(readTiles(in, in.symbol(label), sheet), sheet);
  };
  PixelData page = ink("FontExtra", SHEET_TILES, 32, 0);
  const auto patch = [&](const GlyphPatch& glyphs) {
    // The frame's code 0x79 gives cell 0x79 - 0x60 = 25. A patch is drawn as a single row of
    // tiles, so its run must not pass the end of a page row.
    const int cell = glyphs.code - EXTRA_BASE;
    ImageWriter::blit(page, ink(glyphs.label, glyphs.tiles, glyphs.tiles, glyphs.form), cell % SHEET_TILES * 8,
                      cell / SHEET_TILES * 8);
  };
  patch({"Frames", FRAME_BASE, BOX_FRAME_TILES, ONE_BIT});  // the first style, for whoever has no sheet of frames
  for (const GlyphPatch& glyphs : GLYPH_PATCHES)
    if (in.hasSymbol(glyphs.label)) patch(glyphs);
  return page;
}

}  // namespace

void extractFont(const RomExtractorGen2& in) {
  const bool hasLetters = in.hasSymbol("GlyphidFont");
  Table font = moduleFrom(
      std::string(
          "ROM:Font, FontExtra, Frames, FontBattleExtra, DozirivePhoneIconGFX, FontsExtra_SolidBlackAndUpArrowGFX") +
      (hasLetters ? ", GlyphidFont" : ""));
  font.set("image"_n, copySheet(in, "Font", {"fonts/font.png", SHEET_TILES, 128, ONE_BIT | INK}));
  in.tick(1, 4);
  // The frames' sheet has one style to a row: 8 styles of 6 tiles, 48 in all.
  add(font, {{"imageExtra"_n, in.save(drawExtraPage(in), "fonts/font_extra.png")},
             {"imageFrames"_n,
              copySheet(in, "Frames",
                        {"fonts/frames.png", BOX_FRAME_TILES, FRAME_STYLES * BOX_FRAME_TILES, ONE_BIT | INK})}});
  in.tick(2, 4);
  font.set("imageBattleExtra"_n,
           copySheet(in, "FontBattleExtra", {"fonts/font_battle_extra.png", SHEET_TILES, 32, INK}));
  in.tick(3, 5);
  add(font, {{"frameBase"_n, FRAME_BASE},
             {"frameTiles"_n, BOX_FRAME_TILES},
             {"mainBase"_n, MAIN_BASE},
             {"extraBase"_n, EXTRA_BASE},
             {"glyphsPerRow"_n, SHEET_TILES},
             {"charmap"_n, in.manifest().fontCharmap()}});
  // These keys appear together or not at all, so the sheet's presence also tells whether its
  // measures exist.
  if (hasLetters)
    add(font, {{"imageGlyphid"_n, copySheet(in, "GlyphidFont", {"fonts/glyphid_font.png", LETTERS_WIDE, LETTER_TILES})},
               {"glyphidTiles"_n, LETTER_TILES},
               {"glyphidWide"_n, LETTERS_WIDE},
               {"glyphidBase"_n, 0x40}});
  in.tick(4, 5);
  in.write("font", font);
  in.tick(5, 5);
}

}  // namespace kirvane::gen2::stages
