/*
 * Checks how Lua hooks can take part in a frame, and how the areas a frame may use are kept within
 * bounds. Most hook tests wrap a render hook, compose a frame and measure the colours in the
 * window. The hooks read Lua globals such as answer, enabled and request, so a test changes their
 * behaviour between frames without wrapping them again. The later tests use the plain fixture and
 * feed rectangles, some of them unusable, to Playfield and SafeArea.
 */
#include "DisplayTest.h"
#include "display/CanvasHandle.h"
#include "display/GameViewport.h"
#include "display/Playfield.h"
#include "display/SafeArea.h"
#include "host/Window.h"

namespace kirvane {
namespace {

class FrameHooks : public DisplayTest {
 protected:
  // Mods get `paint`, which is as untidy as they may be.
  FrameHooks() {
    // It leaves a colour, a translation and an unbalanced push behind. A frame that calls it must
    // still come out in the right place and colours.
    game.globals.set("paint"_n, Function([](const Values&) {
                       Graphics::setColor({0, 1, 0});
                       Graphics::fill(Rect{0, 0, 1000, 1000});
                       Graphics::translate(7, 7);
                       Graphics::push();
                       return Values{};
                     }));
  }
  // The zone covers the whole 160 by 144 interface, so red marks where the interface landed. In
  // the default window that is {80, 0, 320, 288}.
  const Frame red{.zones = {{zone(SEEN_RED, {0, 0, 160, 144})}}};
};

TEST_F(FrameHooks, LetAModComposeTheWindowInTheRightColours) {
  // The hook draws the interface at its own size, 5 down, and clips it to the first 100 rows. Rows
  // 5 to 99 remain, which is the height of 95 expected below.
  wrap("render.compose", R"(function(next, renderer, ctx)
    renderer:blitCanvas(ctx.uiCanvas, 1, 1, ctx.zones, 1, 1, ctx.ox, 5, renderer.clipToView(renderer:frameRects(), 0, 0, 900, 100))
    return answer end)");
  // Neither 1 nor nil claims the frame: the renderer composes it as usual and records its full
  // geometry. It takes the value true itself.
  for (const char* answer : {"answer = 1", "answer = nil"}) {
    game.lua(answer);
    EXPECT_EQ(boundsOf(compose(red), SEEN_RED), (Rect{80, 0, 320, 288}));
    EXPECT_EQ(geometry.record().get("viewWidth"_n).integer(), 480);
  }
  game.lua("answer = true");
  const PixelData picture = compose(red);
  EXPECT_EQ(boundsOf(picture, SEEN_RED), (Rect{80, 5, 160, 95}));
  // Once the hook claims the frame, not even black bars are drawn round its picture, and the
  // recorded geometry has no viewWidth.
  EXPECT_EQ(countOf(picture, SEEN_BLACK), 0);
  EXPECT_EQ(geometry.record().get("gameX"_n).integer(), 80);
  EXPECT_TRUE(geometry.record().get("viewWidth"_n).absent());
}

TEST_F(FrameHooks, PutBorderArtUnderThePictureAndInsideTheView) {
  // The error comes after the painting, so this shows both that the art stays and that a failing
  // hook does not end the frame.
  wrap("render.letterbox", "function(next, ctx) paint() seen = ctx.vpw error('and then it fails') end");
  // The cutout confines the 1000 by 1000 fill to 200 by 200. The interface fits once and is
  // centred in it: (200 - 160) / 2 = 20 and (200 - 144) / 2 = 28.
  Playfield::setSkinViewport([](Size) { return Playfield::Cutout{{0, 0, 200, 200}}; });
  const PixelData picture = compose(red);
  EXPECT_EQ(boundsOf(picture, SEEN_GREEN), (Rect{0, 0, 200, 200}));
  EXPECT_EQ(boundsOf(picture, SEEN_RED), (Rect{20, 28, 160, 144}));
  EXPECT_EQ(game.lua("return seen").integer(), 160);
}

TEST_F(FrameHooks, OfferTheFinishedFrameOnlyToWhoEnablesIt) {
  const PixelData plain = compose(red);
  wrap("render.output_enabled", "function() asked = true return enabled end");
  compose(red);
  // Without a render.output hook there is nobody to offer the frame to, so the enabling hook is
  // not even asked.
  EXPECT_TRUE(game.lua("return asked").absent());
  wrap("render.output", "function(next, ctx) frame = ctx.canvas return taken end");
  game.lua("enabled = 1");
  compose(red);
  EXPECT_TRUE(game.lua("return frame").absent());

  game.lua("enabled = true");
  // The hook has now been given the canvas but did not answer true, so the frame is shown
  // unchanged.
  EXPECT_TRUE(samePixels(compose(red), plain));
  game.lua("taken = true");
  // A hook that takes the frame is responsible for showing it. This one draws nothing, so the red
  // is missing from the window and present in the offered canvas.
  EXPECT_EQ(countOf(compose(red), SEEN_RED), 0);
  const Canvas offered = CanvasHandle::canvasOf(game.lua("return frame"));
  EXPECT_TRUE(samePixels(offered.read(), plain));
  game.lua("enabled = false");
  compose(red);
  // Holding a Canvas does not keep it alive: it tests false once a frame has been composed with
  // the output disabled.
  EXPECT_FALSE(offered);
}

TEST_F(FrameHooks, HoldAViewportInsideTheWindow) {
  TestWindow::resize({400, 300});
  wrap("render.viewport", "function() return request end");
  // A number, or a table with no usable field, leaves the viewport inactive, while capture alone
  // activates it over the whole window. Usable values are rounded down and held inside 400 by 300:
  // x = 900 becomes 399, which leaves a width of 1, and a height of 0 becomes 1. A missing height
  // takes the rest, 300 - 20 = 280.
  const struct {
    const char* request;
    Rect expected;
    bool active;
  } cases[] = {{"7", {0, 0, 400, 300}, false},
               {"{x = 0/0, width = math.huge, height = 'tall'}", {0, 0, 400, 300}, false},
               {"{capture = true}", {0, 0, 400, 300}, true},
               {"{x = 900, y = -4, height = 0}", {399, 0, 1, 1}, true},
               {"{x = 10.9, y = 20, width = 200}", {10, 20, 200, 280}, true}};
  for (const auto& c : cases) {
    game.lua(std::string("request = ") + c.request);
    EXPECT_EQ(GameViewport::begin(1), c.expected);
    EXPECT_EQ(GameViewport::active(), c.active);
  }
  // The last case, {10, 20, 200, 280}, is still in force here. The right edge is exclusive: 210 -
  // 10 = 200 is already outside.
  EXPECT_EQ(GameViewport::toLocal({15, 20}), (Point{5, 0}));
  EXPECT_FALSE(GameViewport::toLocal({210, 20}).inside);
  EXPECT_EQ(GameViewport::localSafeRect({0, 30, 400, 100}), (Rect{0, 10, 200, 100}));
  // Moved by the viewport's origin this area starts at 290, beyond the width of 200. With nothing
  // in common, the whole viewport counts as safe.
  EXPECT_EQ(GameViewport::localSafeRect({300, 0, 50, 50}), (Rect{0, 0, 200, 280}));
  GameViewport::reset();
  EXPECT_EQ(GameViewport::dimensions(), (Size{400, 300}));
}

TEST_F(FrameHooks, GiveTheGameAViewportAsIfItWereTheWindow) {
  tiltTo(2);
  const Frame frame{.window = {200, 150}, .world = [] { paint({150, 100, 30, 30}, {1, 0, 0}); }};
  PixelData expected(300, 200, SEEN_BLACK);
  // The reference is the same tilted world composed in a real 200 by 150 window and pasted at (50,
  // 10) on black.
  expected.paste(compose(frame), 50, 10, 0, 0, 200, 150);
  wrap("render.viewport", "function() return {x = 40, y = 10, width = 200, height = 150} end");
  // The hook changes ctx in place and calls next without arguments, and the new x still counts: 40
  // + 10 = 50. The window width it sees is the real 300, not the viewport's 200.
  wrap("render.window", "function(next, game, ctx) ctx.x = ctx.x + 10 next() paint = ctx.windowWidth end");
  EXPECT_TRUE(samePixels(compose({.window = {300, 200}, .world = frame.world}), expected));
  EXPECT_EQ(game.lua("return paint").integer(), 300);
}

using Playfields = DisplayTest;

TEST_F(Playfields, LieOnWholePixelsInsideTheScreen) {
  const Rect whole{0, 0, 80, 60};
  // A cutout is cut to the screen and rounded down, and an unusable position counts as 0. If less
  // than one whole pixel of width remains, or the width is no number, the whole screen is used.
  const std::pair<Rect, Rect> cases[] = {{{-10, 20, 100, 50}, {0, 20, 80, 40}},
                                         {{NAN, 1.5, 9.9, 9}, {0, 1, 9, 9}},
                                         {{0, 0, 0.5, 9}, whole},
                                         {{90, 0, 9, 9}, whole},
                                         {{0, 0, NAN, 9}, whole}};
  for (const auto& [reserved, expected] : cases) {
    Playfield::setSkinViewport([rect = reserved](Size) { return Playfield::Cutout{rect}; });
    EXPECT_EQ(Playfield::rect({80, 60}), expected);
  }
  Playfield::setSkinViewport([](Size) -> Playfield::Cutout { throw Error("a broken skin"); });
  EXPECT_FALSE(Playfield::cutout({80, 60}));
}

TEST_F(Playfields, AreTheWholeScreenWhileEntered) {
  Playfield::setSkinViewport([](Size) { return Playfield::Cutout{{10, 20, 30, 40}}; });
  const PixelData picture = TestWindow::draw([] {
    Playfield::push({160, 144});
    // Inside a pushed playfield no further cutout is reported, so code running there cannot apply
    // it twice.
    EXPECT_FALSE(Playfield::cutout({160, 144}));
    EXPECT_EQ(Playfield::dimensions(), (Size{30, 40}));
    paint({5, 5, 100, 100}, WHITE);
    Playfield::pop();
    paint({0, 0, 1, 1}, {1, 0, 0});
  });
  // The fill starts at (10 + 5, 20 + 5) and is cut at the playfield's edges, x = 40 and y = 60,
  // leaving 25 by 35. After the pop, drawing reaches the window's corner again.
  EXPECT_EQ(boundsOf(picture, SEEN_WHITE), (Rect{15, 25, 25, 35}));
  EXPECT_EQ(picture.at(0, 0), SEEN_RED);
}

TEST_F(Playfields, TheSafeAreaIsInUnitsAndInsideTheWindow) {
  TestWindow::resize({100, 200});
  Window::pretendDensity({3, 3});
  // The window is 100 by 200 units, or 300 by 600 pixels. The first area is too large for units
  // and is divided by 3; the second is only half a unit too wide, so it is taken as units and
  // trimmed. One beyond the edge keeps a width of 1, and an empty one gives the whole window.
  const std::pair<Rect, Rect> cases[] = {{{0, 30, 300, 540}, {0, 10, 100, 180}},
                                         {{0, 30, 100.5, 200}, {0, 30, 100, 170}},
                                         {{150, 0, 50, 50}, {100, 0, 1, 50}},
                                         {{5, 5, 0, 50}, {0, 0, 100, 200}}};
  for (const auto& [reported, expected] : cases) {
    SafeArea::setQuery([rect = reported] { return rect; });
    EXPECT_EQ(SafeArea::rect(), expected);
  }
}

}  // namespace
}  // namespace kirvane
