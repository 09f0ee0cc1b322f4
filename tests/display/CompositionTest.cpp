/*
 * Checks whole frames, pixel by pixel, as composed from a world and an interface canvas. Each test
 * describes a frame through callbacks that paint, mark or set renderer state, and then looks for
 * the bounds or counts of colours in the picture. Palette zones recolour by shade, so a test can
 * tell which list coloured a spot: under zone(), white becomes the given colour and black shows as
 * blue. In the usual 480 by 288 window the interface is doubled and starts at x = 80.
 */
#include "DisplayTest.h"
#include "display/CanvasHandle.h"
#include "display/DisplayOptions.h"
#include "display/Playfield.h"
#include "display/Tilt.h"
#include "host/Window.h"
#include "render/color/PaletteFX.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

constexpr Color RED{1, 0, 0}, GREEN{0, 1, 0};
constexpr Rect CLASSIC{0, 0, 160, 144}, EVERYWHERE{0, 0, 5000, 5000};
constexpr Pixel PAPER{155, 188, 15};  // in the mode "classic"

using Frames = DisplayTest;

TEST_F(Frames, ShowAllOfACanvasWithoutZonesAndOnlyWhatZonesCover) {
  for (const auto& none : {std::optional<PaletteZones>(), std::optional(PaletteZones())})
    EXPECT_EQ(boundsOf(compose({.zones = none}), SEEN_WHITE), (Rect{80, 0, 320, 288}));
  const PixelData picture =
      compose({.ui =
                   [] {
                     paint({8, 8, 1, 1}, BLACK);
                   },
               .zones = {{zone(SEEN_RED, {0, 0, 40, 40}), zone(SEEN_GREEN, {30, 30, 500, 20}), {{}, 0, 0, 2, 2}}}});
  EXPECT_EQ(boundsOf(picture, SEEN_RED), (Rect{80, 0, 80, 80}));
  EXPECT_EQ(boundsOf(picture, SEEN_GREEN), (Rect{140, 60, 260, 40}));
  EXPECT_EQ(boundsOf(picture, SEEN_BLUE), (Rect{96, 16, 2, 2}));
  EXPECT_EQ(boundsOf(picture, SEEN_WHITE), (Rect{80, 0, 4, 4}));
  EXPECT_EQ(picture.at(200, 200), SEEN_BLACK);
}

TEST_F(Frames, ColourTheWorldLikeTheInterfaceOnlyWhenItHasNoList) {
  // The world is now drawn one to one, while the interface stays doubled. A borrowed list keeps
  // the interface's scale but starts at the world's corner, which gives 320 by 288; the world's
  // own list is measured in its own pixels.
  Zoom::offset = -1;
  Frame frame{.world = [] {}, .zones = {{zone(SEEN_RED, CLASSIC)}}};
  EXPECT_EQ(boundsOf(compose(frame), SEEN_RED), (Rect{0, 0, 320, 288}));
  frame.worldZones = PaletteZones();
  // An empty list counts as a list: it stops the borrowing and leaves the world uncoloured.
  EXPECT_EQ(countOf(compose(frame), SEEN_WHITE), 480 * 288);
  frame.worldZones = {zone(SEEN_GREEN, CLASSIC)};
  EXPECT_EQ(boundsOf(compose(frame), SEEN_GREEN), CLASSIC);
}

TEST_F(Frames, KeepMarkedColoursOnlyInTheModeThatHonoursThem) {
  const auto marked = [](double x) {
    paint({x, 0, 4, 4}, GREEN);
    PaletteFX::markTrueColor(x, 0, 4, 4);
  };
  Frame frame{.world = [&] { marked(0); }, .ui = [&] { marked(100); }, .zones = {{zone(SEEN_RED, CLASSIC)}}};
  EXPECT_EQ(countOf(compose(frame), SEEN_GREEN), 0);
  PaletteFX::setMode("oxapp");
  // Just the interface's mark counts here, at 80 + 100 * 2 = 280. Marks in the world need the
  // world to have a list of its own, as the next frame shows.
  EXPECT_EQ(boundsOf(compose(frame), SEEN_GREEN), (Rect{280, 0, 8, 8}));
  frame.worldZones = frame.zones;
  EXPECT_EQ(boundsOf(compose(frame), SEEN_GREEN), (Rect{0, 0, 288, 8}));
}

TEST_F(Frames, InheritNeitherTheMarksNorTheDarknessOfTheOneBefore) {
  PaletteFX::setMode("oxapp");
  compose({.ui = [] {
    PaletteFX::markTrueColor(0, 0, 4, 4);
    PaletteFX::setShadeMap(PaletteFX::DARK_BGP);
  }});
  // A leftover mark would keep a square of the red zone white, and a leftover shade map would
  // change its colour.
  EXPECT_EQ(countOf(compose({.zones = {{zone(SEEN_RED, CLASSIC)}}}), SEEN_RED), 320 * 288);
}

