/*
 * Checks the tile renderer by drawing small maps off screen and comparing single pixels. The
 * fixture paints an atlas whose colours name their tiles, builds maps from Lua text and ticks the
 * animation clock by hand; a test then makes a TileRenderer, draws it into a 64 by 64 picture and
 * reads a few points. The clock, its gates, the void fill and the palette mode are static and not
 * part of a renderer, so a test of moving tiles first brings the clock to a known step.
 */
#include "render/tiles/TileAnimation.h"
#include "support/RenderTest.h"

namespace kirvane {
namespace {

constexpr Size VIEW{64, 64};
constexpr int WATER = 0x14, FLOWER = 0x03;

// The top row of each tile has one black pixel, at its left. The rest has the tile's number for its green, and is shade
// 2 but for the last row, which is white.
constexpr Pixel bodyOf(int tile) {
  return {85, static_cast<uint8_t>(tile), 85};
}
// The atlas is sixteen tiles wide, so pixel (17, 9) belongs to tile 1 * 16 + 2 = 18. At 128 by 48
// its last tile is 95.
Pixel atlasPixel(int x, int y) {
  if (y % 8 == 7) return gray(0);
  return x % 8 == 0 && y % 8 == 0 ? gray(3) : bodyOf(y / 8 * 16 + x / 8);
}

class Tiles : public RenderTest {
 protected:
  // Block n is all tile n; block 1 counts its cells instead.
  Tiles() {
    put("atlas.png", painted(128, 48, atlasPixel));
    for (const int frame : {1, 2, 3})
      put(formatText("assets/generated/tilesets/flower%d.png", frame), PixelData(8, 8, gray(frame)));
    put("assets/generated/tilesets/spinners.png", painted(32, 8, [](int x, int) { return bodyOf(200 + x / 8); }));
    ship("palettes_gbc",
         "world = {tileGroups = {TEST = {[2] = 1, [3] = 2, [0x14] = 3, [0x37] = 4}}, groupColors = {TEST = " +
             markedGroups(10) + "}}");
  }
  // The tileset text lands inside the same table as the image, so it can add fields such as id or
  // animation; without an id, TEST is filled in.
  static TileMap mapOf(const std::string& def, const std::string& tileset = "", const std::string& id = "HERE") {
    TileMap map{id, record(def), record(R"(image = "atlas.png", blocks = {}, )" + tileset)};
    if (map.tileset.get("id"_n).absent()) map.tileset.set("id"_n, "TEST");
    for (int block = 0; block < 100; ++block) {
      Table cells = Table::make();
      // Block 29 is an exception too: it holds 0x37, which the palette table above knows.
      for (int cell = 0; cell < 16; ++cell) cells.append(block == 1 ? cell : block == 29 ? 0x37 : block);
      map.tileset.table("blocks"_n).append(cells);
    }
    return map;
  }
  static TileMap oneBlock(int block, const std::string& tileset = "", const std::string& id = "HERE") {
    return mapOf(formatText(R"(tileset = "OVERWORLD", width = 1, height = 1, blocks = {%d})", block), tileset, id);
  }
  static PixelData drawn(TileRenderer& tiles, Point camera = {}) {
    return TestWindow::draw([&] { tiles.draw(camera, VIEW); }, VIEW);
  }
  static PixelData withBorder(TileRenderer& tiles, Point camera) {
    return TestWindow::draw(
        [&] {
          tiles.drawBorderFill(camera, VIEW);
          tiles.draw(camera, VIEW);
        },
        VIEW);
  }
  static void advance(int steps) {
    while (steps-- > 0) TileAnimation::tick(1 / 60.0);
  }
  // Goes to the next multiple of 160 steps, the length of the water's eight shifts of twenty. At
  // step 170 it advances 150; at step 160 it advances a full 160.
  static void startCycle() { advance(static_cast<int>(160 - TileAnimation::animFrame() % 160)); }
  // Tells how far a tile is shifted by where its black pixel went. The point must be the tile's
  // top left corner; -1 means that no black was found.
  static int blackColumn(const PixelData& picture, int x, int y) {
    for (int shift = 0; shift < 8; ++shift)
      if (picture.at(x + shift, y) == gray(3)) return shift;
    return -1;
  }
  const Table data = Table::make();
};

TEST_F(Tiles, LieWhereTheFlooredCameraPutsThemAndLeaveGapsForWhatIsMissing) {
  TileRenderer tiles(mapOf("width = 2, height = 2, blocks = {1, 2, 99, 500}"), data);
  // The camera floors to (-4, 8), so the map starts at column 4; cutting off the fraction would
  // start it at 3. Point (13, 1) is map pixel (9, 9), which is cell 1 * 4 + 1 = 5 of block 1.
  const PixelData picture = drawn(tiles, {-3.5, 8.9});
  EXPECT_EQ(picture.at(3, 0), CLEAR);
  EXPECT_EQ(picture.at(4, 0), gray(3));
  EXPECT_EQ(picture.at(13, 1), bodyOf(5));
  EXPECT_EQ(picture.at(37, 1), bodyOf(2));
  // Block 99 exists, but its tile lies past the atlas's last, 95. Block 500 isn't in the tileset.
  EXPECT_EQ(picture.at(5, 25), CLEAR);
  EXPECT_EQ(picture.at(37, 25), CLEAR);
}

TEST_F(Tiles, AreGatheredAgainOnlyBeyondTheMarginOrAfterARebuild) {
  const TileMap map = mapOf("width = 20, height = 1, blocks = {}");
  const auto pave = [&](int block) {
    for (int at = 1; at <= 20; ++at) map.def.table("blocks"_n).set(at, block);
  };
  TileRenderer tiles(map, data);
  pave(4);
  drawn(tiles, {200, 0});
  pave(5);
  // The cells gathered at camera 200 still serve 64 pixels to either side, at 264 and 136, so the
  // old block shows. 272 is too far and reads the table again.
  EXPECT_EQ(drawn(tiles, {264, 0}).at(63, 1), bodyOf(4));
  EXPECT_EQ(drawn(tiles, {136, 0}).at(1, 1), bodyOf(4));
  EXPECT_EQ(drawn(tiles, {272, 0}).at(63, 1), bodyOf(5));
  pave(6);
  tiles.face().call("rebuild"_n, {});
  EXPECT_EQ(drawn(tiles, {272, 0}).at(63, 1), bodyOf(6));
  EXPECT_EQ(drawn(tiles, {1e12, -1e12}).at(1, 1), CLEAR);
}

TEST_F(Tiles, CountSixtyStepsASecondAndNoMoreThanAQuarterAtOnce) {
  const auto stepsIn = [](std::initializer_list<double> frames) {
    const int64_t before = TileAnimation::animFrame();
    for (const double seconds : frames) TileAnimation::tick(seconds);
    return TileAnimation::animFrame() - before;
  };
  // A long frame is cut to a quarter of a second, 60 / 4 = 15 steps.
  EXPECT_EQ(stepsIn({1.0}), 15);
  EXPECT_EQ(stepsIn({1 / 120.0, 1 / 120.0}), 1);
  // Negative and NaN times add nothing and keep the remainder, so the three frames of 1/180 still
  // make one step.
  EXPECT_EQ(stepsIn({1 / 180.0, 1 / 180.0, -5, NAN, 1 / 180.0}), 1);
}

TEST_F(Tiles, RockTheWaterInStepWithTheSeaAndSwayTheFlowers) {
  TileRenderer::setVoidFill("water");
  TileRenderer tiles(
      mapOf(formatText(R"(tileset = "OVERWORLD", width = 2, height = 1, blocks = {%d, %d})", WATER, FLOWER),
            R"(animation = "TILEANIM_WATER_FLOWER")"),
      data);
  startCycle();
  // Each pair lasts twenty steps. The water comes round after eight pairs and the flower after
  // four (1, 2, 3, 1), so the ninth equals the first. Shift 7 is one pixel to the left, wrapped
  // round.
  for (const auto& [shift, flower] :
       {std::pair{1, 1}, {2, 2}, {3, 3}, {2, 1}, {1, 1}, {0, 2}, {7, 3}, {0, 1}, {1, 1}}) {
    const PixelData picture = withBorder(tiles, {-11, 0});
    EXPECT_EQ(blackColumn(picture, 11, 0), shift);
    // This tile is in the void, at map x 3 - 11 = -8 and below the map's 32 rows. Another shift
    // here would show a seam at the shore.
    EXPECT_EQ(blackColumn(picture, 3, 40), shift);
    EXPECT_EQ(picture.at(44, 1), gray(flower));
    advance(20);
  }
}

TEST_F(Tiles, AnimateByTheFirstSoundDeclaration) {
  struct Case {
    std::string declarations;
    int shift;
  };
  const std::string sound = R"({tile = 0x14, kind = "hshift", offsets = {5}})";
  // An empty list leaves the water still despite the named animation. An unknown kind, empty
  // offsets or a lost image hand over to the next declaration. Period 0 still reaches the second
  // offset by step 25, and an offset of 99 isn't wrapped to 3 but leaves the tile unshifted.
  for (const Case& c : {
           Case{"", 0},
           Case{sound + R"(, {tiles = {0x14}, kind = "hshift", offsets = {6}})", 5},
           Case{R"({tile = 0x14, kind = "wobble"}, {tile = 0x14, kind = "hshift", offsets = {}},)" + sound, 5},
           Case{R"({tile = 0x14, kind = "frames", images = {"missing.png"}, sequence = {1}},)" + sound, 5},
           Case{R"({tile = 0x14, kind = "hshift", offsets = {4, 6}, period = 0})", 6},
           Case{R"({tile = 0x14, kind = "hshift", offsets = {99}})", 0},
           Case{R"({tile = 999, kind = "hshift", offsets = {4}})", 0},
       }) {
    TileRenderer tiles(oneBlock(WATER, R"(animation = "TILEANIM_WATER", animatedTiles = {)" + c.declarations + "}"),
                       data);
    startCycle();
    advance(25);
    EXPECT_EQ(blackColumn(drawn(tiles), 0, 0), c.shift) << c.declarations;
  }
}

TEST_F(Tiles, BlurTheArrowsWhileTheGateIsOpen) {
  TileRenderer tiles(oneBlock(0x3D, R"(id = "GYM")"), data);
  const auto blurred = [&] { return drawn(tiles).at(1, 1) == bodyOf(203); };
  startCycle();
  EXPECT_FALSE(blurred());
  TileAnimation::setSpinning(true);
  EXPECT_TRUE(blurred());
  // One call to setSpinning has worn off eight steps later. The gate registered next blurs at this
  // same step, so the cycle isn't what stopped it.
  advance(8);
  EXPECT_FALSE(blurred());
  TileAnimation::registerGate("spinning", [] { return true; });
  EXPECT_TRUE(blurred());
  TileAnimation::registerGate("spinning", []() -> bool { throw Error("broken"); });
  EXPECT_FALSE(blurred());

  TileAnimation::registerGate("spinning", [] { return true; });
  TileAnimation::registerGate("tide", [] { return false; });
  // Releasing the session drops both registered gates, which turns both answers round: spinning is
  // closed again, while a name without a gate counts as open.
  Assets::releaseSession();
  EXPECT_FALSE(TileAnimation::gateOpen("spinning"));
  EXPECT_TRUE(TileAnimation::gateOpen("tide"));
}

TEST_F(Tiles, FillTheVoidAsThePlayerChoseOnlyOutdoors) {
  TileRenderer outdoors(oneBlock(2), data);
  // Block 1 has numbered cells, to show which one lands where. Screen (1, 1) is map (-39, -15),
  // which wraps to (25, 17) in the block: cell 2 * 4 + 3 = 11.
  TileRenderer indoors(mapOf("width = 1, height = 1, blocks = {2}, borderBlock = 1"), data);
  for (const auto& [label, expected] :
       {std::pair{"WATER", bodyOf(WATER)}, {"BLACK", gray(3)}, {"TREES", bodyOf(0x0F)}}) {
    EXPECT_EQ(TileRenderer::voidFillLabel(TileRenderer::cycleVoidFill()), label);
    EXPECT_EQ(withBorder(outdoors, {-40, -16}).at(1, 1), expected);
    // On the map's own grid: the last column and the third row of the block.
    EXPECT_EQ(withBorder(indoors, {-40, -16}).at(1, 1), bodyOf(11));
  }
  TileRenderer bare(mapOf("width = 1, height = 1, blocks = {2}"), data);
  EXPECT_EQ(withBorder(bare, {-40, -16}).at(1, 1), CLEAR);
}

TEST_F(Tiles, TakeTheColoursOfTheirGroupsInAdvanced) {
  PaletteFX::setMode("oxapp");
  TileRenderer::setVoidFill("water");
  const TileMap map =
      mapOf(formatText(R"(tileset = "OVERWORLD", width = 2, height = 2, blocks = {2, 29, %d, 9})", FLOWER),
            R"(animation = "TILEANIM_WATER_FLOWER")", "TESSOCH_DINER");
  TileRenderer tiles(map, data);
  startCycle();
  const PixelData picture = withBorder(tiles, {0, -8});
  EXPECT_EQ(picture.at(1, 1), markedPixel(13, 2)) << "the sea";
  EXPECT_EQ(picture.at(1, 9), markedPixel(11, 2));
  EXPECT_EQ(picture.at(33, 9), markedPixel(14, 2));
  EXPECT_EQ(picture.at(41, 17), markedPixel(15, 2)) << "the same tile under its alias";
  EXPECT_EQ(picture.at(1, 41), markedPixel(12, 1)) << "a flower";
  EXPECT_EQ(picture.at(33, 41), markedPixel(17, 2)) << "a tile that the table lacks";

  PaletteFX::setDarkWorld(true);
  TileRenderer dark(map, data), unknown(oneBlock(2, R"(id = "MODDED")"), data);
  // In the dark, tile 2 keeps its mark 11 but goes from shade 2 to 3.
  EXPECT_EQ(drawn(dark).at(1, 1), markedPixel(11, 3));
  EXPECT_FALSE(unknown.baked());
  EXPECT_EQ(drawn(unknown).at(1, 1), bodyOf(2));
}

TEST_F(Tiles, CoverFeetWithAllButTheirLightestShade) {
  for (const auto& [mode, covered] : {std::pair{"gbc", bodyOf(2)}, {"oxapp", markedPixel(11, 2)}}) {
    PaletteFX::setMode(mode);
    TileRenderer tiles(oneBlock(2), data);
    // Cell 1 spans map columns 16 to 31, on screen 12 to 27, and its bottom half is rows 8 to 15.
    // Row 15 is the tile's white row, so it stays clear.
    const PixelData picture = TestWindow::draw([&] { tiles.drawCellBottom(1, 0, {4, 0}); }, VIEW);
    EXPECT_EQ(picture.at(13, 7), CLEAR);
    EXPECT_EQ(picture.at(11, 9), CLEAR);
    EXPECT_EQ(picture.at(13, 9), covered);
    EXPECT_EQ(picture.at(27, 9), covered);
    EXPECT_EQ(picture.at(13, 15), CLEAR);
  }
}

TEST_F(Tiles, ReportFullColourArtWithItsRingOnlyUnderThePlayer) {
  PaletteFX::setPass(Pass::world);
  TileRenderer tiles(oneBlock(2, "trueColor = true"), data);
  TestWindow::draw([&] {
    tiles.drawMapOnly({5.5, 0}, VIEW);
    tiles.draw({5.5, 0}, VIEW);
  });
  const PaletteZones& marks = PaletteFX::trueColorRects(Pass::world);
  ASSERT_EQ(marks.size(), 2u);
  // The camera floors to 5, so the map alone starts at -5. The second mark has 96 pixels more on
  // both sides: -5 - 96 = -101 and 32 + 2 * 96 = 224.
  EXPECT_EQ(std::pair(marks[0].x, marks[0].width), std::pair(-5.0, 32.0));
  EXPECT_EQ(std::pair(marks[1].x, marks[1].width), std::pair(-101.0, 224.0));
}

TEST_F(Tiles, MayBeRebuiltByTheGateThatTheyAsk) {
  TileRenderer tiles(oneBlock(0x20, R"(id = "FACILITY")"), {});
  // The gate rebuilds the renderer that is asking it, so a draw must not hold on to cells from
  // before the question.
  TileAnimation::registerGate("spinning", [&] { return tiles.rebuild(), true; });
  for (int frame = 0; frame < 2; ++frame) EXPECT_EQ(drawn(tiles).at(1, 1), bodyOf(200));
}

TEST_F(Tiles, DrawWhatThereIsOfAMapWithWildNumbers) {
  // With sizes at the largest int, a width in pixels or a count of blocks would overflow an int.
  // The second block and the border name a block that doesn't exist and leave gaps.
  TileRenderer tiles(mapOf("width = 2147483647, height = 2147483647, borderBlock = 2147483647,"
                           "blocks = {2, 2147483647}"),
                     {});
  const PixelData picture = withBorder(tiles, {});
  EXPECT_EQ(picture.at(1, 1), bodyOf(2));
  EXPECT_EQ(picture.at(33, 1), CLEAR);
}

}  // namespace
}  // namespace kirvane
