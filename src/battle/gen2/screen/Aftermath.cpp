/*
 * Takes the player from a finished or abandoned battle back out of the screen. `leave` settles the
 * outcome, closes the menu, clears what lasted only for the battle, fades the picture and then
 * queues the evolutions. The outcome it returns also decides which of the later steps run.
 */
#include "battle/gen2/screen/Aftermath.h"

#include "kirvane/gen2/BerryJuice.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/Voskrus.h"

namespace kirvane::gen2 {

std::string Aftermath::leave() {
  // Leaving before the battle is over counts as running away.
  if (!battle.over()) battle.endBattle(battleOutcome::RUN);
  const std::string outcome = battle.fields().outcome().value();
  screen.decided = true;
  screen.menu.close();
  screen.newStats.reset();
  battle.clearAllVolatiles();
  if (outcome == battleOutcome::WIN) {
    BerryJuice::convertAfterBattle(battle.save(), battle.party());
    Voskrus::giveAfterBattle(battle.save(), battle.party());
  }
  fadeOut();
  if (Evolution::runsAfterBattle(outcome)) evolve();
  return outcome;
}

void Aftermath::fadeOut() {
  stage.view.clear();
  screen.set("message"_n, {});
  // Three steps, each held by the same pause, and the last value stays set.
  for (const uint8_t paler : {0x90, 0x40, 0x00}) {
    screen.fade = paler;
    screen.pause(4);
  }
}

void Aftermath::evolve() {
  const Value time = battle.fields().timeOfDay().raw();
  const EvolutionContext now{.timeOfDay = time.kind() == Kind::text ? std::optional(time.text()) : std::nullopt};
  // Each planned evolution becomes a visit of its own, in the order of the plan.
  for (const Evolution::Planned& planned : Evolution::plan(battle.data(), battle.party(), screen.grown, now))
    screen.then().visit("Gen2EvolutionAnim", Table::make({{"mon"_n, planned.mon},
                                                          {"entry"_n, planned.entry},
                                                          {"index"_n, planned.index},
                                                          {"party"_n, battle.party()}}));
}

}  // namespace kirvane::gen2
