#pragma once
#include <benchmark/benchmark.h>

#include "display/Renderer.h"
#include "host/Window.h"
#include "render/font/Font.h"
#include "support/Practice.h"
#include "support/TempFolder.h"
#include "support/TestWorld.h"

namespace kirvane {

// Measures a frame of the practice game in a window of 1920 by 1080, from the first draw to the last order that the
// graphics card gets. It must stay within 2 ms. Mesa is told to drop the orders: without a card it would carry them out
// on this processor. `stage` sets the scene, and gives what draws it.
inline void measureFrames(benchmark::State& state, const std::function<std::function<void()>(TestWorld&)>& stage) {
  const TempVariable withoutPixels("GALLIUM_NOOP", "true");
  if (auto opened = Window::open({.title = "bench", .size = {1920, 1080}, .verticalSync = false}); !opened)
    return state.SkipWithError(opened.message().c_str());
  TestWorld game(practice::dataset());
  Renderer renderer;
  renderer.init(&game);
  game.use(renderer);
  Font::load(game.data());
  const auto frame = [&, draw = stage(game)] {
    draw();
    Graphics::flush();
    state.counters["orders"] = Graphics::drawCalls();
    Graphics::present();
  };
  frame();  // loads the pictures and builds the shaders
  for (auto _ : state) frame();
  game.stack().clear();
  Font::unload();
  Window::close();
}

}  // namespace kirvane
