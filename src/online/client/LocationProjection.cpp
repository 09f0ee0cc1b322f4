/*
 * Takes a location from the server, checks it against the dataset, the snapshot and the step under
 * way, and then carries it into the save, the holdings, the fence and the visible map. The
 * projection repeats the preflight before its first write, so a location that is refused leaves
 * all of these alone. The kind of change decides how strict the check is and whether the map is
 * loaded or the player is only moved. A pending handoff stops halfway: the records are updated,
 * but the picture stays.
 */
#include "online/client/LocationProjection.h"

#include "base/Tables.h"
#include "core/Data.h"
#include "kirvane/Save.h"
#include "online/client/AuthoritativeClient.h"
#include "world/OverworldController.h"

namespace kirvane::online {

namespace {

// Looks only at the cells the warps stand on, not at where they lead.
bool hasWarp(const Table& data, const std::string& zone, Cell cell) {
  const auto warps = recordsOf(Data(data).maps().table(Value(zone)).table("warps"_n));
  return std::ranges::any_of(warps, [=](const Table& warp) { return Cell::of(warp) == cell; });
}

void requireOnMap(const Table& data, const OutsidePoint& point, std::string_view failure) {
  require(liesOnMap(data, point.zone, point), failure);
}

// A landing on the map in sight moves the player there; one beyond a door loads its map, as a warp does.
bool staysOnMap(const PlayerLocation& location, const Snapshot& snapshot, LocationChange::Kind kind) {
  return kind == LocationChange::Kind::inPlace ||
         (kind == LocationChange::Kind::landing && location.zone == snapshot.zone);
}

Table spotRecord(const OutsidePoint& point) {
  return Table::make({{"id"_n, point.zone}, {"x"_n, point.x}, {"y"_n, point.y}});
}

// A missing point becomes an empty value, so the callers can write the result without asking
// first.
Value outdoorOf(const std::optional<OutsidePoint>& point) {
  return point ? Value(spotRecord(*point)) : Value();
}

// A map's own entry writes them too, and the server's word is the last.
void writeAnchors(Table save, const PlayerLocation& location) {
  save.set("lastOutdoor"_n, outdoorOf(location.lastOutside));
  // Stays empty when the location has no heal point, and is written in that case too, so the point
  // of an earlier location doesn't linger in the save.
  Value heal;
  if (const auto& point = location.lastHeal)
    heal = Table::make({{"map"_n, point->zone},
                        {"x"_n, point->x},
                        {"y"_n, point->y},
                        {"facing"_n, directionName(point->facing)},
                        {"outdoor"_n, outdoorOf(point->lastOutside)}});
  save.set("lastHeal"_n, heal);
}

void writeTravels(const Table& data, Table save, const PlayerLocation& location) {
  save.set("repelSteps"_n, location.repelSteps);
  save.set("onBike"_n, location.travelMode == TravelMode::bike);
  // The list is built anew and replaces the one in the save. Zones that the local dataset doesn't
  // have are left out.
  Table visited = Table::make();
  for (const std::string& zone : location.visitedZones)
    if (!Data(data).maps().get(Value(zone)).absent()) visited.set(Value(zone), true);
  save.set("visited"_n, visited);
  writeAnchors(save, location);
}

void showPlayer(OverworldController& world, const PlayerLocation& location, bool moved,
                std::optional<Direction> nextStep) {
  Entity player = world.player();
  player.set("surfing"_n, location.travelMode == TravelMode::surf);
  player.set("onBike"_n, location.travelMode == TravelMode::bike);
  // The travel mode above is news even when nobody moves. The position is left alone for an
  // in-place change, and after a map load, which was given the cell and the facing itself.
  if (!moved) return;
  // Only the cell is corrected here. Going through place() and clearing the moving flag, as below,
  // is for a player who has no next step on the screen. The facing is that of the next step, not
  // the one in the location.
  if (nextStep) {  // it is on the screen, and goes on from this cell
    player.set("cellX"_n, location.cell.x);
    player.set("cellY"_n, location.cell.y);
    return player.face(*nextStep);
  }
  player.place(location.cell);
  player.set("authorityVisualMoving"_n, false);
  player.face(location.facing);
}

}  // namespace

bool completedStepLocationMatches(const Table& data, const Snapshot& snapshot, const PlayerState& player,
                                  const PlayerLocation& location) {
  const VisibleLocation seen = VisibleLocation::of(player, snapshot);
  // The snapshot may have caught up already, and then no step is needed to explain the location.
  if (location.visible() == seen) return true;
  if (player.mode != PlayerState::Mode::world || !player.movement) return false;
  const PlayerMovement& step = *player.movement;
  // A step that starts elsewhere than the snapshot's cell can't explain a location reached from
  // that cell.
  if (step.fromX != player.x || step.fromY != player.y) return false;
  if (location.world != seen.world || location.shard != seen.shard) return false;
  // The location must be as new as both the snapshot and the end of the step. With the snapshot at
  // tick 100 and the step ending at 108, a location from tick 107 is refused and one from 108
  // passes.
  if (location.serverTick < std::max(snapshot.serverTick, step.endTick)) return false;
  const Cell target{static_cast<int>(step.toX), static_cast<int>(step.toY)};
  // A hop or a spin ends as far away as it leads, and may turn the player on the way.
  const bool isOwnStep = !step.forcedKind && seen.cell.toward(location.facing) == target;
  // An ordinary step must lead to the cell that the location's facing points at. A forced one may
  // have any target other than the cell it started from.
  if (!isOwnStep && (!step.forcedKind || target == seen.cell)) return false;
  // Three ends are possible: another zone, the target itself, or some other cell of the same zone
  // when the target holds a warp, since a warp may lead back into its own zone.
  return location.zone != seen.zone || location.cell == target || hasWarp(data, seen.zone, target);
}

// The general rules come first and hold for each kind; the rules for a landing and for an in-place
// change follow. A warp needs no matching step, so for it the general rules are enough.
void preflightPlayerLocationProjection(AuthoritativeClient& client, const PlayerLocation& location,
                                       const LocationChange& change) {
  const Table data = client.game().data(), save = client.game().save();
  requireOnMap(data, {location.cell, location.zone}, "authority location references an unavailable local map");
  if (location.lastOutside)
    requireOnMap(data, *location.lastOutside, "authority location references an unavailable last outside map");
  if (location.lastHeal) {
    constexpr auto NO_HEAL_MAP = "authority location references an unavailable heal map";
    requireOnMap(data, *location.lastHeal, NO_HEAL_MAP);
    if (location.lastHeal->lastOutside) requireOnMap(data, *location.lastHeal->lastOutside, NO_HEAL_MAP);
  }
  const Snapshot* snapshot = client.snapshot();
  require(snapshot, "authority location arrived without a snapshot");
  const PlayerState* local = client.localPlayer();
  require(local, "authority location snapshot has no local player");
  require(location.world == snapshot->world, "authority location changed world");

  if (change.kind == LocationChange::Kind::landing) {
    PlayerLocation landing = location;
    if (change.handoffPending) landing.shard = snapshot->shard;  // the step was still taken on this one
    // Without a count in the change, value_or compares the location's count with itself, and that
    // part of the check passes.
    require(completedStepLocationMatches(data, *snapshot, *local, landing) &&
                location.repelSteps == change.repelSteps.value_or(location.repelSteps),
            "authoritative completed-step location is invalid");
  }
  if (change.kind != LocationChange::Kind::inPlace) return;
  // Here a missing count falls back on the save, unlike for a landing. If the save has 40 repel
  // steps and the change names none, the location must say 40; if the change says 39, it must say
  // 39.
  require(completedStepLocationMatches(data, *snapshot, *local, location) && location.zone == snapshot->zone &&
              location.repelSteps == change.repelSteps.value_or(save.get("repelSteps"_n).integer()),
          "same-map authority commit changed player location");
  const Overworld* world = Overworld::entered(client.game());
  // Before the overworld has been entered there is no visible map to compare, and the location is
  // accepted without this test.
  require(!world || world->map().id() == location.zone, "same-map authority commit differs from the visible map");
}

// The order counts: the prediction and the fence are settled first, then the save and the
// holdings, and the map and the player come last.
void projectPlayerLocation(AuthoritativeClient& client, const PlayerLocation& location, const LocationChange& change) {
  preflightPlayerLocationProjection(client, location, change);
  Game& game = client.game();
  // The preflight has made sure that there is a snapshot, so it can be dereferenced here.
  const Snapshot& snapshot = *client.snapshot();
  const bool sameMap = staysOnMap(location, snapshot, change.kind);
  std::optional<Direction> nextStep;
  // A predicted step can only go on if the player stays on this map and shard. After a map load or
  // during a handoff there is no cell on the screen from which it could continue.
  if (change.mayKeepNextStep && change.kind == LocationChange::Kind::landing && sameMap && !change.handoffPending)
    nextStep = client.prediction().continuesFrom(location.cell, location.zone, location.shard);
  if (!nextStep) client.prediction().drop();
  // Keeps both the old and the new zone, and the tick of the snapshot that the location was
  // checked against. Movement counts as rearmed only when a predicted step was kept.
  client.fence().location = LocationFence{.zone = location.zone,
                                          .shard = location.shard,
                                          .beforeZone = snapshot.zone,
                                          .cell = location.cell,
                                          .facing = location.facing,
                                          .baselineTick = snapshot.serverTick,
                                          .handoffPending = change.handoffPending,
                                          .movementRearmed = nextStep.has_value()};

  Table save = game.save();
  writeTravels(game.data(), save, location);
  auto& daycare = client.holdings().daycare;
  // The step count belongs to one revision of the daycare. If the held revision differs, the count
  // may be for another state of the boarder and is left out.
  if (daycare && daycare->boarder && daycare->revision == location.daycareRevision)
    daycare->steps = location.daycareSteps;
  client.holdings().location = location;
  // The save's travel data, the holdings and the fence are up to date at this point. The saved
  // cell, the map and the player are left as they are.
  if (change.handoffPending) return;

  // A warp comes here even when it leads to the zone in sight, so the other players are forgotten
  // and the flash goes out then as well.
  if (!sameMap) {
    client.world().forgetPlayers();
    save.set("flashLit"_n, {});
  }
  // Written before the test for the overworld, so the save has the right place even while no map
  // is shown.
  if (Player player = Save(save).player(); !player.absent()) {
    player.spot({location.zone, location.cell.x, location.cell.y});
    player.facing(location.facing);
  }
  auto* world = dynamic_cast<OverworldController*>(Overworld::entered(game));
  if (!world) return;
  if (!sameMap) {
    world->setMap(location.zone, location.cell, location.facing, {.via = "authority", .checkpoint = true});
    client.world().mapLoaded();
    writeAnchors(save, location);
  }
  showPlayer(*world, location, change.kind == LocationChange::Kind::landing && sameMap, nextStep);
  world->face().set("lastOutdoor"_n, outdoorOf(location.lastOutside));
  client.world().showFieldStory(location.fieldStoryFlags);
}

}  // namespace kirvane::online
