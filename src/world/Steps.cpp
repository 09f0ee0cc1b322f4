#include "world/Steps.h"

#include "hooks/Runtime.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

void tellMods(const Map& map, Cell cell) {
  if (!Runtime::wants("world.stepped"_n)) return;
  Runtime::emit("world.stepped"_n, Table::make({{"mapId"_n, map.id()}, {"x"_n, cell.x}, {"y"_n, cell.y}}));
}

bool takesWarp(OverworldController& world, const Map& map, Cell cell) {
  const Table warp = map.warpAtCell(cell);
  if (warp.absent() || !map.isWarpTileCell(cell)) return false;
  world.takeWarp(warp.table("def"_n));
  return true;
}

}  // namespace

// The first that takes the step ends it.
void Steps::complete(OverworldController& world) {
  const Map map = world.map();
  const Cell cell = world.player().cell();
  tellMods(map, cell);
  if (world.runner().isRunning() || world.face().get("transitioning"_n).truthy()) return;
  if (world.callHook("onStep"_n, {cell.x, cell.y}).truthy()) return;
  if (takesWarp(world, map, cell)) return;
  // With battles, a trainer's sight comes here, and after it the wild encounter.
}

}  // namespace kirvane
