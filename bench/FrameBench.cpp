#include <benchmark/benchmark.h>

#include "display/GameViewport.h"
#include "display/Renderer.h"
#include "display/Tilt.h"
#include "host/Window.h"
#include "render/Font.h"
#include "render/PaletteFX.h"
#include "support/Practice.h"
#include "support/TempFolder.h"
#include "support/TestWorld.h"
#include "world/WorldPicture.h"

namespace kirvane {
namespace {

void drawDialogue(Renderer& renderer) {
  Font::drawBox(0, 12, 20, 6);
  Font::draw("A frame is drawn", 8, 112);
  Font::draw("while you read.", 8, 128);
  renderer.setUIAnchor({0, 96, 160, 48}, Anchor::bottom);
}

// The practice town under a text box in a window of 1920 by 1080, from the first draw to the last order that the
// graphics card gets. It must stay within 2 ms. Mesa is told to drop the orders: without a card it would carry them
// out on this processor.
void composeFrame(benchmark::State& state, const char* colors, int zoom, int tilt) {
  const TempVariable withoutPixels("GALLIUM_NOOP", "true");
  if (auto opened = Window::open({.title = "bench", .size = {1920, 1080}, .verticalSync = false}); !opened)
    return state.SkipWithError(opened.message().c_str());
  TestWorld game(practice::dataset());
  Renderer renderer;
  renderer.init(&game);
  game.use(renderer);
  game.enter("WISKET_TOWN", {5, 6});
  Font::load(game.data());
  PaletteFX::setMode(colors);
  Zoom::offset = zoom;
  Tilt::applyOptions(Table::make({{"tilt"_n, tilt}}));
  WorldPicture picture(game);
  const auto frame = [&] {
    GameViewport::begin(1);
    renderer.beginFrame(true);
    picture.draw(game.world.face());
    drawDialogue(renderer);
    renderer.endFrame(picture.interfaceZones(game.world.face()), picture.worldZones());
    GameViewport::finish(game);
    Graphics::flush();
    state.counters["orders"] = Graphics::drawCalls();
    Graphics::present();
  };
  frame();  // loads the pictures and builds the shaders
  for (auto _ : state) frame();
  Font::unload();
  Window::close();
}
BENCHMARK_CAPTURE(composeFrame, flat, "gbc", 0, 0)->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeFrame, advanced, "oxapp", 0, 0)->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeFrame, zoomedOut, "gbc", -6, 0)->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeFrame, tilted, "gbc", 0, 3)->Unit(benchmark::kMillisecond)->Iterations(2000);

}  // namespace
}  // namespace kirvane