TEST_F(Frames, LayThePaperBandOverTheWorldAndUnderTheInterface) {
  PaletteFX::setMode("classic");
  renderer.setFlags({.extendedWorldBand = true});
  // The window is 12 pixels taller than the doubled interface, which therefore starts at y = 6.
  // The band has the interface's width but runs over the full 300 pixels.
  const PixelData picture = compose({.window = {480, 300},
                                     .world = [] {},
                                     .ui =
                                         [] {
                                           paint({0, 0, 8, 8}, GREEN);
                                         },
                                     .zones = {{{{}, 0, 0, 160, 144}}},
                                     .worldZones = {{{{}, 0, 0, 240, 150}}}});
  EXPECT_EQ(boundsOf(picture, PAPER), (Rect{80, 0, 320, 300}));
  EXPECT_EQ(boundsOf(picture, SEEN_GREEN), (Rect{80, 6, 16, 16}));
}

TEST_F(Frames, RedrawSpritesOverTheZonesOfTheirPass) {
  PixelData greys(2, 1, SEEN_WHITE);
  greys.set(1, 0, SEEN_BLACK);
  const Image sprite(greys), green(PixelData(2, 2, SEEN_GREEN));
  // The scale of -1 flips the sprite to the left of x = 12, so its black pixel lands at 10 and
  // shows at 20. Its white pixel leaves no green behind.
  const auto world = [&] { PaletteFX::markSpriteRedraw({sprite, {}, 12, 5, -1, zone(SEEN_GREEN, {}).colors, true}); };
  // At x = 159 half of this sprite hangs over the canvas's right edge and is cut off, leaving 2 by
  // 4 window pixels.
  const PixelData picture = compose({.world = world,
                                     .ui = [&] { PaletteFX::markUiSpriteRedraw(green, {}, 159, 0); },
                                     .worldZones = {{zone(SEEN_RED, EVERYWHERE)}}});
  EXPECT_EQ(boundsOf(picture, SEEN_BLUE), (Rect{20, 10, 2, 2}));
  EXPECT_EQ(boundsOf(picture, SEEN_GREEN), (Rect{398, 0, 2, 4}));
  EXPECT_EQ(countOf(compose({.world = [] {}}), SEEN_WHITE), 480 * 288);
}

TEST_F(Frames, FadeAndDimTheWorldButVeilEverything) {
  renderer.setFlags({.battleDim = 0.5});
  Frame frame{.world = [] {},
              .ui =
                  [&] {
                    paint({0, 0, 8, 8}, GREEN);
                    renderer.setWorldFade(RED);
                  }};
  const PixelData picture = compose(frame);
  EXPECT_EQ(picture.at(80, 0), SEEN_GREEN);
  // The fade covers the world just where the interface's screen lies. The sides keep the dimmed
  // white, 255 * 0.5, and the interface's own green is untouched.
  EXPECT_EQ(boundsOf(picture, SEEN_RED), (Rect{80, 0, 320, 288}));
  EXPECT_NEAR(picture.at(0, 0).red, 128, 1);

  frame.ui = [&] {
    game.lua("game.renderer.battleWipe = {style = 'split', prog = 1} game.renderer.screenVeil = {1, 0.2}");
  };
  // The finished wipe turns the whole window black, and the veil lays white at 0.2 over it: 255 *
  // 0.2 = 51. Neither lasts into the next frame.
  EXPECT_EQ(countOf(compose(frame), {51, 51, 51}), 480 * 288);
  renderer.setFlags({});
  EXPECT_EQ(countOf(compose({.world = [] {}}), SEEN_WHITE), 480 * 288);
}

TEST_F(Frames, AreSurroundedAsTheScreensAndThePlayerWish) {
  PaletteFX::setMode("classic");
  const struct {
    const char *screen, *option;
    Pixel beside, above;
  } cases[] = {{"{}", "auto", SEEN_BLACK, SEEN_BLACK},
               {"{}", "palette", PAPER, PAPER},
               {"{letterboxWhite = true}", "auto", PAPER, PAPER},
               {"{letterboxWhite = true}", "white", SEEN_WHITE, SEEN_WHITE},
               {"{letterboxWhite = true, bgMode = function() return 'black' end}", "auto", SEEN_BLACK, SEEN_BLACK},
               {"{letterboxWhite = true, extendedBlackHUD = function() return true end}", "auto", SEEN_BLACK, PAPER}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.screen + std::string(c.option));
    // The opaque screen on top is the same in each case, so with "auto" the surroundings follow
    // the screen beneath it. Any other option outweighs that screen's wish.
    game.lua(std::string("game.stack:clear() game.stack:push(") + c.screen + ") game.stack:push({isOpaque = true})");
    Letterbox::setMode(c.option);
    const PixelData picture = compose({.window = {200, 200}});
    EXPECT_EQ(picture.at(0, 100), c.beside);
    EXPECT_EQ(picture.at(100, 0), c.above);
  }
}

