/*
 * Swaps single methods of the renderer for Lua functions and measures where a composed picture
 * then lands in the window. A test installs a replacement through the fixture, composes a frame
 * and compares the bounds of one marker colour. Answers that make no sense, and replacements that
 * raise, must leave the usual layout.
 */
#include "DisplayTest.h"
#include "base/Logger.h"

namespace kirvane {
namespace {

class ReplacedMethods : public DisplayTest {
 protected:
  ReplacedMethods() { game.globals.set("renderer"_n, renderer.face()); }
  // The body has `own`, which calls the original, and the arguments as `...`.
  void replace(const std::string& method, const std::string& body) {
    game.lua("local own = renderer." + method + " renderer." + method + " = function(self, ...) " + body + " end");
  }
  Rect shown() { return boundsOf(compose({.zones = red}), SEEN_RED); }

  const PaletteZones red{zone(SEEN_RED, {0, 0, 160, 144})};
  // The 160x144 picture fits twice into 480x288, so it takes 320 columns and leaves 80 free on
  // either side.
  const Rect usual{80, 0, 320, 288};
};

TEST_F(ReplacedMethods, PlaceThePictureAsFarAsTheirAnswersMakeSense) {
  // A scale of 1 centres 160x144 at (160, 72). An interface of 240x144 fills the window at scale
  // 2, so the marker starts at column 0.
  const struct {
    const char *method, *body;
    Rect expected;
  } cases[] = {{"fitScale", "return own(self) - 1", {160, 72, 160, 144}},
               {"fitScale", "return self:frameRects().Sp / 2", {160, 72, 160, 144}},
               {"fitScale", "return 0/0", usual},
               {"fitScale", "return 2^30", usual},
               {"uiScale", "return 1.5", {160, 72, 160, 144}},
               {"uiSize", "return 240, 144", {0, 0, 320, 288}},
               {"uiSize", "return 0, 0", usual},
               {"frameRects", "local r = own(self) r.uox = r.uox - 70 r.vuh = 200 return r", {10, 0, 320, 200}},
               {"frameRects", "local r = own(self) r.uox = 0/0 r.vuy = 0/0 r.Sx = 0 return r", usual},
               {"frameRects", "return 7", usual},
               {"blitCanvas", "local a = {...} a[7] = 0 a[9] = 0 own(self, unpack(a))", {0, 0, 320, 288}}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.body);
    replace(c.method, c.body);
    EXPECT_EQ(shown(), c.expected);
    // Without this the next case on the same method would get this replacement as its `own`.
    game.lua(std::string("renderer.") + c.method + " = nil");
    EXPECT_EQ(shown(), usual);
  }
}

TEST_F(ReplacedMethods, RunOnceWhoeverAsks) {
  TestWindow::resize({480, 288});
  replace("fitScale", "return own(self) + 1");
  // The window's own 2 plus 1; a replacement applied twice would give 4.
  EXPECT_EQ(renderer.fitScale(), 3);
  EXPECT_EQ(game.lua("return renderer:fitScale()").integer(), 3);
}

TEST_F(ReplacedMethods, SizeTheWorldAndDockTheInterface) {
  replace("worldViewSize", "local w, h = own(self) return w / divisor, h");
  const Frame world{.world = [] {}};
  game.lua("divisor = 2");
  EXPECT_EQ(boundsOf(compose(world), SEEN_WHITE), (Rect{120, 0, 240, 288}));
  game.lua("divisor = 1e-3");
  EXPECT_EQ(boundsOf(compose(world), SEEN_WHITE), (Rect{0, 0, 480, 288}));

  replace("setUIAnchor", "local x, y, w, h, edge = ... own(self, x, y, w, h, edge .. 'right')");
  const PixelData picture = compose({.ui = [this] {
    paint({150, 0, 10, 10}, {1, 0, 0});
    renderer.setUIAnchor({150, 0, 10, 10}, Anchor::top);
  }});
  // At scale 2 the square is 20 wide, so docked right it starts at 480 - 20 = 460; undocked it
  // would start at 80 + 150 * 2 = 380.
  EXPECT_EQ(boundsOf(picture, SEEN_RED), (Rect{460, 0, 20, 20}));
}

TEST_F(ReplacedMethods, ThatRaiseWhileTheyDrawLeaveNothingSetForOurs) {
  game.globals.set("moveAway"_n, Function([](const Values&) { return Graphics::translate(50, 0), Values{}; }));
  replace("blitCanvas", "moveAway() error('no blit')");
  // The second frame would show a translation left over from the first.
  for (int frame = 0; frame < 2; frame++) EXPECT_EQ(shown(), usual);
  EXPECT_THAT(Logger::history().back(), testing::HasSubstr("no blit"));
}

}  // namespace
}  // namespace kirvane
