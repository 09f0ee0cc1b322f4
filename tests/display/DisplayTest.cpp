/*
 * Sets up a game, a renderer and a test window for the display tests, and puts the process-wide
 * display settings back afterwards. A test changes settings, hooks or the window, then calls
 * compose, which runs one frame in the order the renderer needs and returns the window's pixels.
 * The geometry of that frame stays in the fixture for later checks. boundsOf and countOf then
 * measure where a colour landed and how much of it there is.
 */
#include "DisplayTest.h"

#include "display/DisplayOptions.h"
#include "display/GameViewport.h"
#include "display/Pipelines.h"
#include "display/Playfield.h"
#include "display/SafeArea.h"
#include "display/ShaderFX.h"
#include "display/Tilt.h"
#include "host/Window.h"
#include "render/color/PaletteFX.h"

namespace kirvane {

DisplayTest::DisplayTest(const Surface::Maker& make) : renderer(make) {
  TestWindow::open();
  game.use(renderer);
  renderer.init(&game);
  Pipelines::install(game.data());
}

// These settings are static and outlive the fixture, so a setting that a test changes and this
// list omits would leak into the next test. The game and renderer are members and still exist
// while this body runs.
DisplayTest::~DisplayTest() {
  FaithfulRes::apply(0);
  Window::setFullscreen(false);
  Window::setSmallestSize({1, 1});
  FrameCap::apply({});
  ScreenPosition::setMode({});
  Letterbox::setMode({});
  Zoom::reset();
  Zoom::allowSurvey = true;
  Tilt::reset();
  ShaderFX::deactivate();
  Pipelines::install({});
  GameViewport::reset();
  Playfield::setSkinViewport({});
  SafeArea::setQuery({});
  PaletteFX::setMode("gbc");
}

PixelData DisplayTest::compose(const Frame& frame) {
  return TestWindow::frame(frame.window, [&] {
    Graphics::clear({1, 0, 1});  // shows wherever a frame leaves the window as it was
    GameViewport::begin(1);
    // The renderer is told up front whether a world will follow, since a frame without one skips
    // the world pass altogether.
    renderer.beginFrame(frame.world != nullptr);
    if (frame.world) {
      renderer.beginWorldPass();
      frame.world();
      renderer.endWorldPass();
    }
    if (frame.ui) frame.ui();
    game.stack().draw();
    geometry = renderer.endFrame(frame.zones, frame.worldZones);
    GameViewport::finish(game);
  });
}

void DisplayTest::wrap(const char* hook, const std::string& function) {
  // The hook is given as Lua source; the added return turns the function expression into a value
  // that can be wrapped.
  game.hooks->wrap(hook, game.lua("return " + function));
}

void DisplayTest::pretendPhone() {
  TestWindow::resize({393, 873});
  // The two densities differ slightly, about 2.748 across and 2.749 down, so that 393 by 873 units
  // come to exactly 1080 by 2400 pixels.
  Window::pretendDensity({1080 / 393.0, 2400 / 873.0});
}

void DisplayTest::tiltTo(int level) {
  Tilt::applyOptions(Table::make({{"tilt"_n, level}}));
}

void DisplayTest::paint(const Rect& rect, const Color& color) {
  const Graphics::Scope scope;
  Graphics::setColor(color);
  Graphics::fill(rect);
}

PaletteZone DisplayTest::zone(Pixel lightest, const Rect& rect) {
  // The two middle shades match none of the SEEN colours, so a search for one of those cannot hit
  // them by accident.
  const ShadePalette colors{{{lightest.red, lightest.green, lightest.blue}, {90, 90, 0}, {0, 90, 90}, {0, 0, 255}}};
  return {colors, rect.x, rect.y, rect.width, rect.height};
}

Rect boundsOf(const PixelData& picture, Pixel color) {
  const int width = picture.width(), height = picture.height();
  // The edges start outside the picture, and right stays -1 if nothing matches, which gives an
  // empty rectangle. One match at (3, 4) gives {3, 4, 1, 1}, hence the added ones below.
  int left = width, top = height, right = -1, bottom = -1;
  const Pixel* pixel = picture.pixels().data();
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++, pixel++) {
      // The pointer advances in the loop header, so skipping a pixel keeps it in step with x. The
      // fourth component of a pixel is not compared.
      if (pixel->red != color.red || pixel->green != color.green || pixel->blue != color.blue) continue;
      left = std::min(left, x), right = std::max(right, x);
      // Rows are visited from top to bottom, so the latest match is already the lowest.
      top = std::min(top, y), bottom = y;
    }
  return right < 0 ? Rect{} : Rect{1.0 * left, 1.0 * top, right + 1.0 - left, bottom + 1.0 - top};
}

int countOf(const PixelData& picture, Pixel color) {
  // Whole pixels are compared here, unlike in boundsOf, so a transparent black differs from an
  // opaque one.
  return static_cast<int>(std::ranges::count(picture.pixels(), color));
}

}  // namespace kirvane
