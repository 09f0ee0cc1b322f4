/*
 * Brings the game's world into line with the latest server snapshot, once per update. show() sets
 * the clock, has the cartridge checked, changes the map if the zone differs, applies travel mode
 * and block edits, then collects everybody to be seen. The map change has to come first, because
 * block edits and object numbers are both read against the current map. Avatars, legendaries and
 * walkers' last steps are kept between calls, so that the same figures move on smoothly. The map's
 * own lists are rebuilt only when the sequence of ids differs from the one last shown.
 */
#include "online/gen2/world/OnlineWorld.h"

#include "base/Tables.h"
#include "core/Game.h"
#include "core/gen2/Clock.h"
#include "online/gen2/profile/SpeciesNumbers.h"
#include "online/gen2/protocol/AgreedNames.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Numbers.h"
#include "world/gen2/People.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Walking.h"
#include "world/gen2/field/Field.h"

namespace kirvane::gen2::wire {

namespace {

// Somebody on the way from one cell to another, this far.
void lead(Npc npc, Cell from, Cell to, double progress, bool isHop = false) {
  // A finished way needs the target cell alone; the walking fields below are for somebody still
  // between cells.
  if (progress >= 1) return npc.place(to);
  npc.place(from);
  // Interpolates in cells and rounds down to a whole pixel: from 3 to 4 at progress 0.5 gives 3.5
  // cells' worth of pixels.
  const auto pixel = [&](int start, int end) { return std::floor(Cell::PIXELS * (start + (end - start) * progress)); };
  // The parity of the starting cell picks the foot: leaving (3,4) sums to 7 and flips, leaving
  // (4,4) sums to 8 and doesn't, so steps in a row alternate.
  with(npc, {{"moving"_n, true},
             {"targetX"_n, to.x},
             {"targetY"_n, to.y},
             {"px"_n, pixel(from.x, to.x)},
             {"py"_n, pixel(from.y, to.y)},
             {"strideClock"_n, static_cast<int>(progress * Entity::STRIDE_FRAMES)},
             {"stepFlip"_n, (from.x + from.y) % 2 != 0},
             {"hopping"_n, isHop ? true : Value()},
             {"stepFramesCur"_n, 1},
             {"progress"_n, 2 * progress}});  // of a hop over two cells
}

// The same, as the server has told of it, at this tick.
template <class Way>
void follow(Npc npc, const Way& way, double tick, bool isHop = false) {
  // A way from tick 100 to 108 seen at tick 102 is a quarter done. The clamp keeps somebody on the
  // first cell before 100 and on the last after 108.
  const double ticks = static_cast<double>(way.endTick - way.startTick);
  lead(npc, way.from, way.to, std::clamp((tick - static_cast<double>(way.startTick)) / ticks, 0.0, 1.0), isHop);
}

// Splits a fractional position into the cell being left and the progress towards the next one in
// the facing direction. At x 4.25 facing right that is cell 4 and 0.25; facing left it is cell 5
// and 0.75, hence the rounding up for left and up.
void showPose(Npc npc, const MovementPresentation::Pose& pose) {
  const bool isForward = pose.facing == Direction::right || pose.facing == Direction::down;
  const auto begin = [=](double at) { return static_cast<int>(isForward ? std::floor(at) : std::ceil(at)); };
  const Cell from{begin(pose.x), begin(pose.y)};
  npc.face(pose.facing);
  lead(npc, from, from.toward(pose.facing), std::abs(pose.x - from.x) + std::abs(pose.y - from.y));
}

// Whom the server's story has put there doesn't turn.
Direction storyFacing(int movement) {
  // Movement types that swing between directions get one fixed side here, and whatever isn't
  // listed faces down.
  const auto isOf = [=](auto... types) { return ((movement == types) || ...); };
  if (isOf(movementType("FACE_LEFT"), movementType("PACE_LEFT_RIGHT"), movementType("TURN_LEFTWARDS")))
    return Direction::left;
  if (isOf(movementType("FACE_RIGHT"), movementType("TURN_RIGHTWARDS"))) return Direction::right;
  return isOf(movementType("FACE_UP")) ? Direction::up : Direction::down;
}

const char* stateFor(TravelMode mode) {
  return mode == TravelMode::surf ? Walking::SURF : mode == TravelMode::bike ? Walking::BIKE : Save::PLAYER_NORMAL;
}

// Looks at the neighbors of the map now loaded, so it has to be asked before setMap replaces that
// map.
bool isAround(const World& world, const std::string& mapId) {
  for (const Neighbor& neighbor : ListOf<Neighbor>(world.face().get("neighbors"_n)))
    if (neighbor.map().id() == mapId) return true;
  return false;
}

// The zone counts as well as the flag, since the table's numbers are places among the lab's
// objects and would pick others on another map.
bool showsStarterTable(const Snapshot& snapshot, const OnlineWorld::View& view) {
  return view.hasStarterTable && snapshot.zone == agreed::STARTER_LAB;
}

}  // namespace

// The snapshot must hold the player named by view.self, whose entry is used at once.
void OnlineWorld::show(const Snapshot& snapshot, const View& view) {
  const Player& player = *snapshot.player(view.self);
  if (const auto& clock = snapshot.clock)
    Clock::setAuthoritative(
        world_.save(),
        Table::make({{"weekday"_n, clock->weekday}, {"hour"_n, clock->hour}, {"minute"_n, clock->minute}}));
  // Several updates may show the same snapshot, so the cartridge is checked once per server tick
  // and not once per picture.
  if (std::exchange(checkedTick_, snapshot.serverTick) != snapshot.serverTick && cartridge_) {
    cartridge_->check(snapshot);
    if (showsStarterTable(snapshot, view)) cartridge_->checkStarterTable();
  }
  if (world_.map().id() != snapshot.zone) enter(snapshot, player);
  showField(snapshot.field);
  world_.entry().applyPalettes();

  // present() has already moved each figure through its shared table, so with the same ids in the
  // same order the lists can stay. After enter() listed_ holds nothing, which differs even from an
  // empty list, so the map's own people are replaced in any case.
  const std::vector<Npc> people = present(snapshot, view);
  std::vector<std::string> ids;
  for (const Npc& npc : people) ids.push_back(npc.id());
  if (std::exchange(listed_, ids) == ids) return;
  Table npcs = Table::make(), entities = Table::list({world_.player()});
  for (const Npc& npc : people) npcs.append(npc), entities.append(npc);
  // Of those on the maps around, the server tells nothing.
  with(world_.face(), {{"npcs"_n, npcs}, {"entities"_n, entities}, {"ghosts"_n, Table::make()}});
  world_.people().dress();
}

// Picks how the map is entered: boot when there was none, connection when the new zone borders the
// old one, door otherwise.
void OnlineWorld::enter(const Snapshot& snapshot, const Player& player) {
  const bool overSeam = !world_.map().absent() && isAround(world_, snapshot.zone);
  world_.entry().setMap({snapshot.zone, player.cell, player.facing}, world_.map().absent() ? EntryMethod::boot
                                                                     : overSeam            ? EntryMethod::connection
                                                                                           : EntryMethod::door);
  require(world_.map().inBounds(player.cell), "Quenvik Gen 2 player stands outside the map.");
  // These are keyed by block position and object number on the old map. Kept, they would put old
  // blocks into the new map and give its walkers strangers' steps.
  coveredBlocks_.clear();
  walkersWays_.clear();
  listed_.reset();
}

void OnlineWorld::showField(const FieldState& field) {
  if (const char* state = stateFor(field.travelMode); world_.playerState() != state) world_.walking().setState(state);
  world_.routines().flashUsed = field.flashLit;
  world_.routines().strengthActive = field.strengthActive;
  editBlocks(field.blockEdits);
}

// First gives back the blocks whose edit is no longer listed, then applies the listed ones. If
// block 7 was replaced by 9, 7 is remembered and returns once the edit is gone.
void OnlineWorld::editBlocks(const std::vector<BlockEdit>& edits) {
  Map map = world_.map();
  const auto isListed = [&](const std::pair<int, int>& at) {
    return std::ranges::any_of(edits,
                               [&](const BlockEdit& edit) { return at == std::pair(edit.block.x, edit.block.y); });
  };
  // An entry is dropped only when setBlock reports that the old block is back.
  std::erase_if(coveredBlocks_, [&](const auto& covered) {
    if (isListed(covered.first)) return false;
    return map.setBlock(covered.first.first, covered.first.second, covered.second);
  });
  for (const BlockEdit& edit : edits) {
    const int now = map.blockAt(edit.block.x, edit.block.y);
    // A block that already has the wanted value covers nothing, so nothing is remembered for it.
    if (now == edit.replacement) continue;
    require(map.setBlock(edit.block.x, edit.block.y, edit.replacement),
            "Quenvik Gen 2 block edit lies outside the map.");
    // emplace leaves an existing entry alone: if the edit over 7 goes from 9 to 11, now is 9, but
    // 7 stays the block to give back.
    coveredBlocks_.emplace(std::pair(edit.block.x, edit.block.y), now);
  }
}

// The number is a place among the current map's objects, so enter() must have run for the
// snapshot's zone.
Npc OnlineWorld::object(int objectEvent) const {
  const Map map = world_.map();
  const ObjectDef def = map.def().objects().at(objectEvent);
  require(!def.absent(), "Quenvik Gen 2 object is unknown to this cartridge.");
  Npc npc = world_.people().pooledNpc(map.id(), def);
  npc.offset({});
  return npc;
}

// Made at a player's first appearance and reused by playerId, so the figure and its id, such as
// "player:17", last across updates.
Npc OnlineWorld::avatar(const Player& player) {
  Npc& npc = avatars_[player.playerId];
  if (npc.absent()) {
    npc = Npc::makePlayer(player.cell, player.facing);
    with(npc, {{"id"_n, "player:" + std::to_string(player.playerId)}, {People::GUEST, true}, {"passable"_n, true}});
  }
  // Dresses the figure again when the travel mode asks for another sprite, with the plain player
  // sprite where the cartridge lacks that one.
  const Table sprite = world_.numbers().sprite(Walking::spriteFor(stateFor(player.travelMode), false));
  if (npc.spriteDef().absent() || npc.spriteId() != sprite.get("id"_n).text())
    npc.dress(sprite.absent() ? world_.numbers().sprite(Walking::PLAYER_SPRITE) : sprite);
  return npc;
}

// The groups are added in a fixed order, which show() relies on when it compares ids. The own
// player is placed here but not returned, as show() puts them at the head of the entities itself.
std::vector<Npc> OnlineWorld::present(const Snapshot& snapshot, const View& view) {
  std::vector<Npc> all;
  for (const StaticObject& each : snapshot.staticObjects) {
    Npc npc = object(each.objectEvent);
    npc.place(each.cell);
    npc.face(each.facing);
    all.push_back(npc);
  }
  for (const FieldObject& each : snapshot.field.objects) {
    Npc npc = object(each.objectEvent);
    // The direction comes from the movement type in the map's own data, not from the snapshot.
    npc.face(storyFacing(npc.movement()));
    npc.place(each.cell);
    all.push_back(npc);
  }
  for (const MovingObject& each : snapshot.movingObjects) {
    Npc npc = object(each.objectEvent);
    npc.face(each.facing);
    npc.place(each.cell);
    // The picture is a little behind the server, which may have them stand where they are still on the way to.
    auto& way = walkersWays_[each.objectEvent];
    if (each.movement) way = each.movement;
    // A remembered step plays on only while it ends where and how the server has the walker
    // standing. With a step from tick 90 to 100, a snapshot that has them arrived still shows them
    // 0.8 of the way at tick 98.
    if (way && !each.movement && (way->to != each.cell || way->facing != each.facing)) way.reset();
    if (way) follow(npc, *way, view.renderTick);
    // Set after follow(), which writes the same field. It changes every 8 ticks: true from 8 up to
    // 16, false from 16 up to 24.
    npc.set("stepFlip"_n, std::fmod(std::floor(view.renderTick / 8), 2) != 0);
    all.push_back(npc);
  }
  if (showsStarterTable(snapshot, view))
    for (const int ball : ListedObjects::STARTER_TABLE) all.push_back(object(ball));

  for (const Player& player : snapshot.players) {
    const auto at = renderPosition(player, view.renderTick, snapshot.zone);
    // Others without a position to show are left out; the own player is kept regardless and falls
    // back to the cells below.
    Npc npc = player.playerId == view.self ? world_.player() : at ? avatar(player) : Npc();
    if (npc.absent()) continue;
    using Transition = PlayerMovement::Transition;
    const auto& way = player.movement;
    npc.face(way ? way->facing : player.facing);
    if (way && (way->transition == Transition::step || way->transition == Transition::ledge))
      follow(npc, *way, view.renderTick, way->transition == Transition::ledge);
    else  // over a seam or through a warp there is no way in between to be seen
      npc.place(at ? Cell::from(at->x, at->y) : way ? way->to : player.cell);
    // A pose, when given, overrides the server's place just set for the own player.
    if (player.playerId != view.self)
      all.push_back(npc);
    else if (view.pose)
      showPose(npc, *view.pose);
  }
  // Whoever has left the snapshot loses the kept figure, and gets a new one on coming back.
  std::erase_if(avatars_, [&](const auto& each) { return !snapshot.player(each.first); });
  std::erase_if(legendaries_, [&](const auto& each) {
    return std::ranges::count(snapshot.legendaryEvents, each.first, &LegendaryEvent::eventId) == 0;
  });
  for (const LegendaryEvent& event : snapshot.legendaryEvents) all.push_back(legendary(event));
  followersAmong(snapshot, view, all);
  return all;
}

// Built at the first sight of an eventId, with the species' icon as its sprite, and returned as it
// is from then on.
Npc OnlineWorld::legendary(const LegendaryEvent& event) {
  Npc& npc = legendaries_[event.eventId];
  if (!npc.absent()) return npc;
  npc = Npc::makePlayer(event.cell, Direction::down);
  with(npc, {{"id"_n, "legendary:" + event.eventId}, {People::GUEST, true}, {"passable"_n, true}});
  npc.dress(
      People::iconSprite(world_.game().data(), speciesNumbered(Data(world_.game().data()), event.speciesId).id()));
  return npc;
}

// The own player's too: online the game has no other.
void OnlineWorld::followersAmong(const Snapshot& snapshot, const View& view, std::vector<Npc>& all) {
  std::vector<online::OnlineFollowers::Followed> followed;
  for (const OnlineFollower& follower : snapshot.followers) {
    const Player* owner = snapshot.player(follower.playerId);
    // A follower is shown only beside an owner who is in the world, on foot and has a position in
    // this zone.
    if (!owner || owner->mode != Player::Mode::world || owner->travelMode != TravelMode::walk) continue;
    if (!renderPosition(*owner, view.renderTick, snapshot.zone)) continue;
    followed.push_back({{owner->playerId, 1. * owner->cell.x, 1. * owner->cell.y, owner->facing, {}},
                        {follower.speciesId, follower.shiny}});
    // Whoever comes from another map is met there by it.
    if (const auto& way = owner->movement; way && way->fromZoneId == way->toZoneId)
      followed.back().movement = online::TrailStep{way->startTick,   way->endTick,   1. * way->from.x,
                                                   1. * way->from.y, 1. * way->to.x, 1. * way->to.y};
  }
  followers_.sync(world_.game(), {"", snapshot.zone, snapshot.shard, 0}, followed, view.renderTick);
  for (Entity& follower : followers_.entities()) {
    follower.set(People::GUEST, true);
    all.emplace_back(follower);
  }
}

// Judges by the loaded map, so it refuses while that isn't the snapshot's zone yet. Both cells
// must be walkable and free of warps, by the warp list as well as by collision.
bool OnlineWorld::canPresentStep(const Snapshot& snapshot, PlayerId self, Cell from, Direction direction) const {
  const Map map = world_.map();
  const Cell to = from.toward(direction);
  const auto isPlain = [&](Cell cell) {
    return map.inBounds(cell) && map.isWalkableCell(cell) && map.warpAt(cell) == 0 &&
           !Permissions::isWarp(map.cellCollision(cell));
  };
  if (map.id() != snapshot.zone || !isPlain(from) || !isPlain(to) || !map.stepPermitted(from, direction)) return false;
  const auto stands = [=](const auto& one) { return one.cell == to; };
  // Movers block the cell they are heading for as well as the one they are listed on; the things
  // tested with stands block just their own.
  const auto comes = [=](const auto& one) { return one.cell == to || (one.movement && one.movement->to == to); };
  return std::ranges::none_of(snapshot.staticObjects, stands) && std::ranges::none_of(snapshot.field.objects, stands) &&
         std::ranges::none_of(snapshot.legendaryEvents, stands) &&
         std::ranges::none_of(snapshot.movingObjects, comes) &&
         std::ranges::none_of(snapshot.players, [&](const Player& player) {
           // Players of other zones are passed over, because their cells count on another map.
           return player.playerId != self && player.zoneId == snapshot.zone && comes(player);
         });
}

void OnlineWorld::presentFieldResult(FieldAction action) {
  world_.play([this, action](Sequence& then) { world_.field().show().play(then, action); });
}

}  // namespace kirvane::gen2::wire
