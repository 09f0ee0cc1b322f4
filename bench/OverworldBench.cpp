#include <benchmark/benchmark.h>

#include "support/Practice.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

// Logic steps while the player paces the home town among ten people who wander. One core must do 60,000 a second.
void walkAmongTenPeople(benchmark::State& state) {
  TestWorld game(practice::dataset());
  game.lua("game.data.maps.WISKET_TOWN.objects = {}");
  for (int i = 0; i < 10; i++)
    game.addObject("WISKET_TOWN", "movement = 'WALK', range = 'ANY_DIR', y = 14, x = " + std::to_string(4 + i));
  game.enter("WISKET_TOWN", {8, 7});
  int64_t steps = 0;
  for (auto _ : state) {
    constexpr int LEG = 128;
    for (Button way : {Button::right, Button::left}) game.press(way, LEG);
    steps += 2 * LEG;
  }
  state.SetItemsProcessed(steps);
}
BENCHMARK(walkAmongTenPeople);

}  // namespace
}  // namespace kirvane
