/*
 * Follows a sprite from its definition and pose to the pixels and redraw marks it leaves. A pose
 * selects a frame and whether it is mirrored, the anchor places it, and the mode, pass and sheet
 * number decide its colours. Scripts see the same sprite through its face table, where a mod may
 * replace methods that drawing then uses. PaletteFX's mode, pass and darkness are shared and are
 * read when drawing, not when the sprite is made.
 */
#include "render/SpriteRenderer.h"

#include "support/RenderTest.h"

namespace kirvane {
namespace {

using enum Direction;
using Frame = SpriteRenderer::Frame;

class Sprites : public RenderTest {
 protected:
  // In every frame the first four columns have the four shades, and the rest is black.
  Sprites() {
    // The sheet is six frames of 16 by 16 pixels, one above the other.
    put("sheet.png", painted(16, 96, [](int x, int) { return gray(std::min(x, 3)); }));
    ship("palettes_gbc", "world = {spriteAssignment = {[0] = 0}, spritePalettes = {[0] = " + marked(20) + "}}");
  }
  static Table def(const std::string& fields) { return record(R"(image = "sheet.png", )" + fields); }
  static PixelData drawn(const SpriteRenderer& sprite, const Pose& pose = {}) {
    // A sprite stands four pixels above its cell, so y = 4 puts the frame's corner at the
    // picture's origin.
    return TestWindow::draw([&] { sprite.draw({0, 4}, {0, 0}, pose); }, {20, 20});
  }
};

TEST_F(Sprites, PickAndMirrorTheirFrame) {
  struct Case {
    const char* sheet;
    Pose pose;
    Frame expected;
  };
  // Frames run down, up, side, then the same three walking, and right is the side frame mirrored.
  // The alternate step mirrors walking up or down but not sideways. A sheet with too few frames
  // falls back to frame 0, and an override counts only if that frame exists, and then without
  // mirroring.
  const char *walker = "frames = 6, walker = true", *stander = "frames = 3";
  int row = 0;
  for (const Case& c :
       {Case{walker, {up}, {1, false}}, Case{walker, {right}, {2, true}}, Case{walker, {down, true}, {3, false}},
        Case{walker, {up, true, true}, {4, true}}, Case{walker, {left, true, true}, {5, false}},
        Case{walker, {down, false, true}, {0, false}}, Case{stander, {down, true, true}, {0, true}},
        Case{"frames = 2", {right}, {0, true}}, Case{"frames = 0.5", {right}, {0, false}},
        Case{"", {.forceFlip = true}, {0, true}}, Case{walker, {.facing = right, .frameOverride = 4}, {4, false}},
        Case{walker, {.facing = right, .frameOverride = 6}, {2, true}}})
    EXPECT_EQ(SpriteRenderer(def(c.sheet), "").frameOf(c.pose), c.expected) << "row " << row++;
}

TEST_F(Sprites, StandWithTheirAnchorOnTheCell) {
  // A width given as text is ignored, so the frame stays 16 wide. 32.5 - 0.75 is 31.75, floored to
  // 31.
  EXPECT_EQ(SpriteRenderer(def(R"(frameWidth = "32")"), "").getScreenOrigin({32.5, 16}, {0.75, 0}), (Point{31, 12}));
  EXPECT_EQ(SpriteRenderer(def("frameWidth = 32, frameHeight = 32"), "").getScreenOrigin({}, {}), (Point{-8, -20}));
  // The difference is floored before the anchor's fraction comes in.
  EXPECT_EQ(SpriteRenderer(def("anchorX = 7.5"), "").getScreenOrigin({0.75, 0}, {}).x, 0);
}

TEST_F(Sprites, CoverTheSamePlaceMirroredAndLeaveTheirFeetOut) {
  const PixelData picture = drawn(SpriteRenderer(def("frames = 6"), ""), {.facing = right, .topHalf = true});
  EXPECT_EQ(picture.at(0, 7), gray(3));
  // Object colours are not the sheet's shades: shade 0 is clear, 1 shows as gray 0, 2 as gray 1
  // and 3 as gray 3. Mirrored, column 14 is the sheet's column 1.
  EXPECT_EQ(picture.at(14, 7), gray(0));
  EXPECT_EQ(picture.at(15, 7), CLEAR);
  EXPECT_EQ(picture.at(0, 8), CLEAR);
}

TEST_F(Sprites, GoByAModsGeometryAndTiles) {
  const SpriteRenderer sprite(def("frames = 6"), "");
  // The mod keeps the old method and shifts its result by 2, so the sheet's column 1 shows up at x
  // = 3. Its frame numbers also reach getPoseGeometry, where up is 1 + 10 = 11.
  Function::compile(R"(local sprite = ...
    local origin = sprite.getScreenOrigin
    function sprite:getScreenOrigin(...) local x, y = origin(self, ...) return x + 2, y end
    function sprite:getFrameGeometry(frame) return {frame = frame + 10} end
    function sprite:drawTile(path, x, y, flip, quad) self.tile = path .. x .. quad.w end)",
                    "=mod")({sprite.face()});
  EXPECT_EQ(drawn(sprite).at(3, 0), gray(0));
  EXPECT_EQ(Table(sprite.face().call("getPoseGeometry"_n, {"up"})[0]).get("frame"_n).integer(), 11);
  sprite.drawTile("rod", {5, 0}, false, Rect{0, 0, 8, 8});
  EXPECT_EQ(sprite.face().get("tile"_n).text(), "rod58");
}

TEST_F(Sprites, WearTheColoursOfTheMode) {
  struct Case {
    const char *mode, *fields;
    Pass pass;
    Pixel lightest, dark;
    size_t redraws, trueColorRects;
  };
  const char* listed = R"(source = "[0]")";
  // Column 0 is the lightest shade and column 2 the dark one. In ogoxa the world pass colours the
  // sprite and queues a redraw. In oxapp a listed sheet takes its palette, an unlisted one keeps
  // its raw grays, and trueColor overrides the listing and marks its rectangle.
  for (const Case& c : {Case{"gbc", listed, Pass::world, CLEAR, gray(1), 0, 0},
                        Case{"gbc", "trueColor = true", Pass::world, CLEAR, gray(1), 0, 0},
                        Case{"ogoxa", listed, Pass::world, CLEAR, pixelOf(PaletteFX::GBC_OBJ[2]), 1, 0},
                        Case{"ogoxa", listed, Pass::none, CLEAR, gray(1), 0, 0},
                        Case{"oxapp", listed, Pass::world, CLEAR, markedPixel(20, 2), 0, 0},
                        Case{"oxapp", "", Pass::world, gray(0), gray(2), 0, 0},
                        Case{"oxapp", R"(source = "[0]", trueColor = true)", Pass::world, gray(0), gray(2), 0, 1}}) {
    SCOPED_TRACE(std::string(c.mode) + " " + c.fields);
    const SpriteRenderer sprite(def(c.fields), "");
    // The rows share one queue, so it is emptied before each count.
    PaletteFX::clearSpriteRedraws();
    PaletteFX::setMode(c.mode);
    PaletteFX::setPass(c.pass);
    const PixelData picture = drawn(sprite);
    EXPECT_EQ(picture.at(0, 0), c.lightest);
    EXPECT_EQ(picture.at(2, 0), c.dark);
    EXPECT_EQ(PaletteFX::spriteRedraws().size(), c.redraws);
    EXPECT_EQ(PaletteFX::trueColorRects(Pass::world).size(), c.trueColorRects);
  }
}

TEST_F(Sprites, FollowTheDarkWithoutBeingMadeAgain) {
  PaletteFX::setMode("oxapp");
  const SpriteRenderer sprite(def(R"(source = "[0]")"), "");
  const Image lit = sprite.resolveImage();
  PaletteFX::setDarkWorld(true);
  // Darkness moves shade 1 to entry 3 of the same palette.
  EXPECT_EQ(drawn(sprite).at(1, 0), markedPixel(20, 3));
  PaletteFX::setDarkWorld(false);
  // Back in the light the very same image returns, not an equal copy.
  EXPECT_EQ(sprite.resolveImage(), lit);
}

TEST_F(Sprites, QueueAMirroredTileByItsRightEdge) {
  put("rod.png", PixelData(12, 8, gray(2)));
  PaletteFX::setMode("ogoxa");
  PaletteFX::setPass(Pass::world);
  const PixelData picture = TestWindow::draw([&] { SpriteRenderer(def(""), "").drawTile("rod.png", {4, 0}, true); });
  EXPECT_EQ(picture.at(4, 0), pixelOf(PaletteFX::GBC_OBJ[2]));
  EXPECT_EQ(picture.at(16, 0), CLEAR);
  ASSERT_EQ(PaletteFX::spriteRedraws().size(), 1u);
  // Mirrored by a scale of -1, the tile extends leftwards from its x. Hence 4 + 12 = 16, the right
  // edge, though it covers columns 4 to 15.
  EXPECT_EQ(PaletteFX::spriteRedraws()[0].x, 16);
  EXPECT_EQ(PaletteFX::spriteRedraws()[0].scaleX, -1);
}

TEST_F(Sprites, TellPipelinesTheSameGeometry) {
  const SpriteRenderer sprite(def("frames = 6, walker = true"), "");
  const Table pose(sprite.face().call("getPoseGeometry"_n, {"right", 1, false})[0]);
  // Walking right is frame 5, and 5 * 16 = 80. The number 1 passes for walking because scripts
  // count it as true.
  EXPECT_EQ(pose.get("y"_n).integer(), 80);
  EXPECT_TRUE(pose.get("mirror"_n).isTrue());
  // Scripts may ask for any number: it is cut to a whole one and held within 0 to 5, even where it
  // would not fit an integer. Text counts as 0, even if it reads as a number.
  for (const auto& [asked, frame] : std::vector<std::pair<Value, int>>{{-3, 0}, {1e30, 5}, {2.7, 2}, {"2", 0}})
    EXPECT_EQ(Table(sprite.face().call("getFrameGeometry"_n, {asked})[0]).get("frame"_n).integer(), frame);
}

TEST_F(Sprites, LendPipelinesTheirPicturesForAsLongAsTheyLast) {
  const SpriteRenderer sprite(def(""), "");
  const auto resolved = [&] { return Table(sprite.face().call("resolveImage"_n, {})[0]); };
  const Table grey = resolved(), plain = sprite.face().table("image"_n);
  EXPECT_TRUE(resolved().is(grey)) << "pipelines keep what they make of a picture by its handle";
  PaletteFX::setMode("ogoxa");
  EXPECT_FALSE(resolved().is(grey));
  EXPECT_EQ(plain.call("getDimensions"_n, {})[1].integer(), 96);

  const PixelData picture = TestWindow::draw([&] {
    // The cut-out is columns 2 and 3 of the sheet. Mirrored at x = 8, column 3 comes first, so
    // gray 3 precedes the gray 1 of shade 2.
    sprite.face().call("drawTile"_n, {"sheet.png", 8, 0, true, record("x = 2, y = 0, w = 2, h = 8")});
  });
  EXPECT_EQ(picture.at(8, 7), gray(3));
  EXPECT_EQ(picture.at(9, 7), gray(1));
  EXPECT_EQ(picture.at(10, 7), CLEAR);

  Assets::releaseSession();
  // The script still holds its handle, but the picture ended with the session, so using it must
  // raise an error.
  EXPECT_THROW(plain.call("getWidth"_n, {}), Error);
}

}  // namespace
}  // namespace kirvane