TEST_F(Frames, OfALockedPhoneHaveNothingButBlackRoundThem) {
  PaletteFX::setMode("classic");
  renderer.setFlags({.extendedWorldBand = true});
  // Before the lock the paper band fills the full height of the 160 pixel column.
  EXPECT_EQ(boundsOf(compose({.window = {200, 200}, .world = [] {}, .worldZones = {{{{}, 0, 0, 200, 200}}}}), PAPER),
            (Rect{20, 0, 160, 200}));
  const TempVariable mobile("OSTREVAN_FORCE_MOBILE", "1");
  FaithfulRes::apply(1);
  Letterbox::setMode("white");
  const PixelData picture = compose({.window = {200, 200}, .ui = [&] { renderer.setScreenVeil(1, 1); }});
  // With the lock, neither the white letterbox nor the full white veil gets past the 160 by 144
  // screen.
  EXPECT_EQ(countOf(picture, SEEN_WHITE), 160 * 144);
  EXPECT_EQ(countOf(picture, SEEN_BLACK), 200 * 200 - 160 * 144);
}

TEST_F(Frames, StayInsideWhatASkinLeaves) {
  Playfield::setSkinViewport([](Size) { return Playfield::Cutout{{20, 10, 200, 150}}; });
  tiltTo(2);
  const PixelData picture = compose({.world = [] {}});
  // The world fills the cutout to its corners, and the tilted ground does not spill over its
  // edges.
  EXPECT_EQ(boundsOf(picture, SEEN_WHITE), (Rect{20, 10, 200, 150}));
  EXPECT_EQ(countOf(picture, SEEN_BLACK), 480 * 288 - 200 * 150);
}

TEST_F(Frames, HaveEvenPixelsAndNoSeamsOnADenseDisplay) {
  Window::pretendDensity({1.374, 1.377});
  PaletteZones stripes;
  // Each stripe is one canvas pixel wide, so a gap or overlap between neighbours would change the
  // count of red. The 1.0 turns x into a double, as braces do not allow that conversion from an
  // int variable.
  for (int x = 0; x < 160; x++) stripes.push_back(zone(x == 77 ? SEEN_GREEN : SEEN_RED, {1.0 * x, 0, 1, 144}));
  const PixelData picture = compose({.window = {393, 333},
                                     .ui =
                                         [] {
                                           paint({3, 141, 1, 1}, BLACK);
                                         },
                                     .zones = stripes});
  // The window has about 540 by 458 real pixels. Three per canvas pixel fit, leaving margins of
  // (540 - 480) / 2 = 30 and 13.
  EXPECT_EQ(boundsOf(picture, SEEN_GREEN), (Rect{30 + 77 * 3, 13, 3, 432}));
  EXPECT_EQ(boundsOf(picture, SEEN_BLUE), (Rect{30 + 3 * 3, 13 + 141 * 3, 3, 3}));
  // The 159 red stripes have 144 * 9 pixels each, less the 9 of the black dot.
  EXPECT_EQ(countOf(picture, SEEN_RED), 159 * 144 * 9 - 9);
}

TEST_F(Frames, DockPiecesOfTheInterfaceWithTheirColours) {
  const Rect region{100, 96, 40, 24}, inPlace{120, 124, 40, 24};
  const struct {
    FrameFlags flags;
    const char* anchor;
    // A docked piece moves by the margin round the interface, here 20 across and 28 down, and so
    // keeps its distance from the edge: for "bottom" 124 + 28 = 152. Its zone's colours travel
    // with it.
    Rect expected;
  } cases[] = {{{}, "bottom", {120, 152, 40, 24}},        {{}, "top", {120, 96, 40, 24}},
               {{}, "topright", {140, 96, 40, 24}},       {{}, "topleft", inPlace},
               {{.uiCentered = true}, "bottom", inPlace}, {{.uiAnchorHold = true}, "bottom", inPlace}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.anchor);
    renderer.setFlags(c.flags);
    const PixelData picture =
        compose({.window = {200, 200},
                 .ui = [&] { game.lua(std::string("game.renderer:setUIAnchor(100, 96, 40, 24, '") + c.anchor + "')"); },
                 .zones = {{zone(SEEN_RED, CLASSIC), zone(SEEN_GREEN, region)}}});
    EXPECT_EQ(boundsOf(picture, SEEN_GREEN), c.expected);
    EXPECT_EQ(boundsOf(picture, SEEN_RED), (Rect{20, 28, 160, 144}));
  }
}

