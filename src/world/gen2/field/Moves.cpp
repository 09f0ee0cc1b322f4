// What the moves do that take more than a line.
#include <algorithm>
#include <span>

#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "core/gen2/FlyPoints.h"
#include "kirvane/gen2/Roles.h"
#include "map/gen2/Context.h"
#include "systems/gen2/wild/Nests.h"
#include "world/gen2/EngineFlags.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Movements.h"
#include "world/gen2/People.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Walking.h"
#include "world/gen2/Warps.h"
#include "world/gen2/field/Field.h"
#include "world/gen2/fights/Battles.h"

namespace kirvane::gen2 {

// Only on the loaded map: the blocks of one beyond the seam would be loaded anew.
std::optional<int> Field::clearedBlockAhead() const {
  // A cell outside the map has no block to ask for, so the bounds come first. Obstacles are listed
  // by whole blocks, hence the division of the cell by the cells in a block.
  const Map map = world_.map();
  const Cell cell = world_.player().facingCell();
  if (!map.inBounds(cell)) return std::nullopt;
  const int block = map.blockAt(cell.x / Map::BLOCK_CELLS, cell.y / Map::BLOCK_CELLS);
  for (const auto& [obstructed, cleared] : CLEARED_BLOCKS)
    if (block == obstructed) return cleared;
  return std::nullopt;
}

// The cell and its block are looked up when the effect runs, not when the show starts. If the
// block is not one that can be cleared by then, the map stays as it is.
void Field::clearAhead(Sequence& then, Id id) {
  show_.play(then, id, {}, [this] {
    const Cell cell = world_.player().facingCell();
    if (const auto block = clearedBlockAhead())
      world_.map().setBlock(cell.x / Map::BLOCK_CELLS, cell.y / Map::BLOCK_CELLS, *block);
  });
}

// The state changes before the step, so the player already moves as a swimmer. The step is begun
// without waiting for it, as there is no sequence here.
void Field::takeToWater(const Monster& swimmer) {
  world_.walking().setState(swimmer.species() == roles::SURFBOARDER ? "surf_bram" : Walking::SURF);
  world_.movements().begin(world_.player(), {Movement::stepByte(world_.player().facing())});
}

void Field::climb(Sequence& then) {
  // The first step is taken without a test, so the caller must have made sure that there is a
  // waterfall. Further steps need both the routine's consent and water ahead, looked at from the
  // new cell, and the splash is shown again for each.
  do {
    show_.play(then, Id::waterfall);
    world_.movements().walk(then, world_.player(), {Movement::stepByte(Direction::up)});
  } while (world_.routines().waterfallContinues() && Permissions::surfable(ahead()));
}

void Field::smash(Sequence& then) {
  // The rock is found before the show and kept by the callback, so the one hidden is the one that
  // was faced at the start.
  const Npc rock = world_.npcAt(world_.player().facingCell());
  show_.play(then, Id::rockSmash, {}, [this, rock] { world_.people().show(rock, false); });
  // Nothing under the rock is a normal result: meet then gives false and no battle follows.
  world_.battles().meet(world_.encounters().underRock());
}

// The message is said only if there is nobody to meet.
void Field::battleOrSay(Sequence& then, const Encounters::Foe& foe, const char* nobody) {
  if (!world_.battles().meet(foe)) then.say(Strings::get(nobody));
}

// Those of the region that the player is in, or else of the first. The plateau lies between the two and is reached from
// both, so the second needs a place besides it.
Table Field::flyRows() const {
  // A point needs its flag set and a spawn that exists, since a flight to a missing one would have
  // nowhere to land.
  const auto isOpen = [this](const FlyPoint& point) {
    return world_.engineFlags().get(point.flag) && world_.warps().spawn(point.spawn);
  };
  const auto isOpenTown = [&](const FlyPoint& point) { return point.flag != PLATEAU_FLYPOINT_FLAG && isOpen(point); };
  // AMBREL_FLYPOINT counts from 1, hence the subtraction here and the ++place before the
  // comparison in the loop. If it were 3, the span would start at index 2, and that same point
  // would be place 3.
  const std::span ofAmbrel = std::span(FLYPOINTS).subspan(AMBREL_FLYPOINT - 1);
  const bool showsAmbrel =
      Nests::regionOf(world_.landmark()) == Nests::Region::ambrel && std::ranges::any_of(ofAmbrel, isOpenTown);
  Table rows = Table::make();
  int place = 0;
  for (const FlyPoint& point : FLYPOINTS) {
    const bool inAmbrel = ++place >= AMBREL_FLYPOINT;
    // The plateau is let through for either region, but like the others only while it is open.
    if ((inAmbrel == showsAmbrel || point.flag == PLATEAU_FLYPOINT_FLAG) && isOpen(point))
      rows.append(Table::make({{"landmark"_n, point.landmark}, {"spawn"_n, point.spawn}, {"flag"_n, point.flag}}));
  }
  return rows;
}

// Whoever backs out is in the menu that they came from.
void Field::pickWhereToFly(const Monster& flyer) {
  const Table options = Table::make({{"fly"_n, flyRows()},
                                     {"flyMon"_n, flyer},
                                     {"currentLandmark"_n, orAbsent(Context(world_.game()).currentLandmark())}});
  world_.open("Gen2Dozirive", options, {"onFly"_n, "onClose"_n}, world_.later([this, flyer](const Values& picked) {
    const auto place = world_.warps().spawn(picked[0].text());
    // Without a known spawn the menus stay open, because the stack is cleared only after this
    // test.
    if (!place) return;
    world_.game().stack().clear();
    world_.play([this, place, flyer](Sequence& then) { fly(then, *place, flyer); });
  }));
}

// The order hides the change: the flyer leaves, the screen turns white, and only then do the state
// and the map change. The state is reset before the jump, so that one who was surfing or cycling
// arrives on foot. land has to come last, as it makes the player visible again.
void Field::fly(Sequence& then, const Place& place, const Monster& flyer) {
  show_.takeOff(then, flyer);
  world_.effects().fadeOut(MapEffects::Tint::white);
  world_.wait(then, MapEffects::FADE_FRAMES);
  world_.walking().setState(Save::PLAYER_NORMAL, false);
  world_.warps().jump(place, EntryMethod::flight);
  show_.land(then, flyer);
}

}  // namespace kirvane::gen2
