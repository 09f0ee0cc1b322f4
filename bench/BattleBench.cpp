#include <benchmark/benchmark.h>

#include "app/gen1/Gen1Game.h"
#include "battle/BattleState.h"
#include "host/Window.h"
#include "kirvane/Kirvane.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

// Logic steps of the whole game through one trainer's battle after another, animations on, with A pressed in every
// other step. One core must do 60,000 a second.
void fightTrainers(benchmark::State& state) {
  if (auto opened = Window::open({.title = "bench", .size = {160, 144}}); !opened)
    return state.SkipWithError(opened.message().c_str());
  practice::mount();
  Gen1Game game;
  game.load(Table::make());
  game.startNewGame(Table::make({{"intro"_n, false}}));
  Party party = Save(game.save()).party();
  party.add(Kirvane::make(game.data(), "BRANNIK", 100));
  party.at(1).moves().set(1, Kirvane::freshSlot(game.data(), "DOUBLE_TAP"));

  int battles = 0;
  bool down = false;
  for (auto _ : state) {
    if (game.stack().count() == 1) {
      Kirvane::heal(game.data(), party);
      game.stack().push(BattleState::newTrainer(game, "OPP_TULM2"));
      battles++;
    }
    (down = !down) ? game.input().sourcePress(Button::a, "bench") : game.input().sourceRelease(Button::a, "bench");
    game.step(FixedStep::STEP);  // without the rest of a frame
  }
  state.SetItemsProcessed(static_cast<int64_t>(game.save().get("playTime"_n).number() / FixedStep::STEP));
  state.counters["battles"] = battles;
  game.reset();
  Window::close();
}
BENCHMARK(fightTrainers);

}  // namespace
}  // namespace kirvane
