/*
 * Plays the cruise ship's departure. start swaps her blocks on the dock for the empty berth and
 * puts a small map made of the saved blocks into shipAnim. advance then counts steps until she has
 * moved by her own width, and calls onDone.
 */
#include "world/field/Departure.h"

#include "base/Merge.h"
#include "base/Tables.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

constexpr int FRAMES_A_PIXEL = 3;
constexpr Name MOORED_BLOCKS = "mooredBlocks"_n;

}  // namespace

void Departure::setMoored(Map dock, bool moored) {
  Table def = dock.def();
  // The saved blocks exist only while she is away, so their absence means moored. A second
  // unmooring would otherwise append the empty berth to them.
  if (moored == def.table(MOORED_BLOCKS).absent()) return;
  Table hers = def.ensure(MOORED_BLOCKS);
  for (int at = 0; at < SIZE_IN_BLOCKS.x * SIZE_IN_BLOCKS.y; at++) {
    const int row = at / SIZE_IN_BLOCKS.x, bx = FIRST_BLOCK.x + at % SIZE_IN_BLOCKS.x, by = FIRST_BLOCK.y + row;
    if (!moored) hers.append(dock.tiles().blockAt(bx, by).value_or(0));
    // Tables count from 1, hence at + 1. For at = 5 the row is 1 and the block (6, 2), which gets
    // 13 or her sixth saved block.
    dock.setBlock(bx, by, moored ? hers.get(at + 1).integer() : DOCK_SHIP_BLOCKS[row]);
  }
  if (moored) def.set(MOORED_BLOCKS, {});
  dock.rebuildPicture();
}

void Departure::start(OverworldController& world, const Function& onDone) {
  if (world.byMod("startSsCorvelleDeparture"_n, onDone)) return;
  const Map dock = world.map();
  setMoored(dock, false);
  Table ship = with(Merge::shallowCopy(dock), {{"id"_n, dock.id() + "_SHIP"}, {"renderer"_n, {}}});
  ship.meta(dock.meta());
  // Reads the blocks that setMoored has just saved, so it can't come before that call.
  ship.set("def"_n, with(Merge::shallowCopy(dock.def()), {{"width"_n, SIZE_IN_BLOCKS.x},
                                                          {"height"_n, SIZE_IN_BLOCKS.y},
                                                          {"blocks"_n, dock.def().get(MOORED_BLOCKS)}}));
  world.face().set("shipAnim"_n, Table::make({{"map"_n, ship}, {"t"_n, 0}, {"onDone"_n, onDone}}));
}

int Departure::sailed() const {
  return get("t"_n).integer() / FRAMES_A_PIXEL;
}

void Departure::advance(const Table& overworld) {
  Departure departure(overworld.get("shipAnim"_n));
  if (departure.absent()) return;
  departure.set("t"_n, departure.get("t"_n).number() + 1);
  if (departure.sailed() < SIZE_IN_BLOCKS.x * TileMap::BLOCK) return;
  const Value onDone = departure.get("onDone"_n);
  // Cleared before the call, as t stays past the limit and later steps come through here again.
  departure.set("onDone"_n, {});
  callBack(onDone);
}

}  // namespace kirvane
