/*
 * Checks the arithmetic that places the interface and the world in a window, and the life of the
 * canvases they are drawn on. The first tests set a window size, a zoom and flags and compare the
 * resulting rectangles, mostly without drawing. The Canvases tests replace the surface maker with
 * one that counts requests and refuses wide ones, to show when the renderer makes, reuses, gives
 * up or frees a canvas. Zoom, tilt and window size are shared state which the fixture resets.
 */
#include "DisplayTest.h"
#include "display/Camera.h"
#include "display/DisplayOptions.h"
#include "display/Playfield.h"
#include "display/Tilt.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

using Scales = DisplayTest;

TEST_F(Scales, FitTheWindowInWholePixels) {
  // The fit is the largest whole scale: 1080 / 144 = 7.5 gives 7, and the picture is centred,
  // (1920 - 1120) / 2 = 400. The world shows 1920 / 7 = 274.3 units, rounded up to the even 276.
  // Zoom steps change the world's scale, going on to fractions below 1, so the small window at -3
  // shows four times as much. The fit does not drop below 1, hence the negative corner in the last
  // case.
  const struct {
    Size window, surface;
    int zoom, fit;
    Size world;
    Rect letterbox;
  } cases[] = {{{1920, 1080}, {160, 144}, 0, 7, {276, 156}, {400, 36, 1120, 1008}},
               {{1920, 1080}, {304, 144}, 0, 6, {320, 180}, {48, 108, 1824, 864}},
               {{801, 601}, {160, 144}, -3, 4, {802, 602}, {80, 12, 640, 576}},
               {{160, 144}, {160, 144}, -3, 1, {640, 576}, {0, 0, 160, 144}},
               {{100, 100}, {160, 144}, 0, 1, {100, 100}, {-30, -22, 160, 144}}};
  for (const auto& c : cases) {
    TestWindow::resize(c.window);
    renderer.setUISize(c.surface.width, c.surface.height);
    Zoom::offset = c.zoom;
    EXPECT_EQ(renderer.fitScale(), c.fit);
    EXPECT_EQ(renderer.worldViewSize(), c.world);
    EXPECT_EQ(renderer.frameRects().letterbox.rect, c.letterbox);
  }
}

TEST_F(Scales, OfTheInterfaceFollowTheZoomOnlyOverAWorld) {
  // Held over a world, the interface shrinks with the zoom, from 7 to 6 at -1, but stops at 4 and
  // does not grow beyond the fit. uiFill allows a fraction, 1080 / 144 = 7.5. In a window smaller
  // than the interface, the scale drops to 0.5.
  const struct {
    Size window;
    int zoom;
    FrameFlags flags;
    Rect expected;
  } cases[] = {{{1920, 1080}, -1, {.uiWorldHold = true}, {480, 108, 960, 864}},
               {{1920, 1080}, -6, {.uiWorldHold = true}, {640, 252, 640, 576}},
               {{1920, 1080}, 3, {.uiWorldHold = true}, {400, 36, 1120, 1008}},
               {{1920, 1080}, -3, {}, {400, 36, 1120, 1008}},
               {{1920, 1080}, -3, {.uiWorldHold = true, .uiCentered = true}, {400, 36, 1120, 1008}},
               {{1920, 1080}, 0, {.uiFill = true}, {360, 0, 1200, 1080}},
               {{80, 100}, 0, {}, {0, 14, 80, 72}}};
  for (const auto& c : cases) {
    TestWindow::resize(c.window);
    Zoom::offset = c.zoom;
    renderer.setFlags(c.flags);
    EXPECT_EQ(renderer.frameRects().ui.rect, c.expected);
  }
}

TEST_F(Scales, OfALockedPhoneHoldTheWorldToThePicture) {
  pretendPhone();
  // 1080 / 160 = 6.75 gives a scale of 6 real pixels, so the world shows 1080 / 6 by 2400 / 6. The
  // product with the density below confirms that the scale counts pixels, not units.
  EXPECT_EQ(renderer.worldViewSize(), (Size{180, 400}));
  EXPECT_DOUBLE_EQ(renderer.drawScale().y * renderer.frameRects().dpi.y, 6);
  const TempVariable mobile("OSTREVAN_FORCE_MOBILE", "1");
  // The lock holds the world to 160 by 144 and keeps uiFill from using 6.75.
  FaithfulRes::apply(1);
  renderer.setFlags({.uiFill = true});
  EXPECT_EQ(renderer.worldViewSize(), (Size{160, 144}));
  EXPECT_EQ(renderer.frameRects().ui.scale, 6);
}

TEST_F(Scales, LiftThePictureAndLetTheWorldReachTheBottom) {
  ScreenPosition::setMode("top");
  const PixelData picture = compose({.window = {320, 601}, .world = [] {}});
  EXPECT_EQ(geometry.rects.letterbox.rect, (Rect{0, 0, 320, 288}));
  // The picture ends at row 288, but the empty world's white fills every pixel of the window,
  // including its odd last row.
  EXPECT_EQ(countOf(picture, SEEN_WHITE), 320 * 601);
  Playfield::setSkinViewport([](Size) { return Playfield::Cutout{{0, 100, 320, 400}}; });
  // Inside a skin's cutout the picture is centred in spite of the "top" mode: 100 + (400 - 288) /
  // 2 = 156.
  EXPECT_EQ(renderer.frameRects().letterbox.rect, (Rect{0, 156, 320, 288}));
}

