#include <benchmark/benchmark.h>

#include "app/gen2/Game2.h"
#include "display/Zoom.h"
#include "host/Window.h"
#include "support/Practice.h"
#include "support/TempFolder.h"
#include "world/gen2/Entry.h"
#include "world/gen2/ModObjects.h"
#include "world/gen2/fights/Battles.h"

namespace kirvane::gen2 {
namespace {

// The second generation's game by the lake, among ten people: its nine and a visitor.
void measureByTheLake(benchmark::State& state, Size window, const std::function<void(Game2&, World&)>& measure) {
  if (auto opened = Window::open({.title = "bench", .size = window, .verticalSync = false}); !opened)
    return state.SkipWithError(opened.message().c_str());
  practice::mount("orvo");
  Game2 game(/*developer=*/false, /*withoutOpening=*/true);
  game.load(Table::make());
  World& world = *objectOf<World>(game.face().get("world"_n));
  world.entry().setMap({"SALTREACH_LAKE", {12, 31}}, EntryMethod::warp);  // a row without a way out
  ModObjects(world).add(
      "SALTREACH_LAKE",
      Table::make({{"sprite"_n, "SPRITE_GIRL"}, {"x"_n, 8}, {"y"_n, 28}, {"movement"_n, "WALK"}, {"radius"_n, 1}}),
      "bench");
  measure(game, world);
  game.reset();
  Window::close();
}

// Logic steps of the whole game at its highest speed, while the player paces. One core must do 60,000 a second.
void walkByTheLake(benchmark::State& state) {
  measureByTheLake(state, {160, 144}, [&](Game2& game, World& world) {
    constexpr int SPEED = 200;
    game.face().set("speedOverride"_n, SPEED);
    const Table input = game.input().face();
    for (auto _ : state) {
      for (const char* way : {"right", "left"}) {
        input.call("sourcePress"_n, {way, "bench"});
        game.update(FixedStep::STEP);
        input.call("sourceRelease"_n, {way, "bench"});
      }
    }
    state.SetItemsProcessed(state.iterations() * 2 * SPEED);
    state.counters["people"] = world.npcs().length();
  });
}
BENCHMARK(walkByTheLake);

// The same in one wild battle after another, animations on, with A down in every other frame of four steps.
void fightByTheLake(benchmark::State& state) {
  measureByTheLake(state, {160, 144}, [&](Game2& game, World& world) {
    constexpr int SPEED = 4;
    game.face().set("speedOverride"_n, SPEED);
    int battles = 0;
    bool down = false;
    for (auto _ : state) {
      if (game.isFree()) {
        world.save().party().set(1, Mon::make(game.data(), "TARNLET", 70));
        world.battles().meet(BattleOptions{.wild = Mon::make(game.data(), "GUSTREL", 60)});
        battles++;
      }
      (down = !down) ? game.input().sourcePress(Button::a, "bench") : game.input().sourceRelease(Button::a, "bench");
      game.update(FixedStep::STEP);
    }
    state.SetItemsProcessed(state.iterations() * SPEED);
    state.counters["battles"] = battles;
  });
}
BENCHMARK(fightByTheLake);

// A frame of 1920 by 1080 must stay within 2 ms, without the graphics card's share: see Frames.h.
void drawTheLake(benchmark::State& state, int zoom) {
  const TempVariable withoutPixels("GALLIUM_NOOP", "true");
  measureByTheLake(state, {1920, 1080}, [&](Game2& game, World&) {
    Zoom::offset = zoom;
    const auto frame = [&] {
      game.draw();
      Graphics::flush();
      state.counters["orders"] = Graphics::drawCalls();
      Graphics::present();
    };
    frame();
    for (auto _ : state) frame();
  });
}
BENCHMARK_CAPTURE(drawTheLake, flat, 0)->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(drawTheLake, zoomedOut, -6)->Unit(benchmark::kMillisecond)->Iterations(2000);

}  // namespace
}  // namespace kirvane::gen2
