/*
 * Moves the player between maps by warps, falls, teleports and whiteouts. A destination is first
 * worked out as a Place, or none if it leads nowhere; travel then fades out, and jump sets the map
 * and starts the fade in. The functions that take a Sequence wait on it, so they belong inside a
 * scene. The world's backupWarp answers warps that lead back, and the save's blackoutMap decides
 * where a whiteout ends.
 */
#include "world/gen2/Warps.h"

#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/gen2/Boxes.h"
#include "save/gen2/NewGame.h"
#include "systems/gen2/BugContest.h"
#include "world/gen2/Entry.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Movements.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Scripts.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/Walking.h"

namespace kirvane::gen2 {

namespace {

constexpr int FALL_HEIGHT = 96;

Table spawnsOf(const World& world) {
  return world.data().landmarks().table("spawns"_n);
}

std::string spawnOn(const World& world, const Value& mapId) {
  // Sorted entries make the choice stable when several spawns share a map. A map without a spawn
  // gives HOME_SPAWN.
  for (const auto& [id, spawn] : sortedEntries(spawnsOf(world)))
    if (!mapId.absent() && Table(spawn).get("map"_n).is(mapId)) return id.text();
  return HOME_SPAWN;
}

}  // namespace

// Healing is what Boxes::enterBox does to a monster, so a change there changes this too.
void healParty(const Save& save) {
  for (const Monster& monster : save.party()) Boxes::enterBox(monster);
}

std::optional<Place> Warps::ofWarp(const std::string& mapId, int warp) const {
  const WarpDef found = MapDef(world_.data().maps().get(Value(mapId))).warps().at(warp);
  // The place has no facing, so the player keeps the one they have.
  return found.absent() ? std::nullopt : std::optional(Place{mapId, found.cell()});
}

std::optional<Place> Warps::spawn(const std::string& id) const {
  const Table row = spawnsOf(world_).table(Value(id));
  const Value map = row.get("map"_n);
  // A spawn may name a map that the data does not hold.
  if (map.absent() || world_.data().maps().table(map).absent()) return std::nullopt;
  return Place{map.text(), Cell::of(row), Direction::down};
}

std::optional<Place> Warps::healPoint() const {
  return spawn(spawnOn(world_, world_.save().get("blackoutMap"_n)));
}

std::string Warps::backupMap() const {
  return Table(world_.get("backupWarp"_n)).get("map"_n).text();
}

std::optional<Place> Warps::wayBack() const {
  return ofWarp(backupMap(), Table(world_.get("backupWarp"_n)).get("warp"_n).integer());
}

void Warps::setBackupWarp(const std::string& mapId, int warp) {
  world_.set("backupWarp"_n, Table::make({{"map"_n, mapId}, {"warp"_n, warp}}));
}

void Warps::setBlackoutMap(const std::string& mapId) {
  if (mapId.empty()) return;
  world_.save().set("blackoutMap"_n, mapId);
  // The spawn is derived from the map, so both are written together.
  world_.save().set("spawn"_n, spawnOn(world_, mapId));
}

// Where the warp under the player leads. The way back is noted.
std::optional<Place> Warps::passUnderfoot() {
  const Map map = world_.map();
  const int number = map.warpAt(world_.player().cell());
  // Warp numbers start above 0, which stands for no warp.
  if (!number) return std::nullopt;
  const WarpDef warp = map.def().warps().at(number);
  const bool back = warp.destWarp() == WarpDef::BACK;
  const std::optional<Place> place = back ? wayBack() : ofWarp(warp.destMap(), warp.destWarp());
  if (!place) {
    Logger::warn("gen2 world: warp %d of %s leads nowhere", number, map.id());
    return std::nullopt;
  }
  const MapDef there(world_.data().maps().get(Value(place->map)));
  // A target warp that itself leads back needs to know where the player came from. Going from warp
  // 3 of a map into such a lift notes {map, 3}, and leaving it resolves to that warp's cell. When
  // going back, destWarp is only the BACK mark and no index.
  const bool intoALift = !back && there.warps().at(warp.destWarp()).destWarp() == WarpDef::BACK;
  if (intoALift || (map.def().isOutdoor() && !there.isOutdoor())) setBackupWarp(map.id(), number);
  return place;
}

// The check is disarmed even when no warp lies underfoot.
std::optional<Place> Warps::takeArmedPlace() {
  return std::exchange(armed_, false) ? passUnderfoot() : std::nullopt;
}

bool Warps::takeUnderfoot() {
  const std::optional<Place> place = passUnderfoot();
  if (!place) return false;
  // Read now, as the player stands on another map once the scene has travelled.
  const int ground = world_.map().cellCollision(world_.player().cell());
  // A warp panel counts as a door but still spins, which is why the inner travel takes the spin
  // apart from the method.
  const EntryMethod method = ground == collision("HOLE") ? EntryMethod::fall : EntryMethod::door;
  world_.play([this, place, method, spins = ground == collision("WARP_PANEL")](Sequence& then) {
    world_.sounds().playWarp();
    if (spins) world_.movements().walk(then, world_.player(), {Movement::TELEPORT_FROM});
    travel(then, *place, method, spins);
  });
  return true;
}

void Warps::jump(const Place& place, EntryMethod method) {
  // Taken before clear wipes it: a picture already faded comes back from the same colour.
  const MapEffects::Tint tint = world_.effects().fadeLevel() > 0 ? world_.effects().tint() : MapEffects::Tint::white;
  world_.entry().setMap(place, method);
  world_.effects().clear();
  world_.effects().fadeIn(tint);
}

void Warps::travel(Sequence& then, const Place& place, EntryMethod method) {
  const bool spins = method == EntryMethod::teleport;
  if (spins) {
    world_.sounds().play("Sfx_Warp");
    world_.movements().walk(then, world_.player(), {Movement::TELEPORT_FROM});
  }
  travel(then, place, method, spins);
}

// The caller has done the spin before the departure; this does the one on arrival. jump has
// already started the fade in, so each branch only has to fill the time.
void Warps::travel(Sequence& then, const Place& place, EntryMethod method, bool spinsDown) {
  world_.effects().fadeOut(MapEffects::Tint::white);
  world_.wait(then, MapEffects::FADE_FRAMES);
  jump(place, method);
  if (spinsDown) {
    world_.sounds().play("Sfx_Arrive");
    world_.movements().walk(then, world_.player(), {Movement::TELEPORT_TO});
  } else if (method == EntryMethod::fall) {
    drop(then);
  } else {
    world_.wait(then, MapEffects::FADE_FRAMES);
  }
}

void Warps::drop(Sequence& then) {
  constexpr int FRAMES = 24, JOLT_FRAMES = 12;
  for (int frame = 0; frame < FRAMES; frame++) {
    // The fall speeds up with the square of the frame: -96 at frame 0, -72 at 12 and -8 at 23,
    // before the offset is set to 0. Multiplying first keeps the integer division from rounding
    // the fraction to nothing.
    world_.player().spriteYOffset(FALL_HEIGHT * frame * frame / (FRAMES * FRAMES) - FALL_HEIGHT);
    world_.wait(then, 1);
  }
  world_.player().spriteYOffset(0);
  world_.sounds().play("Sfx_Boulder");
  world_.effects().earthquake(0, JOLT_FRAMES);
  world_.wait(then, JOLT_FRAMES);
}

void Warps::warpToSpawn() {
  // Whoever blacked out surfing or cycling arrives on foot. This holds even if there is no heal
  // point to jump to.
  world_.walking().setState(Save::PLAYER_NORMAL, false);
  if (const auto place = healPoint()) jump(*place, EntryMethod::warp);
}

void Warps::whiteout(Sequence& then) {
  then.say(Strings::get("{PLAYER} is out of\nuseable KIRVANE!\f{PLAYER} whited\nout!"));
  // Comes before the contest is looked at, so the party is healed on both ways out. The contest's
  // way keeps the money whole.
  healParty(world_.save());
  if (BugContest(world_.save()).isActive())
    return world_.scripts().queue(world_.numbers().standardScript("BugContestResultsWarpScript"));
  world_.routines().run("HalveMoney");
  world_.effects().fadeOut(MapEffects::Tint::white);
  world_.wait(then, 4 * MapEffects::FADE_FRAMES);
  warpToSpawn();
  if (world_.scripts().running()) world_.people().loseSight();
  // Without a heal point no jump has begun a fade in, and the picture would stay white.
  world_.effects().fadeIn(MapEffects::Tint::white);
  world_.wait(then, MapEffects::FADE_FRAMES);
}

}  // namespace kirvane::gen2