TEST_F(Frames, DockABattlesBoxesFromTheirOwnCanvasAndInsideTheView) {
  // These two flags hold ordinary pieces in place, as the test above shows, but not a battle's
  // boxes.
  renderer.setFlags({.uiCentered = true, .uiAnchorHold = true});
  const auto battle = [&] {
    // Painting goes to the battle's own canvas until the previous one is handed back. Of the tall
    // green strip just the anchored region is shown, while the red painted afterwards stays in
    // place at 28 + 134 = 162.
    const Canvas previous = renderer.beginBattleHUDPass();
    paint({0, 0, 30, 144}, GREEN);
    renderer.endBattleHUDPass(previous);
    renderer.setBattleUIAnchor({0, 134, 30, 20}, Anchor::bottom);
    paint({0, 134, 30, 10}, RED);
  };
  const PixelData picture = compose({.window = {200, 200}, .ui = battle});
  // The region would dock at 162 + 28 = 190 and end at 210, so it is pushed up by 10 to stay in
  // the window. Its lower 10 rows lie below the 144 rows of the canvas and show nothing.
  EXPECT_EQ(boundsOf(picture, SEEN_GREEN), (Rect{20, 180, 30, 10}));
  EXPECT_EQ(boundsOf(picture, SEEN_RED), (Rect{20, 162, 30, 10}));
}

TEST_F(Frames, StandThingsOnTheTiltedGroundWhereTheirFeetLand) {
  for (const int level : {1, 2, 3}) {
    tiltTo(level);
    Point foot;
    const auto world = [&] {
      const Size view = renderer.worldViewSize();
      const Point flat{view.width / 2 - 70.0, view.height / 2 + 30.0};
      paint({flat.x - 3, flat.y - 3, 6, 6}, BLACK);
      // The black square is painted flat and tilts with the ground; groundPoint tells where its
      // centre ends up, and the upright post is placed by that point.
      const Tilt::GroundPoint at = Tilt::groundPoint(flat, view);
      renderer.beginUprightPass();
      paint({std::round(at.x) - 1, std::round(at.y) - 20, 2, 10}, GREEN);
      renderer.endUprightPass();
      // Turns the point into window pixels: two per world pixel, counted from the window's centre
      // at 240, 144.
      foot = {240 + (at.x - view.width / 2.0) * 2, 144 + (at.y - view.height / 2.0) * 2};
    };
    const PixelData picture = compose({.world = world, .worldZones = {{zone(SEEN_RED, EVERYWHERE)}}});
    const Rect spot = boundsOf(picture, SEEN_BLUE), post = boundsOf(picture, SEEN_GREEN);
    EXPECT_NEAR(spot.x + spot.width / 2, foot.x, 1);
    EXPECT_NEAR(spot.y + spot.height / 2, foot.y, 1);
    EXPECT_EQ(post.size(), (Size{4, 20}));
    EXPECT_NEAR(post.x + 2, foot.x, 1);
    // The post begins 20 world pixels above the foot, which is 40 in the window.
    EXPECT_NEAR(post.y + 40, foot.y, 1);
    // The zone shows black ink as blue, so any black left would be window that the ground does not
    // cover.
    EXPECT_EQ(countOf(picture, SEEN_BLACK), 0) << "the ground must reach every corner";
  }
}

TEST_F(Frames, ShowAPipelinesWorldPixelForPixelInOneFrame) {
  Window::pretendDensity({2, 2});
  const Canvas own(30, 20);
  Graphics::setTarget(own);
  Graphics::clear(GREEN);
  Frame frame{.window = {200, 200}, .world = [&] { renderer.setWorldOverride(CanvasHandle::make(own)); }};
  const PixelData picture = compose(frame);
  // The 30 by 20 canvas is neither enlarged for the density nor centred, and it takes the place of
  // the ordinary white world.
  EXPECT_EQ(boundsOf(picture, SEEN_GREEN), (Rect{0, 0, 30, 20}));
  EXPECT_EQ(countOf(picture, SEEN_WHITE), 0);
  // A value that is not a canvas is ignored, and the ordinary world fills all 400 by 400 pixels
  // again.
  frame.world = [&] { renderer.setWorldOverride("no canvas"); };
  EXPECT_EQ(countOf(compose(frame), SEEN_WHITE), 400 * 400);
}

}  // namespace
}  // namespace kirvane
