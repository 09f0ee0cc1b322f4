/*
 * Brings snapshots into the overworld without undoing what results and predictions have already
 * shown. syncWorld is the main path: it holds back while a location fence is open, reconciles the
 * prediction, changes the map if needed, applies a new tick's contents, and then draws the local
 * player and the others. Contents are applied when the tick or map changes, positions on every
 * pass. worldProjection_ remembers what was last put on the map, so that only differences are
 * applied, and it is replayed when a load has wiped them.
 */
#include "online/client/WorldSync.h"

#include "audio/Sound.h"
#include "kirvane/Save.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/VisibleLocation.h"
#include "online/client/movement/VisualStep.h"
#include "world/OverworldController.h"

namespace kirvane::online {

namespace {

// A player without a zone id counts as being in the snapshot's zone.
void requireInZone(const PlayerState& player, const Snapshot& snapshot, std::string_view failure) {
  require(player.zoneId.value_or(snapshot.zone) == snapshot.zone, failure);
}

std::vector<ServersMap::Boulder> bouldersOf(const std::vector<Snapshot::Boulder>& boulders) {
  std::vector<ServersMap::Boulder> all;
  for (const Snapshot::Boulder& boulder : boulders) all.push_back({boulder, boulder.objectId, boulder.visible});
  return all;
}

}  // namespace

WorldSync::WorldSync(AuthoritativeClient& client) : client_(client), others_(client.game()) {}

// Also null when what has been entered is some other kind of overworld, so callers have to test
// it.
OverworldController* WorldSync::world() const {
  return dynamic_cast<OverworldController*>(Overworld::entered(client_.game()));
}

// The overworld makes a new player whenever it is entered.
Avatar& WorldSync::localAvatar() {
  const Entity player = client_.game().overworld().player();
  // A fresh Avatar also starts with fresh stride and hop counters.
  if (!localAvatar_.entity().is(player)) localAvatar_ = Avatar(player);
  return localAvatar_;
}

void WorldSync::restart() {
  prediction_.drop();
  lastSynced_.reset();
  worldProjection_.reset();
  lastCue_.reset();
  forgetPlayers();
}

void WorldSync::leave() {
  restart();
  if (OverworldController* world = this->world()) legendaries_.leave(*world);
}

// Clearing lastSynced_ makes the same snapshot count as new on the next sync, so the others can be
// taken from it again.
void WorldSync::forgetPlayers() {
  others_.forget();
  lastSynced_.reset();
}

void WorldSync::syncWorld() {
  OverworldController* world = this->world();
  if (!client_.isAdmitted() || !client_.snapshot() || !world) return;
  // Ahead of the fence, so that a fade goes on while the new location is awaited.
  world->serversMap().advanceFade();
  const Snapshot& snapshot = *client_.snapshot();
  require(client_.localPlayer(), "authority snapshot has no local player");
  const PlayerState& local = *client_.localPlayer();
  requireInZone(local, snapshot, "local player zone differs from authority snapshot");
  if (awaitsProjectedLocation(snapshot, local)) return;

  prediction_.reconcilePrediction(snapshot, local);
  // Any other tick counts as newer, a lower one too, and so does an empty lastSynced_. mapIsNew
  // must be worked out before switchMap, which changes the map's id.
  const bool mapIsNew = world->map().id() != snapshot.zone, isNewer = lastSynced_ != snapshot.serverTick || mapIsNew;
  if (mapIsNew) switchMap(*world, snapshot, local);
  if (isNewer) {
    for (const PlayerState& player : snapshot.players)
      requireInZone(player, snapshot, "visible player belongs to another authority map");
    applyTravels(*world, snapshot, local);
    syncWorldProjection(*world, snapshot, local.flashLit, mapIsNew);
  }
  const double renderTick = client_.clock().renderTick();
  prediction_.adoptHeldAuthorityMovement(snapshot, local, client_.input().sent(), renderTick);
  showLocalPlayer(snapshot, local);
  others_.sync(snapshot, client_.playerId(), renderTick, isNewer);
  lastSynced_ = snapshot.serverTick;
}

// A result has put the player somewhere that the snapshots don't show yet. The older place isn't shown again.
bool WorldSync::awaitsProjectedLocation(const Snapshot& snapshot, const PlayerState& local) {
  auto& fence = client_.fence().location;
  if (!fence) return false;
  const bool isReached = snapshot.zone == fence->zone;
  const bool isLeftAgain = !isReached && snapshot.zone != fence->beforeZone;  // two moves came in one update
  // Say a warp leads from zone A to B. Snapshots of A keep the fence up; the first of B, or of
  // some third zone, takes it down. For a warp within A at baseline tick 40 the zone can't tell
  // old from new, so tick 40 still waits and 41 ends it.
  if (isLeftAgain || (isReached && (fence->zone != fence->beforeZone || snapshot.serverTick > fence->baselineTick))) {
    fence.reset();
    return false;
  }
  // Only reached for a move within one zone, where the map is right and just the tick is old.
  // Predicted steps can still be drawn there.
  if (isReached) prediction_.applyLocalPrediction(localAvatar(), local, client_.clock().renderTick());
  return true;
}

void WorldSync::switchMap(OverworldController& world, const Snapshot& snapshot, const PlayerState& local) {
  const Cell cell{static_cast<int>(local.x), static_cast<int>(local.y)};
  // Checked before anything is forgotten or loaded, so a refused cell leaves the present map as it
  // was.
  require(liesOnMap(client_.game().data(), snapshot.zone, cell),
          "authority snapshot references an unavailable local map");
  forgetPlayers();
  world.setMap(snapshot.zone, cell, local.facing, {.via = Arrival::BY_SERVER, .checkpoint = true});
}

void WorldSync::applyTravels(OverworldController& world, const Snapshot& snapshot, const PlayerState& local) {
  Table save = client_.game().save();
  save.set("onBike"_n, local.onBike);
  Entity player = world.player();
  player.set("surfing"_n, local.surfing);
  player.set("onBike"_n, local.onBike);
  world.face().set("strengthActive"_n, local.strengthActive);
  if (Player saved = Save(save).player(); !saved.absent()) {
    saved.spot({snapshot.zone, static_cast<int>(local.x), static_cast<int>(local.y)});
    saved.facing(local.facing);
  }
}

void WorldSync::syncWorldProjection(OverworldController& world, const Snapshot& snapshot, bool flashLit,
                                    bool mapIsNew) {
  ServersMap& map = world.serversMap();
  const bool isAnew = mapIsNew || !worldProjection_ || worldProjection_->zone != snapshot.zone;
  // The new projection has empty lists, so whatever the snapshot holds differs from them and gets
  // applied. Empty lists need no work on a freshly loaded map.
  if (isAnew) worldProjection_ = WorldProjection{.zone = snapshot.zone};
  WorldProjection& shown = *worldProjection_;
  // Compares and stores in one go. It has to stand on the left of "|| isAnew" below: the other way
  // round, a new map would skip the call and the value would never be stored.
  const auto differs = [&](auto& held, const auto& now) { return held != now && (held = now, true); };

  if (differs(shown.flashLit, flashLit) || isAnew) {
    // Unlit is stored as an empty value, not as false.
    client_.game().save().set("flashLit"_n, flashLit ? Value(true) : Value());
    if (flashLit && world.face().get("dark"_n).truthy()) world.field().darkness.setDark(false);
  }
  if (differs(shown.cutCells, snapshot.cutCells))
    for (const Cell cell : shown.cutCells) map.applyAuthoritativeCut(cell, false);
  // The last argument is true only for a change on a map that is already shown. A new map and
  // putBack pass false.
  if (differs(shown.boulders, snapshot.boulders)) map.applyAuthoritativeBoulders(bouldersOf(shown.boulders), !isAnew);
  if (differs(shown.fieldStoryFlags, snapshot.fieldStoryFlags)) map.applyAuthoritativeFieldStory(shown.fieldStoryFlags);
  if (differs(shown.legendaryEvents, snapshot.legendaryEvents) || isAnew)
    legendaries_.syncLegendaryEvents(world, snapshot);
}

void WorldSync::showLocalPlayer(const Snapshot& snapshot, const PlayerState& local) {
  const double renderTick = client_.clock().renderTick();
  Avatar& avatar = localAvatar();
  // The server's state goes first and the prediction over it. In the other order syncAvatar would
  // put the player back at the server's position.
  avatar.syncAvatar(local, renderTick, snapshot.routeEpoch, snapshot.shard);
  avatar.countHop();
  prediction_.applyLocalPrediction(avatar, local, renderTick);
  cueSpinner(local);
}

// One sound for each path on arrows. Other forced ones in between neither play it nor make way for the next.
void WorldSync::cueSpinner(const PlayerState& local) {
  const auto& movement = local.movement;
  // Standing still or walking freely clears the memory. A forced movement of another kind leaves
  // at the next line and keeps it.
  if (!movement || !movement->forcedKind) return lastCue_.reset();
  if (movement->forcedKind != PlayerMovement::Forced::spinner || lastCue_ == movement->startTick) return;
  lastCue_ = movement->startTick;
  Sound::play(client_.game().data(), "Arrow_Tiles");
}

// The world and the fence are looked up each time the prediction asks, not when this is made. The
// closure holds this object's pointer and mustn't outlive it, and it needs a snapshot to be there
// when asked.
LocalPrediction::MayStep WorldSync::mayPredict() const {
  return [this](Cell from, Direction direction) {
    const OverworldController* world = this->world();
    return world && !client_.fence().hasPendingAuthorityMutation() &&
           canPredictVisualStep(*world, *client_.snapshot(), client_.playerId(), from, direction);
  };
}

void WorldSync::startPrediction() {
  if (const PlayerState* local = client_.localPlayer())
    prediction_.start(*client_.snapshot(), *local, client_.input().sent(), mayPredict());
}

bool WorldSync::continueLocalPrediction() {
  const InputPacing& input = client_.input();
  const PlayerState* local = client_.localPlayer();
  return local &&
         prediction_.continueLocalPrediction(*local, input.direction(), input.brake(), input.sent().seq, mayPredict());
}

std::vector<Table> WorldSync::drawPlayers() const {
  const OverworldController* world = this->world();
  // While the map and the snapshot disagree, as during a warp, nobody is drawn, since their cells
  // belong to the other map.
  const bool isShown = world && client_.snapshot() && client_.snapshot()->zone == world->map().id();
  return isShown ? others_.drawPlayers() : std::vector<Table>();
}

// What every load of a map undoes.
void WorldSync::putBack(OverworldController& world) {
  // A projection of another zone is of no use here: the next sync finds the zone changed and
  // applies everything anew.
  if (!worldProjection_ || worldProjection_->zone != world.map().id()) return;
  // Replayed from the stored lists, because the next sync would compare the snapshot with them,
  // find no difference and leave the reloaded map bare.
  for (const Cell cell : worldProjection_->cutCells) world.serversMap().applyAuthoritativeCut(cell, false);
  world.serversMap().applyAuthoritativeBoulders(bouldersOf(worldProjection_->boulders), false);
  legendaries_.syncLegendaryEvents(world, *client_.snapshot());
}

void WorldSync::mapLoaded() {
  forgetPlayers();
  if (OverworldController* world = this->world()) putBack(*world);
}

void WorldSync::reloadInPlace() {
  OverworldController* world = this->world();
  if (!world) return;
  world->serversMap().reloadInPlace();
  putBack(*world);
}

void WorldSync::showStoryObject(const std::string& objectId) {
  if (OverworldController* world = this->world()) world->serversMap().applyAuthoritativeStoryObject(objectId);
}

// worldProjection_ is left alone on purpose of order: a snapshot that still has the older flags
// shows no difference and so doesn't undo this.
void WorldSync::showFieldStory(const std::map<std::string, bool>& flags) {
  if (OverworldController* world = this->world()) world->serversMap().applyAuthoritativeFieldStory(flags);
}

}  // namespace kirvane::online
