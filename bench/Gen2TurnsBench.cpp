#include <benchmark/benchmark.h>

#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Switching.h"
#include "battle/gen2/turn/Turn.h"
#include "support/Practice.h"

namespace kirvane::gen2 {
namespace {

// The champion, who thinks with all ten layers, against a party like the champion's own. One core must do 1,000 turns a
// second.
void takeTurnsAgainstTheChampion(benchmark::State& state) {
  const Table data = practice::dataset("orvo");
  const auto champion = [&] { return TrainerRecord::of(data, "CHAMPION", 1); };
  const Dice dice;
  int64_t turns = 0;
  for (auto _ : state) {
    const auto held =
        Held<Battle>::make(BattleOptions{.data = data, .party = champion().party(), .trainer = champion()});
    Battle& battle = Battle::of(held.face());
    for (; !battle.over(); turns++) {
      const MoveList usable = MoveLocks::usableMoves(battle.player());
      Turn(battle).takeTurn(BattleAction::attack(usable.at(dice.oneTo(std::max(usable.length(), 1))).id()));
      while (!battle.over() && battle.player().isFainted()) {
        Switching(battle).switchTo(battle.bench(Camp::player).front());
        Faints(battle).resolveFaints();
      }
    }
  }
  state.SetItemsProcessed(turns);
}
BENCHMARK(takeTurnsAgainstTheChampion);

}  // namespace
}  // namespace kirvane::gen2
