#include <benchmark/benchmark.h>

#include "app/gen1/Frame.h"
#include "app/gen1/Notice.h"
#include "battle/BattleState.h"
#include "battle/picture/AnimPlayer.h"
#include "battle/picture/Presentation.h"
#include "display/Renderer.h"
#include "host/Window.h"
#include "kirvane/Kirvane.h"
#include "render/Font.h"
#include "render/PaletteFX.h"
#include "support/Practice.h"
#include "support/TempFolder.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

// The costliest frame of a battle, in a window of 1920 by 1080: the wave, and the droplets that fill the screen. It
// must stay within 2 ms. As for the town's frame, Mesa is told to drop the orders.
void composeBattleFrame(benchmark::State& state, const char* layout) {
  const TempVariable withoutPixels("GALLIUM_NOOP", "true");
  if (auto opened = Window::open({.title = "bench", .size = {1920, 1080}, .verticalSync = false}); !opened)
    return state.SkipWithError(opened.message().c_str());
  TestWorld game(practice::dataset());
  Renderer renderer;
  renderer.init(&game);
  game.use(renderer);
  Font::load(game.data());
  PaletteFX::setMode("gbc");
  game.options().set("battleLayout"_n, layout);
  Save(game.save()).party().add(Kirvane::make(game.data(), "KINDLET", 20));
  const auto battle = BattleState::newWild(game, "PECKIT", 20);
  game.stack().states().append(battle.face());
  battle->course().phase(BattlePhase::MENU);

  AnimPlayer& player = *battle->presentation().animPlayer();
  player.start("SURF", true);
  while (!player.isDone() && player.sprites().size() < 38) player.update();
  battle->queueState().animPlaying(true);
  battle->presentation().effects().applyAnimEffect({0, AnimEffect::wavyScreen});
  state.counters["sprites"] = player.sprites().size();

  const auto frame = [&] {
    drawFrame(game, Notice());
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
BENCHMARK_CAPTURE(composeBattleFrame, classic, "og")->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeBattleFrame, wide, "wide")->Unit(benchmark::kMillisecond)->Iterations(2000);

}  // namespace
}  // namespace kirvane
