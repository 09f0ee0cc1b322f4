#include <benchmark/benchmark.h>

#include "render/font/Font.h"
#include "support/Practice.h"
#include "support/TestGame.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

// One logic step with a text box on top, its making included. Fast-forward leaves it 16 microseconds.
void dialogueStep(benchmark::State& state) {
  TestGame game(practice::dataset());
  Font::load(game.data());
  const Table options = Table::make({{"auto"_n, Table::make()}});
  for (auto _ : state) {
    if (game.stack().count() == 0) TextBox::show(game, "{PLAYER} walks into the tall grass and\nlistens.", {}, options);
    game.step();
  }
  Font::unload();
}
BENCHMARK(dialogueStep);

}  // namespace
}  // namespace kirvane
