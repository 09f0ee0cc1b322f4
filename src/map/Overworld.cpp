/*
 * Answers who stands where on the loaded map, and changes its people and blocks, by way of tables
 * on the overworld's face. The two lookups and replaceBlock first ask byMod, and an answer from
 * there ends the call. Adding and removing keep `npcs`, `entities` and `npcPool` in step.
 */
#include "map/Overworld.h"

#include "base/Tables.h"
#include "core/Game.h"
#include "hooks/Runtime.h"

namespace kirvane {

Overworld* Overworld::entered(const Game& game) {
  Overworld* overworld = objectOf<Overworld>(game.face().get("overworld"_n));
  return overworld && !overworld->map().absent() ? overworld : nullptr;
}

Entity Overworld::npcByIndex(int index) const {
  if (const auto answer = byMod<Entity>("npcByIndex"_n, index)) return *answer;
  const Table list = npcs();
  for (int i = 1; i <= list.length(); i++)
    if (Entity npc(list.get(i)); npc.def().get("index"_n).is(index)) return npc;
  return {};
}

Entity Overworld::npcAtCell(Cell cell) const {
  if (const auto answer = byMod<Entity>("npcAtCell"_n, cell)) return *answer;
  const Table list = npcs();
  for (int i = 1; i <= list.length(); i++)
    if (Entity npc(list.get(i)); npc.cell() == cell || npc.target() == cell) return npc;
  return {};
}

void Overworld::addNpc(const Entity& npc) {
  npcs().append(npc);
  entities().append(npc);
  face().table("npcPool"_n).set(Value(npc.id()), npc);
}

void Overworld::removeNpc(const Entity& npc) {
  removeFrom(npcs(), npc);
  removeFrom(entities(), npc);
  face().table("npcPool"_n).set(Value(npc.id()), {});
}

void Overworld::replaceBlock(int bx, int by, int block) {
  if (byMod("replaceBlock"_n, bx, by, block)) return;
  Map loaded = map();
  loaded.setBlock(bx, by, block);
  loaded.rebuildPicture();
  // The event's table is built only when something listens, and after block and picture have
  // changed.
  if (!Runtime::wants("world.block_replaced"_n)) return;
  Runtime::emit("world.block_replaced"_n,
                Table::make({{"mapId"_n, loaded.id()}, {"bx"_n, bx}, {"by"_n, by}, {"block"_n, block}}));
}

}  // namespace kirvane
