/*
 * Moves the player between maps behind a fade. take() resolves a warp record through
 * destinationOf() and hands the result to start(), which swaps the map at the fade's midpoint. The
 * two share marks on the world's table, set before start() and used up by it. The last outdoor
 * place lives both in the save and on that table, and must be written before the warp that leads
 * indoors, since exits to LAST_MAP are resolved against it.
 */
#include "world/Warps.h"

#include "audio/Sound.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/StateStack.h"
#include "display/transitions/Transition.h"
#include "hooks/ModTag.h"
#include "kirvane/Save.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"

namespace kirvane {

void Warps::reset() {
  underWay_ = 0;
  world_.face().set("transitioning"_n, false);
  world_.face().set("lastOutdoor"_n, world_.game().save().get("lastOutdoor"_n));
}

// Reading clears the mark, so one set for this warp can't affect the next.
bool Warps::takeMark(const Name& mark) {
  const bool set = world_.face().get(mark).truthy();
  world_.face().set(mark, {});
  return set;
}

void Warps::start(const std::string& mapId, Cell cell, std::optional<Direction> facing, const Function& onDone,
                  bool keepMusic) {
  const auto options = [&] { return Table::make({{"keepMusic"_n, keepMusic}}); };
  if (world_.byMod("startWarpTo"_n, mapId, cell, facing, onDone, options)) return;
  Game& game = world_.game();
  // Mods have declined by now; one that takes the warp over still finds the marks in place.
  // keepMusicOnce is taken before keepMusic is looked at, or a true argument would leave the mark
  // for a later warp.
  Arrival arrival{
      .via = "warp", .keepMusic = takeMark("keepMusicOnce"_n) || keepMusic, .throughDoor = takeMark("doorWarp"_n)};
  const FadeOptions fade{.color = takeMark("whiteFadeOnce"_n) ? WHITE : BLACK};
  world_.loadMap(mapId);  // raises while there is still someone to tell
  // The old map is still in place here, so the tile under the player tells going in from coming
  // out.
  if (arrival.throughDoor)
    Sound::play(game.data(), world_.map().isDoorTileCell(world_.player().cell()) ? "Door_In" : "Door_Out");

  const Function midpoint = world_.later([=, this] {
    StateStack& stack = world_.game().stack();
    // Looked up before setMap(), which may put something else on top.
    const Table top = stack.top();
    world_.setMap(mapId, cell, facing.value_or(world_.player().facing()), arrival);
    // A fade that still has to clear stays above whatever the new map has opened.
    if (objectOf<Transition>(top) && removeFrom(stack.states(), top)) stack.states().append(top);
  });
  const Function done = world_.later([onDone, this] {
    // With two warps under way the first to finish leaves a count of 1 and the flag stays true;
    // the second clears it. This comes before onDone, which may look at the flag or start another
    // warp.
    world_.face().set("transitioning"_n, --underWay_ > 0);
    callBack(onDone);
  });
  underWay_++;
  world_.face().set("transitioning"_n, true);
  game.stack().push(Held<Transition>::make(game, midpoint, done, true, fade));
}

// An exit to "LAST_MAP" names one of that map's warps. It counts when it is a door of this very building, as the two
// sides of a gate need; otherwise the player comes out where they went in.
std::optional<Warps::Destination> Warps::destinationOf(const Table& warp) const {
  const bool goesBack = warp.get("destMap"_n).text() == "LAST_MAP";
  const Table outdoor = world_.face().table("lastOutdoor"_n);
  const std::string mapId = (goesBack ? outdoor.get("id"_n) : warp.get("destMap"_n)).text();
  const Table def = Data(world_.game().data()).maps().table(Value(mapId));
  Table place = def.table("warps"_n).table(warp.get("destWarp"_n).integer());
  if (goesBack && place.get("destMap"_n).text() != world_.map().id() && !outdoor.get("x"_n).absent()) place = outdoor;
  if (place.absent() || Map::load(world_.game().data(), mapId).absent()) return std::nullopt;
  return {{mapId, Cell::of(place)}};
}

void Warps::take(const Table& warp) {
  if (world_.byMod("takeWarp"_n, warp)) return;
  const Map map = world_.map();
  const auto destination = destinationOf(warp);
  if (!destination) {
    Logger::warn("%swarp: %s has no way to %s, warp %s", ModTag::record(map.id()), map.id(), warp.get("destMap"_n),
                 warp.get("destWarp"_n));
    return;
  }
  // A warp between two rooms leaves the remembered place alone, so the way out survives a walk
  // through several floors.
  if (map.isOutside(world_.game().data())) rememberOutdoor(map.id(), Cell::of(warp));
  world_.face().set("doorWarp"_n, true);
  start(destination->mapId, destination->cell, {}, {}, false);
}

bool Warps::takeUnderPlayer() {
  const Cell cell = world_.player().cell();
  const Table warp = world_.map().warpAtCell(cell);
  if (warp.absent() || !world_.map().isWarpTileCell(cell)) return false;
  take(warp.table("def"_n));
  return true;
}

void Warps::rememberOutdoor(const std::string& mapId, Cell door) {
  if (world_.byMod("rememberOutdoor"_n, mapId, door)) return;
  Save save(world_.game().save());
  save.lastOutdoor({mapId, door.x, door.y});
  world_.face().set("lastOutdoor"_n, save.lastOutdoor());
}

// The first that exists wins: a mod's answer, the save's last heal, the boot data's, and at last
// the place where the game starts.
Table Warps::healPoint() const {
  if (const auto answer = world_.byMod<Table>("healPoint"_n); answer && !answer->absent()) return *answer;
  const Table saved = world_.game().save().table("lastHeal"_n), boot = Data(world_.game().data()).boot();
  if (!saved.absent()) return saved;
  if (!boot.table("lastHeal"_n).absent()) return boot.table("lastHeal"_n);
  return Table::make({{"map"_n, boot.get("startMap"_n)}, {"x"_n, boot.get("startX"_n)}, {"y"_n, boot.get("startY"_n)}});
}

void Warps::toHealPoint(const Function& onDone) {
  if (world_.byMod("warpToHealPoint"_n, onDone)) return;
  const Table point = healPoint(), outdoor = point.table("outdoor"_n);
  if (!outdoor.get("x"_n).absent()) {
    rememberOutdoor(outdoor.get("id"_n).text(), Cell::of(outdoor));
  } else if (!outdoor.absent()) {  // from a cartridge, which keeps no cell
    // Copied, so that the save doesn't share a table with the heal point. With no x in it,
    // destinationOf() keeps to the warp that the exit names.
    world_.game().save().set("lastOutdoor"_n, Merge::shallowCopy(outdoor));
    world_.face().set("lastOutdoor"_n, Save(world_.game().save()).lastOutdoor());
  }
  start(point.get("map"_n).text(), Cell::of(point), Direction::down, onDone, false);
}

}  // namespace kirvane
