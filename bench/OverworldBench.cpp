#include <benchmark/benchmark.h>

#include "app/gen1/Gen1Game.h"
#include "host/Window.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

// Logic steps of the whole game at its highest speed, while the player paces the city among its ten people. One core
// must do 60,000 a second.
void walkAmongTenPeople(benchmark::State& state) {
  constexpr int SPEED = 200;
  if (auto opened = Window::open({.title = "bench", .size = {160, 144}}); !opened)
    return state.SkipWithError(opened.message().c_str());
  practice::mount();
  Gen1Game game;
  game.load(Table::make());
  game.startNewGame(Table::make({{"intro"_n, false}}));
  game.world().face().call("setMap"_n, {"SORVALE_CITY", 8, 10});  // a row without a way out
  game.face().set("speedOverride"_n, SPEED);
  const Table input = game.input().face();
  for (auto _ : state) {
    for (const char* way : {"right", "left"}) {
      input.call("sourcePress"_n, {way, "bench"});
      game.update(FixedStep::STEP);
      input.call("sourceRelease"_n, {way, "bench"});
    }
  }
  state.SetItemsProcessed(static_cast<int64_t>(game.save().get("playTime"_n).number() / FixedStep::STEP));
  state.counters["people"] = game.world().npcs().length();
  game.reset();
  Window::close();
}
BENCHMARK(walkAmongTenPeople);

}  // namespace
}  // namespace kirvane
