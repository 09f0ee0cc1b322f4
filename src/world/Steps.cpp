#include "world/Steps.h"

#include "hooks/Runtime.h"
#include "ui/widgets/TextBox.h"
#include "world/OverworldController.h"
#include "world/field/Floors.h"
#include "world/field/StepCounters.h"

namespace kirvane {

namespace {

void tellMods(const Map& map, Cell cell) {
  if (!Runtime::wants("world.stepped"_n)) return;
  Runtime::emit("world.stepped"_n, Table::make({{"mapId"_n, map.id()}, {"x"_n, cell.x}, {"y"_n, cell.y}}));
}

// The first that takes the step ends it.
void afterCounters(OverworldController& world, const StepCounters& counters) {
  const Cell cell = world.player().cell();
  if (counters.takePlayerAway()) return;
  if (world.callHook("onStep"_n, {cell.x, cell.y}).truthy()) return;
  Floors::keepCyclingRules(world);
  if (Floors::checkBadgeGate(world) || Floors::checkSpinner(world) || Floors::checkWavrelCurrent(world) ||
      world.warps().takeUnderPlayer())
    return;
  // A hook may have begun something without taking the step.
  if (world.isFree() && !world.trainers().checkTrainerSight()) world.encounters().check();
}

}  // namespace

void Steps::complete(OverworldController& world) {
  if (world.byMod("onStepComplete"_n)) return;
  tellMods(world.map(), world.player().cell());
  // A scene that began meanwhile, such as that of a map entered over a seam, has the player now.
  if (world.runner().isRunning() || world.face().get("transitioning"_n).truthy()) return;
  const StepCounters counters(world);
  if (counters.notices().empty()) return afterCounters(world, counters);
  TextBox::show(world.game(), counters.notices(), world.later([&world, counters] { afterCounters(world, counters); }));
}

}  // namespace kirvane
