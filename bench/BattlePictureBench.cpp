/*
 * Times the drawing of one frozen moment of a battle, in two layouts. The scene is built once: a
 * wild battle is put on the stack and its animation is run up to the wanted moment. The function
 * that is returned then draws that same moment again and again, without a logic step between.
 */
#include "Frames.h"
#include "app/game/Notice.h"
#include "app/gen1/Frame.h"
#include "battle/BattleState.h"
#include "battle/picture/AnimPlayer.h"
#include "battle/picture/Presentation.h"
#include "kirvane/Kirvane.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

// The costliest frame of a battle: the wave, and the droplets that fill the screen.
void composeBattleFrame(benchmark::State& state, const char* layout) {
  measureFrames(state, [&](TestWorld& game) {
    PaletteFX::setMode("gbc");
    game.options().set("battleLayout"_n, layout);
    Save(game.save()).party().add(Kirvane::make(game.data(), "KINDLET", 20));
    const auto battle = BattleState::newWild(game, "PECKIT", 20);
    game.stack().states().append(battle.face());
    battle->course().phase(BattlePhase::MENU);

    AnimPlayer& player = *battle->presentation().animPlayer();
    // Runs until 38 sprites are out or the animation ends, whichever comes first; the counter
    // below tells how many there were.
    player.start("SURF", true);
    while (!player.isDone() && player.sprites().size() < 38) player.update();
    battle->queueState().animPlaying(true);
    battle->presentation().effects().applyAnimEffect({0, AnimEffect::wavyScreen});
    state.counters["sprites"] = player.sprites().size();
    return [&game] { drawFrame(game, Notice()); };
  });
}
BENCHMARK_CAPTURE(composeBattleFrame, classic, "og")->Unit(benchmark::kMillisecond)->Iterations(2000);
BENCHMARK_CAPTURE(composeBattleFrame, wide, "wide")->Unit(benchmark::kMillisecond)->Iterations(2000);

}  // namespace
}  // namespace kirvane
