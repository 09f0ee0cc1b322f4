// Encounters, trainers and what follows a battle, as scripts and mods call them on the overworld.
#include "world/OnWorld.h"

namespace kirvane {

// Each entry turns the positional arguments of a call into the types that the C++ method takes,
// and gives back its answer where it has one. Most go to the same methods that the engine itself
// uses, so a call from a script passes the same checks.
const ObjectClass& fightMethods() {
  using World = OverworldController&;
  using Given = const Values&;
  // The last argument is off only when it is false, so leaving it out keeps the end text as
  // dialogue. The fourth has to be truthy to skip the battle text.
  const auto engageTrainer = [](World world, Given given) {
    world.engageTrainer(Entity(given[0]), Function(given[1]),
                        {given[2].text(), given[3].truthy(), given[4].text(), !given[5].isFalse()});
  };
  // Built at a thread's first call and kept for that thread's later ones.
  static thread_local const ObjectClass shown(
      {{"pushBattle"_n, onWorld([](World world, Given given) { world.pushBattle(Table(given[0])); })},
       {"afterBattle"_n,
        onWorld([](World world, Given given) { world.afterBattle(given[0].text(), Table(given[1])); })},
       {"restoreBattleContinuation"_n, onWorld([](World world, Given given) {
          return world.restoreBattleContinuation(Table(given[0]), Table(given[1]));
        })},
       {"isDungeonTransitionMap"_n, onWorld([](World world, Given) { return world.fights().isDungeon(); })},
       {"rollEncounter"_n, onWorld([](World world, Given given) {
          return world.encounters().rollEncounter(Table(given[0]), given[1].text());
        })},
       {"trainerDefeated"_n, onWorld([](World world, Given given) { return world.trainerDefeated(Entity(given[0])); })},
       {"checkTrainerSight"_n, onWorld([](World world, Given) { return world.trainers().checkTrainerSight(); })},
       {"startTrainerApproach"_n, onWorld([](World world, Given given) {
          // Without a distance the trainer counts as one step away and does not walk.
          world.trainers().startTrainerApproach(Entity(given[0]), given[1].integer(1));
        })},
       {"engageTrainer"_n, onWorld(engageTrainer)},
       {"offerGymTm"_n,
        onWorld([](World world, Given given) { world.offerGymTm(Table(given[0]), Function(given[1])); })}},
      &Screen::type());
  return shown;
}

}  // namespace kirvane
