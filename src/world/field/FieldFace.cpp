// The field moves, the tools and the floors, as scripts and mods call them on the overworld.
#include "world/OnWorld.h"
#include "world/field/Departure.h"
#include "world/field/Floors.h"
#include "world/field/Verdicts.h"

namespace kirvane {

// Makes the field moves, tools and floor checks callable by name on the overworld. Each entry
// takes the script's values by position, turns them into the types that the C++ side wants, and
// hands them to the world's Field, one of its subject members, Floors or Departure. Most calls
// thus go through the same methods that the engine's own code uses, including their questions to
// the mods. The surf and cut verdicts are returned as words looked up by the enum's number, so the
// order of SURF_WORDS and CUT_WORDS must match that of the enums.
const ObjectClass& fieldMethods() {
  using World = OverworldController&;
  using Given = const Values&;
  // Built on a thread's first call and kept as long as the thread, which is why a reference can be
  // returned. The lambdas capture nothing and get their world with the call, so the table holds no
  // state of any one world.
  static thread_local const ObjectClass shown(
      {{"partyKnows"_n, onWorld([](World world, Given given) { return world.field().partyKnows(given[0].text()); })},
       {"flyTo"_n, onWorld([](World world, Given given) { world.field().flyTo(given[0].text()); })},
       {"beginTeleportOut"_n, onWorld([](World world, Given) { world.field().beginTeleportOut(); })},
       {"useFlashFieldMove"_n,
        onWorld([](World world, Given given) { world.field().useFlashFieldMove(Function(given[0])); })},
       {"setDark"_n, onWorld([](World world, Given given) { world.field().darkness.setDark(given[0].truthy()); })},
       {"useSurfFieldMove"_n,
        onWorld([](World world, Given) { return SURF_WORDS[static_cast<size_t>(world.field().useSurfFieldMove())]; })},
       {"trySurf"_n,
        onWorld([](World world, Given given) { world.field().trySurf(cellAt(given, 0), Function(given[2])); })},
       {"stopSurfing"_n, onWorld([](World world, Given given) { world.field().stopSurfing(Function(given[0])); })},
       {"facingIsLandDismount"_n, onWorld([](World world, Given) { return world.field().surfing.facesLand(); })},
       {"useCutFieldMove"_n,
        onWorld([](World world, Given) { return CUT_WORDS[static_cast<size_t>(world.field().useCutFieldMove())]; })},
       {"tryCut"_n, onWorld([](World world, Given given) { return world.field().tryCut(cellAt(given, 0)); })},
       {"startCutTreeAnim"_n, onWorld([](World world, Given given) {
          // The cell takes the first two values, x and y, so the callback is the third. Entries
          // without a cell count their callback from the values before it.
          world.field().trees.startCutTreeAnim(cellAt(given, 0), Function(given[2]));
        })},
       {"useStrengthFieldMove"_n, onWorld([](World world, Given given) {
          world.field().useStrengthFieldMove(Table(given[0]), Function(given[1]));
        })},
       {"pushableAtCell"_n,
        onWorld([](World world, Given given) { return world.field().boulders.pushableAtCell(cellAt(given, 0)); })},
       {"checkBoulderPush"_n, onWorld([](World world, Given given) {
          // Scripts pass the direction as a value, which has to be turned into a Direction before
          // the push is tried.
          return world.field().boulders.checkBoulderPush(neededDirection(given[0]));
        })},
       {"startDustAnim"_n, onWorld([](World world, Given given) {
          world.field().boulders.startDustAnim(cellAt(given, 0), Function(given[2]));
        })},
       {"useVuzedarureFieldMove"_n, onWorld([](World world, Given given) {
          world.field().useVuzedarureFieldMove(Table(given[0]), Table(given[1]));
        })},
       {"facingIsShoreOrWater"_n, onWorld([](World world, Given) { return world.field().facingIsShoreOrWater(); })},
       {"goFishing"_n, onWorld([](World world, Given given) { world.field().goFishing(given[0].text()); })},
       {"hasHiddenItemLeft"_n, onWorld([](World world, Given) { return world.field().hasHiddenItemLeft(); })},
       {"checkSpinner"_n, onWorld([](World world, Given) { return Floors::checkSpinner(world); })},
       {"checkWavrelCurrent"_n, onWorld([](World world, Given) { return Floors::checkWavrelCurrent(world); })},
       {"boulderIntoHole"_n,
        onWorld([](World world, Given given) { return world.field().boulders.boulderIntoHole(Entity(given[0])); })},
       {"startSsCorvelleDeparture"_n,
        onWorld([](World world, Given given) { Departure::start(world, Function(given[0])); })},
       {"checkBadgeGate"_n, onWorld([](World world, Given) { return Floors::checkBadgeGate(world); })}},
      &fightMethods());
  return shown;
}

}  // namespace kirvane