TEST_F(Scales, RiseUntilEveryCanvasFitsTheGraphicsCard) {
  const WorldLayout::Room large{{{3840, 2160}, {3840, 2160}}, CLASSIC_SCREEN, 15},
      small{{{160, 144}, {160, 144}}, CLASSIC_SCREEN, 1};
  // From a fit of 15 this asks for scale 1, which a flat world gets. A tilted one needs larger
  // canvases, so its scale rises as the card's limit falls.
  Zoom::offset = -14;
  EXPECT_EQ(WorldLayout::wanted(large, 16384).scale, 1);
  tiltTo(3);
  for (const auto& [largestSide, scale] : {std::pair{16384, 2}, {4096, 3}, {2048, 6}}) {
    const WorldLayout layout = WorldLayout::wanted(large, largestSide);
    EXPECT_EQ(layout.scale, scale);
    EXPECT_LE(layout.uprightSize().width, std::min(largestSide, 8192));
  }
  // The small room would want far less than 0.5 at this zoom, so here too the limit raises the
  // scale. At 256 the tilt itself is given up.
  EXPECT_EQ(WorldLayout::wanted(small, 1200).scale, 0.5);
  EXPECT_FALSE(WorldLayout::wanted(small, 256).tilted);
}

TEST(Camera, KeepsThePlayerAtTheSamePointOfAnyView) {
  Camera camera;
  camera.follow({100, 80});
  // The offset in the classic view is 64 both ways. A view of 276 by 156 is 116 wider and 12
  // higher, so half of each is taken off as well: 36 - 58 = -22 and 16 - 6 = 10.
  EXPECT_EQ(camera, (Point{36, 16}));
  camera.follow({100, 80}, {276, 156});
  EXPECT_EQ(camera, (Point{-22, 10}));
}

// A graphics card with little room, which counts what it is asked for.
class Canvases : public DisplayTest {
 protected:
  // The base class makes canvases before this class's own members could exist, so the counter is
  // static. The body then sets it to 0, leaving out what the setup asked for.
  Canvases()
      : DisplayTest([](Size size, Filter filter) {
          asked++;
          if (size.width > 700) throw Error("out of memory");
          return Surface::inPixels(size, filter);
        }) {
    asked = 0;
  }
  static inline int asked = 0;
};

TEST_F(Canvases, AreMadeAnewOnlyForAnotherSize) {
  // Sizes are rounded down. A width below 160, one above 640 or one that is no number brings back
  // the classic 160 by 144, and the height given with it is dropped too.
  const std::pair<Point, Size> cases[] = {{{304, 144}, {304, 144}},
                                          {{304.9, 144}, {304, 144}},
                                          {{159, 144}, {160, 144}},
                                          {{640.5, 144}, {160, 144}},
                                          {{NAN, 200}, {160, 144}}};
  for (const auto& [wanted, expected] : cases) {
    renderer.setUISize(wanted.x, wanted.y);
    EXPECT_EQ(renderer.canvas().size(), expected);
  }
  // Five calls but two changes of size: to 304 by 144 and back.
  EXPECT_EQ(asked, 2);
  compose({.world = [] {}});
  compose({.world = [] {}});
  // The first frame with a world adds one canvas, and the second frame reuses it.
  EXPECT_EQ(asked, 3);
  const Canvas earlier = renderer.worldCanvas();
  Zoom::offset = 1;
  compose({.world = [] {}});
  // Another zoom needs another size, and the old canvas is freed even though this handle still
  // names it.
  EXPECT_FALSE(earlier);
}

TEST_F(Canvases, ThatAreRefusedLeaveAFlatWorldAtTheFitScale) {
  tiltTo(3);
  Zoom::offset = -1;
  const Frame frame{.world = [&] {
    EXPECT_FALSE(renderer.tilted());
    // The window is 480 by 288 with a fit of 2. Zoom -1 would show the world at 1, but after the
    // refusal it is flat and at the fit: 480 / 2 by 288 / 2.
    EXPECT_EQ(renderer.worldViewSize(), (Size{240, 144}));
    paint({10, 10, 1, 1}, {1, 0, 0});
  }};
  EXPECT_EQ(boundsOf(compose(frame), SEEN_RED), (Rect{20, 20, 2, 2}));
  asked = 0;
  compose(frame);
  // The refusal is remembered, so the card is not asked again in each frame. Another zoom, below,
  // lifts it.
  EXPECT_EQ(asked, 0);
  Zoom::offset = 2;
  EXPECT_TRUE(renderer.tilted());
}

TEST_F(Canvases, ThatAModStillHoldsRaiseOnceTheyAreFreed) {
  EXPECT_EQ(game.lua("kept = game.renderer.canvas return kept:getWidth()").integer(), 160);
  renderer.releaseCanvases();
  // The Lua handle does not keep its canvas alive. Using it directly or in a blit raises, while
  // setWorldOverride answers false.
  EXPECT_THROW(game.lua("return kept:getDimensions()"), Error);
  EXPECT_THROW(game.lua("game.renderer:blitCanvas(kept)"), Error);
  EXPECT_TRUE(game.lua("return game.renderer:setWorldOverride(kept)").isFalse());
  // Setting the size makes a new canvas even though the size is the one from before, and the
  // renderer's canvas field then gives the new one.
  renderer.setUISize(160, 144);
  EXPECT_EQ(game.lua("return game.renderer.canvas:getHeight()").integer(), 144);
}

}  // namespace
}  // namespace kirvane
