/*
 * Draws a four-pixel picture through the palette code and reads it back, so a test sees the
 * colours that reach the target. GbcPalette holds its options and shade byte as shared state: a
 * test sets them first, then draws inside a With scope, and the fixture resets both afterwards.
 * The cycle order and the size of the remap table are asked for directly, without drawing.
 */
#include "render/color/GbcPalette.h"

#include "render/color/Palette.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

constexpr ShadePalette WARM{{{250, 240, 200}, {240, 120, 20}, {120, 30, 10}, {20, 0, 0}}};
// The third colour is deliberately the same as in WARM, which the remap test needs for a colour
// with two possible answers.
constexpr ShadePalette COLD{{{200, 240, 250}, {20, 120, 240}, {120, 30, 10}, {0, 0, 20}}};

class Gen2Colors : public testing::Test {
 protected:
  Gen2Colors() { TestWindow::open(); }
  ~Gen2Colors() override {
    GbcPalette::applyOptions({});
    GbcPalette::setBgp(GbcPalette::BGP_IDENTITY);
  }

  // What a picture of these four colours becomes.
  static ShadePalette drawn(const ShadePalette& source, const std::function<void(std::function<void()>)>& around) {
    PixelData pixels(4, 1);
    for (int x = 0; x < 4; x++) pixels.pixels()[x] = {source[x].red, source[x].green, source[x].blue, 255};
    const Image image(pixels);
    // The palette must be in force during the drawing, so around is handed the draw call and wraps
    // its own setup about it.
    const PixelData picture = TestWindow::draw([&] { around([&] { Graphics::draw(image); }); }, {4, 1});
    ShadePalette seen;
    for (int x = 0; x < 4; x++) seen[x] = {picture.at(x, 0).red, picture.at(x, 0).green, picture.at(x, 0).blue};
    return seen;
  }
  static ShadePalette drawnWith(const ShadePalette& palette) {
    return drawn(GbcPalette::DMG_SHADES, [&](auto draw) {
      const GbcPalette::With colors(palette);
      draw();
    });
  }
};

TEST_F(Gen2Colors, ASheetTakesThePaletteAsModeRampAndByteLeaveIt) {
  const ShadePalette green = Palette::monoRamp({0, 255, 0}), grey = GbcPalette::DMG_SHADES;
  struct Case {
    const char* mode;
    std::string palette;
    uint8_t byte;
    ShadePalette shown;
  };
  // The byte holds two bits for each shade, lowest first: 0xE4 maps 0, 1, 2, 3 to themselves, 0xF9
  // to 1, 2, 3, 3 and 0x1B to 3, 2, 1, 0. An unknown mode acts like gbc, and an unknown palette id
  // leaves the sheet's own colours.
  for (const Case& each :
       {Case{"gbc", "", 0xE4, WARM}, Case{"nonsense", "p:none", 0xF9, {WARM[1], WARM[2], WARM[3], WARM[3]}},
        Case{"classic", "", 0xE4, grey}, Case{"dmg", "", 0x1B, {grey[3], grey[2], grey[1], grey[0]}},
        Case{"gbc", Palette::monoId({0, 255, 0}), 0xE4, green}}) {
    GbcPalette::applyOptions(Table::make({{"color"_n, each.mode}, {"palette"_n, each.palette}}));
    GbcPalette::setBgp(each.byte);
    EXPECT_EQ(drawnWith(WARM), each.shown) << each.mode;
    EXPECT_EQ(GbcPalette::color(WARM, 1), each.shown[1]);
  }
}

TEST_F(Gen2Colors, AnInnerPaletteGivesTheOuterOneBack) {
  EXPECT_EQ(drawn(GbcPalette::DMG_SHADES,
                  [](auto draw) {
                    // The inner scope ends before anything is drawn, so its destructor must
                    // restore WARM rather than clear the palette.
                    const GbcPalette::With outer(WARM);
                    { const GbcPalette::With inner(COLD); }
                    draw();
                  }),
            WARM);
}

TEST_F(Gen2Colors, TheCycleGoesRoundAndDropsTheRamp) {
  GbcPalette::applyOptions(Table::make({{"color"_n, "custom"}, {"palette"_n, Palette::monoId({9, 9, 200})}}));
  EXPECT_EQ(GbcPalette::cycle(), "dmg");
  EXPECT_FALSE(GbcPalette::customRamp() || GbcPalette::presentColors());
  EXPECT_EQ(GbcPalette::cycle(-2), "classic");
  EXPECT_EQ(GbcPalette::presentColors(), GbcPalette::CLASSIC_SHADES);
  EXPECT_EQ(GbcPalette::cycle(), "gbc");
}

TEST_F(Gen2Colors, AByteRecoloursAFinishedPictureByItsEarliestPalette) {
  const ShadePalette backgrounds[] = {WARM, COLD};
  // Under 0x1B, COLD[0] becomes COLD[3] and WARM[3] becomes WARM[0]. The second colour is in both
  // lists and could become WARM[1] or COLD[1]; the earlier list wins. The last is in neither and
  // stays.
  const ShadePalette finished{COLD[0], COLD[2], WARM[3], Rgb{1, 200, 3}};
  EXPECT_EQ(drawn(finished,
                  [&](auto draw) {
                    EXPECT_EQ(GbcPalette::useRemap(backgrounds, 0x1B, {}), 1);
                    draw();
                  }),
            (ShadePalette{COLD[3], WARM[1], WARM[0], finished[3]}));
  EXPECT_FALSE(GbcPalette::useRemap({}, 0x1B, {}));

  std::vector<ShadePalette> nine(9);
  // The 36 reds all differ and end at 7 * 35 = 245, inside a byte, so only the table's limit of 32
  // can lower the count.
  for (int i = 0; i < 36; i++) nine[i / 4][i % 4] = {uint8_t(7 * i), 0, 0};
  const auto full = GbcPalette::remapTable(nine, 0x1B, nine);
  EXPECT_EQ(full.count, 32);
  EXPECT_EQ(full.ambiguous, 0);
}

}  // namespace
}  // namespace kirvane
