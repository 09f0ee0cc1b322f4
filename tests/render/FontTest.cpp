/*
 * Draws text, boxes and battle bars from painted sheets and reads the pixels back. A glyph's
 * colour holds its sheet and its number, so one pixel tells where a drawn code came from. The
 * fixtures put the sheets in place first, and a load() then builds the font from a small record.
 * Font, its frame style and the HUD tiles are reached through static calls, so what one call sets
 * stays in force for the next ones until it is reloaded or invalidated.
 */
#include "render/font/Font.h"

#include "host/Files.h"
#include "render/HudTiles.h"
#include "support/Logged.h"
#include "support/RenderTest.h"

namespace kirvane {
namespace {

using Codes = std::vector<int>;

// Each glyph is one flat colour: its sheet's mark and its number.
constexpr Pixel glyph(int sheet, int number) {
  return {static_cast<uint8_t>(sheet), static_cast<uint8_t>(number), 0};
}

// Glyphs are numbered row by row: with 16 per row, the pixel at 8, 8 belongs to glyph 17.
PixelData sheetOf(int mark, int perRow, int rows) {
  return painted(8 * perRow, 8 * rows, [=](int x, int y) { return glyph(mark, y / 8 * perRow + x / 8); });
}

enum Sheet { MAIN = 1, EXTRA, BATTLE, FRAMES, MODDED };

class TileFont : public RenderTest {
 protected:
  TileFont() {
    put("main.png", sheetOf(MAIN, 16, 8));
    put("extra.png", sheetOf(EXTRA, 16, 2));
    put("battle.png", sheetOf(BATTLE, 16, 2));
    put("frames.png", sheetOf(FRAMES, 6, 3));
    put("modded.png", sheetOf(MODDED, 2, 1));
    // The frame style is shared by the whole program, so it is set back in case an earlier test
    // changed it.
    Font::setFrame(1);
  }
  // The first argument adds settings beside the charmap, the second adds rows within it. The last
  // two fixed rows, one with an empty sequence and one with none, must not upset loading or
  // matching.
  void load(const std::string& more = "", const std::string& rows = "") {
    Font::load(record(R"(font = {image = "main.png", imageExtra = "extra.png", charmap = {
        {seq = "A", code = 0x80}, {seq = "V", code = 0x95}, {seq = "O", code = 0x8E}, {seq = "S", code = 0x92},
        {seq = "K", code = 0x8A}, {seq = "'", code = 0xE0}, {seq = "'s", code = 0xBD}, {seq = "é", code = 0xBA},
        {seq = "", code = 1}, {code = 2},)" +
                      rows + "}," + more + "}"));
  }
  void loadTrueType(const std::string& settings) {
    put(Font::PLAINPIXEL, *DiskFiles("assets").read(Font::PLAINPIXEL));
    load("ttf = {" + settings + "}");
    ASSERT_TRUE(Font::ttfActive());
  }
  // The glyphs are flat, so one pixel from the middle is enough; CLEAR means that nothing was
  // drawn.
  static Pixel drawn(int code) {
    return TestWindow::draw([=] { Font::drawCode(code, 0, 0); }, {8, 8}).at(4, 4);
  }
};

TEST_F(TileFont, CutsTextIntoGlyphsLongestMatchFirst) {
  load();
  // "'s" wins over "'" where both fit, and # stands for the four letters V, O, S, K. An unknown
  // character gives one 0x7F however many bytes it has, as the three-byte euro sign does, while
  // stray bytes give one apiece. A cut-off lead byte does not swallow the A after it. That literal
  // is split because A is a hex digit and would otherwise join the escape.
  const std::vector<std::pair<std::string, Codes>> cases{{"A's", {0x80, 0xBD}},
                                                         {"'A", {0xE0, 0x80}},
                                                         {"#é", {0x95, 0x8E, 0x92, 0x8A, 0xBA}},
                                                         {"A€A", {0x80, 0x7F, 0x80}},
                                                         {"\x80\x80", {0x7F, 0x7F}},
                                                         {"\xC3"
                                                          "A",
                                                          {0x7F, 0x80}},
                                                         {"", {}}};
  for (const auto& [text, codes] : cases) {
    EXPECT_EQ(Font::encode(text), codes) << text;
    EXPECT_EQ(Font::width(text), 8.0 * codes.size()) << text;
  }
}

TEST_F(TileFont, NeverBreaksALineInsideTheMacro) {
  load();
  const auto spans = Font::split("A#");
  ASSERT_EQ(spans.size(), 5u);
  // The four letters point at the same byte range, 1 to 2, which is the # itself, so no place
  // within the macro can be used to cut the text.
  for (size_t at = 1; at < 5; ++at)
    EXPECT_EQ(std::pair(spans[at].from, spans[at].to), (std::pair<size_t, size_t>(1, 2)));
  EXPECT_EQ(Font::spansFitting(spans, 0), 0u);
  // Glyphs are 8 wide: 39 holds four of them, and the fifth needs the full 40.
  EXPECT_EQ(Font::spansFitting(spans, 39), 4u);
  EXPECT_EQ(Font::spansFitting(spans, 40), 5u);

  // With a charmap row that begins with #, the longer #A matches first, and a # left over is a
  // missing character instead of the macro.
  load("", R"({seq = "#A", code = 0xF0})");
  EXPECT_EQ(Font::encode("#A#"), (Codes{0xF0, 0x7F}));
}

TEST_F(TileFont, MeasuresCharactersBeforeItIsLoaded) {
  // Three letters, an é of two bytes that counts once, and four for the macro make 8.
  EXPECT_EQ(Font::split("café#").size(), 8u);
  EXPECT_FALSE(Font::useBattleExtra(true));
  EXPECT_FALSE(Font::battleExtraActive());
  EXPECT_EQ(drawn(0x80), CLEAR);
}

TEST_F(TileFont, ReportsAMissingCharacterOnceAndNoControlCharacter) {
  load();
  EXPECT_GT(Font::width("ŧ"), 0);
  EXPECT_EQ(timesLogged("ŧ"), 0) << "who measures it may draw it in a way of his own";
  Font::encode("ŧ\nŧ");
  Font::encode("ŧ\n");
  // The warning is still the last entry, so the line break after the character was not reported.
  EXPECT_EQ(Logger::history().back(), "[warn] font: no glyph for \"ŧ\"");
  EXPECT_EQ(std::ranges::count(Logger::history(), Logger::history().back()), 1);
}

TEST_F(TileFont, DrawsEachCodeFromThePageThatAnswersIt) {
  struct Case {
    std::string record;
    int code;
    Pixel expected;
  };
  // This page starts at 0x6D and its sheet has two glyphs, so it can draw 0x6D and 0x6E.
  const std::string low = R"(pages = {mine = {image = "modded.png", base = 0x6D}})";
  for (const Case& c : {
           // The extra sheet starts at 0x60 and the main one at 0x80. A page with a closer base
           // takes over: with the one above, 0x6E is its glyph 1, and 0x79 stays clear although
           // the extra sheet has a glyph for it. The frame sheet, starting at 0x79, takes 0x7A
           // back. A page named main replaces the main sheet. If a page is inactive or its image
           // is missing, 0x6E falls to the extra sheet again, as glyph 0x6E - 0x60 = 14.
           Case{"", 0x91, glyph(MAIN, 0x11)},
           Case{"", 0x7F, glyph(EXTRA, 31)},
           Case{"", 0x5F, CLEAR},
           Case{"", 0x100, CLEAR},
           Case{low, 0x6E, glyph(MODDED, 1)},
           Case{low, 0x79, CLEAR},
           Case{low + R"(, imageFrames = "frames.png")", 0x7A, glyph(FRAMES, 1)},
           Case{R"(pages = {main = {image = "modded.png", base = 0x80}})", 0x81, glyph(MODDED, 1)},
           Case{R"(pages = {mine = {image = "modded.png", base = 0x6D, inactive = true}})", 0x6E, glyph(EXTRA, 14)},
           Case{R"(pages = {mine = {image = "missing.png", base = 0x6D}})", 0x6E, glyph(EXTRA, 14)},
       }) {
    load(c.record);
    EXPECT_EQ(drawn(c.code), c.expected) << c.record << " " << c.code;
  }
}

TEST_F(TileFont, SwapsFrameStylesAndTheBattleSheet) {
  load(R"(imageFrames = "frames.png", imageBattleExtra = "battle.png")");
  Font::setFrame(3.7);
  // The style is cut to 3. A style has six glyphs from 0x79 on, so this is 2 * 6 + 1 = 13.
  EXPECT_EQ(drawn(0x7A), glyph(FRAMES, 13));
  EXPECT_EQ(drawn(0x78), glyph(EXTRA, 24));
  Font::setFrame(4);
  // The answer is the state before the call, so the first is false and the second true.
  EXPECT_FALSE(Font::useBattleExtra(true));
  EXPECT_TRUE(Font::useBattleExtra(true));
  EXPECT_EQ(drawn(0x78), glyph(BATTLE, 24));
  EXPECT_EQ(drawn(0x79), glyph(EXTRA, 25));
  // Invalidating switches the battle sheet off, but the chosen frame style survives. It is 4 here,
  // although the sheet has three styles.
  Assets::invalidate();
  EXPECT_FALSE(Font::battleExtraActive());
  EXPECT_EQ(Font::frameIndex(), 4);
  // Something that is not a number falls back to style 1.
  Font::setFrame("plain");
  EXPECT_EQ(Font::frameIndex(), 1);
}

TEST_F(TileFont, MovesThePenByEachPagesOwnAdvance) {
  load(R"(pages = {thin = {image = "modded.png", base = 0x100, advance = 3, charmap = {{seq = "i", code = 0x101}}}})");
  double width = 0;
  const PixelData line = TestWindow::draw([&] { width = Font::draw("iiA", 2, 0); }, {24, 8});
  // The width is 3 + 3 + 8, without the starting x of 2. The pen stands at 2, 5 and 8, so the A
  // covers the second i from column 8 on.
  EXPECT_EQ(width, 14);
  EXPECT_EQ(line.at(7, 0), glyph(MODDED, 1));
  EXPECT_EQ(line.at(8, 0), glyph(MAIN, 0));
}

TEST_F(TileFont, FramesABoxAndLeavesTheColourAlone) {
  load("border = {tl = 0x80}");
  const PixelData box = TestWindow::draw([] {
    // Position and size are in cells of 8 pixels: the box starts at x = 8, and x = 32 is the first
    // column beyond it.
    Font::drawBox(1, 0, 3, 3, Rgb{10, 20, 30});
    EXPECT_EQ(Graphics::color(), WHITE);
  });
  // No frame sheet is loaded, so the border comes from the extra sheet, except the corner that the
  // record replaces with 0x80.
  const auto border = [](int code) { return glyph(EXTRA, code - 0x60); };
  const Pixel expected[3][3] = {{glyph(MAIN, 0), border(0x7A), border(0x7B)},
                                {border(0x7C), {10, 20, 30}, border(0x7C)},
                                {border(0x7D), border(0x7A), border(0x7E)}};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) EXPECT_EQ(box.at(8 + 8 * column, 8 * row), expected[row][column]);
  EXPECT_EQ(box.at(32, 0), CLEAR);
}

TEST_F(TileFont, LeavesSingleCharactersToTheTrueTypeFont) {
  loadTrueType(R"(tiles = "éV", spacing = 2, bold = true)");
  constexpr int TTF = Font::TTF_BASE;
  // The letters listed in tiles and the two-character row 's keep their tiles; other single
  // characters become TTF_BASE plus their code point. A line break and a cut-off byte still give
  // 0x7F.
  EXPECT_EQ(Font::encode("AV'séЖ\n\xC3"), (Codes{TTF + 'A', 0x95, 0xBD, 0xBA, TTF + 0x416, 0x7F, 0x7F}));
  // The 3 added to each glyph is the spacing of 2 and one more for bold.
  EXPECT_EQ(Font::width("Aあ"), (6 + 3) + (12 + 3));
}

TEST_F(TileFont, PrintsThePixelFontCrisplyInsideTheCell) {
  loadTrueType("");
  EXPECT_TRUE(looksLike(TestWindow::draw(
                            [] {
                              Graphics::setColor(BLACK);
                              Font::draw("The quick brown fox: 0123?", 0, 8);
                              Font::draw("Größe, ÉTÉ, Жук, Ωμέγα ♂♀▶", 0, 24);
                              Font::draw("こんにちは、モンスター！", 0, 40);
                            },
                            {160, 56}, WHITE),
                        "render/pixel-font"));
}

TEST_F(TileFont, KeepsItsTilesWhenTheTrueTypeFontIsNone) {
  // A picture is no font, so loading fails with a warning and text is cut into tiles as before.
  load(R"(ttf = {file = "main.png"})");
  EXPECT_FALSE(Font::ttfActive());
  EXPECT_TRUE(Logger::history().back().starts_with("[warn] font: could not load ttf \"main.png\" ("));
  EXPECT_EQ(Font::encode("A"), Codes{0x80});
}

class Hud : public TileFont {
 protected:
  // The line sheets are marked 10 plus their number below, so these values must stay 11, 12 and
  // 13.
  enum { BARS = 170, LINES_1 = 11, LINES_2, LINES_3 };
  Hud() {
    const std::string folder = "assets/generated/battle/";
    put(folder + "font_battle_extra.png", sheetOf(BARS, 15, 2));
    for (const int sheet : {1, 2, 3}) put(folder + formatText("battle_hud_%d.png", sheet), sheetOf(10 + sheet, 3, 1));
  }
  static std::pair<Pixel, Pixel> inBothLayouts(int code) {
    const PixelData both = TestWindow::draw([=] {
      // Black is set to show that the tiles keep their own colours whatever colour is current.
      Graphics::setColor(BLACK);
      HudTiles::tile(code, 0, 0);
      HudTiles::statusTile(code, 8, 0);
    });
    return {both.at(0, 0), both.at(8, 0)};
  }
  static PixelData bar(int hp, int most, const HPBarStyle& style, const Table& data = {}) {
    const Table mon = record(formatText("hp = %d, stats = {hp = %d}", hp, most));
    return TestWindow::draw([&] { HudTiles::drawHPBar(data, 0, 1, mon, style); });
  }
};

TEST_F(Hud, LaysItsSheetsDownDifferentlyForBattleAndStatus) {
  // The bar sheet starts at 0x62 and answers where no line sheet does: 0x73 is glyph 17 of it in
  // the status layout, but the start of the second line sheet in battle. In the status layout that
  // sheet starts at 0x78.
  EXPECT_EQ(inBothLayouts(0x6E), std::pair(glyph(LINES_1, 1), glyph(LINES_1, 1)));
  EXPECT_EQ(inBothLayouts(0x73), std::pair(glyph(LINES_2, 0), glyph(BARS, 17)));
  EXPECT_EQ(inBothLayouts(0x78), std::pair(glyph(LINES_3, 2), glyph(LINES_2, 0)));
  EXPECT_EQ(inBothLayouts(0x79), std::pair(glyph(BARS, 23), glyph(BARS, 23)));
  // The page's new base, 0x70, moves the sheet in battle only; the status layout takes the new
  // image but keeps it at 0x6D.
  load(R"(pages = {battle_hud_1 = {image = "modded.png", base = 0x70}})");
  EXPECT_EQ(inBothLayouts(0x6D), std::pair(glyph(BARS, 11), glyph(MODDED, 0)));
  EXPECT_EQ(inBothLayouts(0x71), std::pair(glyph(MODDED, 1), glyph(BARS, 15)));
}

TEST_F(Hud, FillsTheBarSegmentBySegment) {
  struct Case {
    int hp, most;
    HPBarStyle style;
    Codes filled;
  };
  // A bar has six segments of 8 pixels unless told otherwise. 1 of 300 would round to nothing but
  // still shows one pixel; 25 of 48 is 8 + 8 + 8 + 1; 99 of 20 stops at full, and a maximum of 0
  // gives an empty bar. Given pixels override the hp and are measured on a bar of 48, so 24 on
  // three segments fills half of 24, or 12. A negative number of segments is drawn as one.
  for (const Case& c : {Case{1, 300, {}, {1, 0, 0, 0, 0, 0}}, Case{25, 48, {}, {8, 8, 8, 1, 0, 0}},
                        Case{99, 20, {}, {8, 8, 8, 8, 8, 8}}, Case{5, 0, {}, {0, 0, 0, 0, 0, 0}},
                        Case{9, 9, {.segments = 2, .pixels = 0}, {0, 0}},
                        Case{0, 9, {.segments = 3, .pixels = 24}, {8, 4, 0}}, Case{9, 9, {.segments = -1}, {8}}}) {
    SCOPED_TRACE(c.hp);
    const PixelData drawn = bar(c.hp, c.most, c.style);
    int x = 0;
    const auto next = [&] { return drawn.at(std::exchange(x, x + 8), 8); };
    // Two tiles come before the fill and one closes it; a segment's glyph is 1 plus its filled
    // pixels.
    EXPECT_EQ(next(), glyph(BARS, 0x71 - 0x62));
    EXPECT_EQ(next(), glyph(BARS, 0));
    for (const int pixels : c.filled) EXPECT_EQ(next(), glyph(BARS, 1 + pixels));
    EXPECT_EQ(next(), glyph(BARS, 0x6C - 0x62));
    EXPECT_EQ(next(), CLEAR);
  }
  // The player's bar ends in another tile, at (2 + 6) * 8 = 64.
  EXPECT_EQ(bar(1, 1, {BarType::player}).at(64, 8), glyph(LINES_1, 0));
}

TEST_F(Hud, TintsTheFillByTheSameProportionsOnAnyLength) {
  // Just the third colour has a red part, so the red read back names the palette and shows that
  // the fill uses that entry.
  const auto fill = [](int red) { return formatText("{{0,0,0},{0,0,0},{%d,0,0},{0,0,0}}", red); };
  const Table data = record("palettes = {palettes = {GREENBAR = " + fill(30) + ", YELLOWBAR = " + fill(60) +
                            ", REDBAR = " + fill(90) + "}}");
  struct Case {
    int pixels, segments, red;
  };
  // The limits belong to a bar of 48: green from 27, yellow from 10, red below. Longer bars are
  // scaled to it first: 45 of 80 is 27, 44 is 26.4 and cut to 26, 17 gives 10 and 16 gives 9.
  for (const Case& c : {Case{27, 6, 30}, Case{26, 6, 60}, Case{10, 6, 60}, Case{9, 6, 90}, Case{45, 10, 30},
                        Case{44, 10, 60}, Case{17, 10, 60}, Case{16, 10, 90}})
    EXPECT_EQ(bar(c.pixels, 8 * c.segments, {.segments = c.segments}, data).at(16, 8).red, c.red) << c.pixels;
  EXPECT_EQ(bar(1, 1, {.grayFill = true}, data).at(16, 8).red, BARS);

  // Cartridges draw the fill in the darker of the middle greys.
  put("assets/generated/battle/font_battle_extra.png", PixelData(120, 16, gray(2)));
  // The sheet was replaced after it had been loaded, so the loaded one must be dropped for the new
  // picture to be seen.
  HudTiles::invalidate();
  EXPECT_EQ(bar(1, 9, {}, data).at(16, 8), (Pixel{90, 0, 0}));
}

}  // namespace
}  // namespace kirvane
