/*
 * Turns a server message into a Snapshot, or into nothing when it is older than what the client
 * holds, and works out where a player is drawn between ticks. readSnapshot runs one Schema whose
 * steps fill the Snapshot in order, so later steps can read what earlier ones stored: tick and
 * zone first, then field state, moving objects, players and followers. The builders before it each
 * give the rules of one record, and take the tick or zone where these matter. A broken rule ends
 * in a failed require, while an outdated message is just dropped. renderPosition needs nothing but
 * a finished Player and a time.
 */
#include "online/gen2/protocol/Snapshot.h"

#include <set>

#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/SnapshotReader.h"
#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

// MOST_MAP_PEOPLE holds for static and moving objects separately, so up to 1024 of each may come.
// MOST_PLAYERS limits the followers too.
constexpr size_t MOST_PLAYERS = 100, MOST_MAP_PEOPLE = 1024, MOST_LEGENDARIES = 3;
constexpr int HIGHEST_PERSON = 255, WIDEST_LANE = 15, FARTHEST_LEGENDARY = 1023;
// In the order of Player::Mode. Nothing else ties a word to its enumerator, so change both
// together, and likewise TRANSITIONS with PlayerMovement::Transition.
constexpr std::string_view PLAYER_MODES[] = {"world", "dialogue", "battle"};
constexpr std::string_view TRANSITIONS[] = {"step", "connection", "warp", "ledge"};

using Cells = std::set<std::pair<int, int>>;
// Takes the cell and tells whether it was still free. A second {3, 4} gives false, which callers
// turn into a failure.
bool reserve(Cells& cells, Cell cell) {
  return cells.emplace(cell.x, cell.y).second;
}
bool isReserved(const Cells& cells, Cell cell) {
  return cells.contains({cell.x, cell.y});
}

// Checks what the record can tell by itself. Whether it is under way and begins at the player's
// cell is left to playerAt. The end must lie strictly after the start, and renderPosition divides
// by that difference.
Schema<PlayerMovement> playerMovement() {
  using M = PlayerMovement;
  return Schema<M>::exact("snapshot movement")
      .field("from_zone_id"_n, &M::fromZoneId, routeIdentifier("movement source zone"))
      .field("to_zone_id"_n, &M::toZoneId, routeIdentifier("movement destination zone"))
      .custom("from_x"_n, axis(&M::from, &Cell::x, "movement source x"))
      .custom("from_y"_n, axis(&M::from, &Cell::y, "movement source y"))
      .custom("to_x"_n, axis(&M::to, &Cell::x, "movement destination x"))
      .custom("to_y"_n, axis(&M::to, &Cell::y, "movement destination y"))
      .field("facing"_n, &M::facing, directionOf("movement facing"))
      .field("transition"_n, &M::transition, word<M::Transition>(TRANSITIONS, "movement transition is invalid"))
      .field("start_tick"_n, &M::startTick, integer<Tick>("movement start tick", 0))
      .field("end_tick"_n, &M::endTick, integer<Tick>("movement end tick", 1))
      .check([](const M& step) { return step.startTick < step.endTick; }, "movement tick interval is invalid");
}

// The fields that need neither tick nor zone, kept apart so that playerAt can build them once.
Schema<Player> playerRecord() {
  using P = Player;
  return Schema<P>::exact("snapshot player")
      .field("player_id"_n, &P::playerId, integer<PlayerId>("player id", 1))
      .field("zone_id"_n, &P::zoneId, routeIdentifier("player zone"))
      .custom("x"_n, axis(&P::cell, &Cell::x, "player x"))
      .custom("y"_n, axis(&P::cell, &Cell::y, "player y"))
      .field("facing"_n, &P::facing, directionOf("player facing"))
      .field("mode"_n, &P::mode, word<P::Mode>(PLAYER_MODES, "player mode is invalid"))
      .field("travel_mode"_n, &P::travelMode, travelMode("player travel mode is invalid"))
      .field("ack_seq"_n, &P::ackSeq, integer<int64_t>("player input acknowledgement", 0))
      .optional("player_name"_n, &P::playerName, playerName("snapshot player name"));
}

// What depends on the tick and map of the snapshot.
Schema<Player> playerAt(Tick tick, const std::string& focusZone) {
  using P = Player;
  // The end tick is no longer part of the movement: one from 10 to 14 may come at ticks 10 to 13,
  // but not at 14.
  const auto isUnderWay = [=](const P& player) {
    return !player.movement || (player.movement->startTick <= tick && tick < player.movement->endTick);
  };
  // A walking player is still recorded at the source, so playersAmong has to look at the target
  // cell separately.
  const auto startsHere = [](const P& player) {
    const auto& step = player.movement;
    return !step || (step->fromZoneId == player.zoneId && step->from == player.cell);
  };
  // Needs the mode, which the record has read by then. An id is refused outside battle, but a
  // battle without one passes here, and only hasLocalPlayer demands it of the local player.
  const auto encounter = [](P& player, const Value& id) {
    if (id.absent() || id.isFalse()) return;
    require(player.mode == P::Mode::battle, "non-battle player has a battle encounter");
    player.encounterId = routeIdentifier("snapshot battle encounter")(id);
  };
  // Someone still on another map counts when the movement leads into the focus zone. So zoneId of
  // an accepted player may differ from the snapshot's zone.
  const auto isInSight = [=](const P& player) {
    return player.zoneId == focusZone || (player.movement && player.movement->toZoneId == focusZone);
  };
  // Static because neither depends on the arguments. The checks that capture tick and zone go on a
  // copy of the record, made for each call.
  static const auto record = playerRecord();
  static const auto movement = orFalse(playerMovement());
  return Schema<P>(record)
      .present("movement"_n, "snapshot player is missing its explicit false-or-object movement field")
      .field("movement"_n, &P::movement, movement)
      .check(isUnderWay, "snapshot contains movement outside its active tick interval")
      .check(startsHere, "movement source conflicts with the canonical player location")
      .check([](const P& player) { return !player.movement || player.mode == P::Mode::world; },
             "non-world player cannot have active movement")
      .custom("encounter_id"_n, encounter)
      .check(isInSight, "snapshot player is outside the focus zone");
}

// The map's object event that an id and a reference agree on.
template <class S>
Schema<S> withObjectEvent(Schema<S> fields, const std::string& kind, const std::string& zone) {
  // Gets the event's number out of the textual reference. One without a number, or with a number
  // above 255, fails.
  const auto event = [form = routeIdentifier(kind + " object sprite reference"),
                      failure = kind + " object sprite reference is invalid"](const Value& reference) {
    const auto number = objectEventOf(form(reference));
    require(number && *number <= HIGHEST_PERSON, failure);
    return *number;
  };
  // The fields passed in must already read object_id, since the check compares it with the id
  // rebuilt from zone and event number.
  return std::move(fields)
      .field("sprite_ref"_n, &S::objectEvent, event)
      .check([=](const S& object) { return object.objectId == objectIdOf(zone, object.objectEvent); },
             kind + " object id conflicts with its map-local sprite reference");
}

// For people without a movement, hence no tick. The zone is needed only to rebuild the object id.
Schema<StaticObject> staticObject(const std::string& zone) {
  using O = StaticObject;
  return withObjectEvent(Schema<O>::exact("snapshot static object")
                             .field("object_id"_n, &O::objectId, routeIdentifier("static object id"))
                             .custom("x"_n, axis(&O::cell, &Cell::x, "static object x"))
                             .custom("y"_n, axis(&O::cell, &Cell::y, "static object y"))
                             .field("facing"_n, &O::facing, directionOf("static object facing")),
                         "static", zone);
}

// Start and end aren't compared here. checkStep does that along with everything that needs the
// object or the tick.
Schema<MovingObject::Step> objectStep() {
  using M = MovingObject::Step;
  return Schema<M>::exact("moving object movement")
      .custom("from_x"_n, axis(&M::from, &Cell::x, "moving object movement source x"))
      .custom("from_y"_n, axis(&M::from, &Cell::y, "moving object movement source y"))
      .custom("to_x"_n, axis(&M::to, &Cell::x, "moving object movement destination x"))
      .custom("to_y"_n, axis(&M::to, &Cell::y, "moving object movement destination y"))
      .field("facing"_n, &M::facing, directionOf("moving object movement facing"))
      .field("start_tick"_n, &M::startTick, integer<Tick>("moving object movement start tick", 0))
      .field("end_tick"_n, &M::endTick, integer<Tick>("moving object movement end tick", 1));
}

// Runs after all fields of the object are read, because it compares the step with cell, lane and
// facing.
void checkStep(const MovingObject& object, Tick tick) {
  if (!object.movement) return;
  const MovingObject::Step& step = *object.movement;
  // Also refuses an empty or reversed interval, as no tick can be at or after the start and yet
  // before an end that isn't later.
  require(step.startTick <= tick && tick < step.endTick, "moving object movement tick interval is invalid");
  require(step.from == object.cell, "moving object movement source conflicts with its canonical location");
  // Both ends count: someone at the edge of the lane could otherwise step out of it.
  require(object.isInLane(step.from) && object.isInLane(step.to), "moving object movement leaves its canonical lane");
  require(object.mayFace(step.facing) && step.facing == object.facing,
          "moving object movement facing conflicts with its axis");
  // The target follows from source and facing, so staying put, going diagonally or going two cells
  // all fail.
  require(step.to == step.from.toward(step.facing), "moving object movement is not one directed axial cell");
}

// Home, axis and radius come first, since they make the lane against which cell, facing and
// finally the movement are checked.
Schema<MovingObject> movingObject(Tick tick, const std::string& zone) {
  using O = MovingObject;
  static const auto step = orFalse(objectStep());
  // Turns the axis into isVertical: "y" is true, "x" is false.
  const auto vertical = [](const Value& value) {
    require(value.text() == "x" || value.text() == "y", "moving object axis is invalid");
    return value.text() == "y";
  };
  // Only the coordinate along the axis matters. With radius 3, a home at 2 fails because the lane
  // would reach -1, and 3 is the lowest that passes.
  const auto hasRoom = [](const O& object) {
    const int home = object.isVertical ? object.home.y : object.home.x;
    return home >= object.radius && home <= FARTHEST_CELL - object.radius;
  };
  return withObjectEvent(
             Schema<O>::exact("snapshot moving object")
                 .field("object_id"_n, &O::objectId, routeIdentifier("moving object id"))
                 .custom("home_x"_n, axis(&O::home, &Cell::x, "moving object home x"))
                 .custom("home_y"_n, axis(&O::home, &Cell::y, "moving object home y"))
                 .field("axis"_n, &O::isVertical, vertical)
                 .field("radius"_n, &O::radius,
                        integer("moving object radius", 1).atMost(WIDEST_LANE, "moving object radius is invalid"))
                 .check(hasRoom, "moving object lane is outside the coordinate bounds"),
             "moving", zone)
      .custom("x"_n, axis(&O::cell, &Cell::x, "moving object x"))
      .custom("y"_n, axis(&O::cell, &Cell::y, "moving object y"))
      .field("facing"_n, &O::facing, directionOf("moving object facing"))
      .check([](const O& object) { return object.isInLane(object.cell); },
             "moving object canonical location is outside its lane")
      .check([](const O& object) { return object.mayFace(object.facing); },
             "moving object facing conflicts with its axis")
      .present("movement"_n, "moving object is missing its explicit false-or-object movement field")
      .field("movement"_n, &O::movement, step)
      .then([=](O& object) { checkStep(object, tick); });
}

// The time of day must stay behind the hour, from which its check computes the expected word.
Schema<ServerClock> clockRecord() {
  using C = ServerClock;
  constexpr auto INVALID = "Gen 2 authoritative clock is invalid";
  // The word is compared but not stored, as ServerClock derives it from the hour whenever asked.
  const auto phase = [](C& clock, const Value& value) {
    oneOf({"MORN", "DAY", "NITE"}, INVALID)(value);
    require(value.text() == daytimeWord(clock.timeOfDay()), "Gen 2 authoritative clock phase conflicts with its hour");
  };
  return Schema<C>::exact("Gen 2 authoritative clock")
      .field("weekday"_n, &C::weekday, integer("Gen 2 clock weekday", 0).atMost(6, INVALID))
      .field("hour"_n, &C::hour, integer("Gen 2 clock hour", 0).atMost(23, INVALID))
      .field("minute"_n, &C::minute, integer("Gen 2 clock minute", 0).atMost(59, INVALID))
      .custom("time_of_day"_n, phase);
}

// An event must be alive at the snapshot's tick. At tick 500, one spawned at 500 and expiring at
// 501 passes, and one expiring at 500 fails.
Schema<LegendaryEvent> legendaryEvent(Tick tick, const std::string& zone) {
  using E = LegendaryEvent;
  constexpr auto BAD_IDENTITY = "snapshot legendary identity or map is invalid";
  constexpr auto BAD_LIFETIME = "snapshot legendary lifetime is invalid";
  constexpr auto BAD_BOUNDS = "snapshot legendary bounds are invalid";
  constexpr auto HIDDEN = "snapshot legendary visibility is invalid";
  // The key picks an entry of the agreed table, and species, level and zone must all match it. The
  // test for the table's end has to come first, since the others dereference the entry. What is
  // stored comes from the table.
  const auto identity = [=](E& event, const Table& record) {
    event.legendaryKey = record.get("legendary_key"_n).text();
    const auto known = std::ranges::find(agreed::LEGENDARIES, event.legendaryKey, &agreed::Legendary::key);
    require(known != std::end(agreed::LEGENDARIES) && record.get("species_id"_n).is(known->speciesId) &&
                record.get("level"_n).is(known->level) && record.get("spawn_zone_id"_n).text() == known->zoneId &&
                zone == known->zoneId,
            BAD_IDENTITY);
    event.speciesId = known->speciesId;
    event.level = known->level;
  };
  // One maker for both coordinates, told by a member pointer which of them to set. These have
  // their own upper bound instead of the usual one for cells.
  const auto place = [](int Cell::*which, const std::string& label) {
    return [=, rule = integer(label, 0).atMost(FARTHEST_LEGENDARY, BAD_BOUNDS)](E& event, const Value& value) {
      event.cell.*which = rule(value);
    };
  };
  return Schema<E>::exact("snapshot legendary event")
      .expect("legendary_key"_n, anything)
      .expect("species_id"_n, anything)
      .expect("level"_n, anything)
      .expect("spawn_zone_id"_n, anything)
      .across(identity)
      .field("event_id"_n, &E::eventId, uuid("snapshot legendary event is invalid or duplicated"))
      .custom("x"_n, place(&Cell::x, "legendary x"))
      .custom("y"_n, place(&Cell::y, "legendary y"))
      .field("spawned_tick"_n, &E::spawnedTick, integer<Tick>("legendary spawn tick", 0))
      .check([=](const E& event) { return event.spawnedTick <= tick; }, BAD_LIFETIME)
      .field("expires_tick"_n, &E::expiresTick, integer<Tick>("legendary expiry tick", 1))
      .check([=](const E& event) { return event.expiresTick > tick; }, BAD_LIFETIME)
      .expect("exclusive"_n, exactFlag(false, HIDDEN))
      .expect("visible_on_map"_n, exactFlag(true, HIDDEN));
}

Rule<std::vector<LegendaryEvent>> legendaryEvents(Tick tick, const std::string& zone) {
  // No two can be of one map, and all are of this one.
  const auto isAlone = [](const std::vector<LegendaryEvent>& before, const LegendaryEvent&) {
    // Refuses a second entry whatever it holds, so an accepted list has at most one, even though
    // the length limit is higher.
    require(before.empty(), "snapshot legendary event is invalid or duplicated");
  };
  return listInTurn("snapshot legendary events", MOST_LEGENDARIES, legendaryEvent(tick, zone), isAlone);
}

Schema<OnlineFollower> followerRecord() {
  using F = OnlineFollower;
  return Schema<F>::exact("snapshot follower")
      .field("player_id"_n, &F::playerId, integer<PlayerId>("snapshot follower player id", 1))
      .field("species_id"_n, &F::speciesId,
             integer("snapshot follower species", 1).atMost(HIGHEST_SPECIES, "snapshot follower species is invalid"))
      .custom("variant"_n, [](F& follower, const Value& value) {
        // The variant may be left out, which means the same as "normal". Any other word than the
        // two fails.
        if (!value.absent()) oneOf({"normal", "shiny"}, "snapshot follower variant is invalid")(value);
        follower.shiny = value.text() == "shiny";
      });
}

// Where moving people stand, and where they are going.
Cells cellsOf(const std::vector<MovingObject>& objects) {
  // Someone walking from {4, 7} to {4, 8} takes both cells. Overlaps aren't reported here, because
  // movingObjects has already refused them.
  Cells cells;
  for (const MovingObject& object : objects) {
    cells.emplace(object.cell.x, object.cell.y);
    if (object.movement) cells.emplace(object.movement->to.x, object.movement->to.y);
  }
  return cells;
}

Rule<std::vector<MovingObject>> movingObjects(Tick tick, const std::string& zone) {
  return [=](const Value& list) {
    // Made anew for each list. Homes are kept apart from taken cells, so one person may stand on
    // another's home, but no two may share a home.
    Cells homes, reserved;
    return listInTurn("snapshot moving objects", MOST_MAP_PEOPLE, movingObject(tick, zone),
                      [&](const std::vector<MovingObject>& before, const MovingObject& next) {
                        // Comparing with the one before is enough to rule out duplicates anywhere
                        // in the list, given that every id must be greater.
                        require(before.empty() || before.back().objectId < next.objectId,
                                "snapshot moving objects are not strictly ordered by id");
                        require(reserve(homes, next.home), "snapshot moving objects share a home cell");
                        require(reserve(reserved, next.cell), "snapshot moving objects share a reserved cell");
                        // Targets go into the same set as standing cells. So two people can't swap
                        // places or follow into a cell that is just being left, whichever comes
                        // first in the list.
                        require(!next.movement || reserve(reserved, next.movement->to),
                                "snapshot moving objects share a reserved target cell");
                      })(list);
  };
}

Rule<std::vector<Player>> playersAmong(const Snapshot& snapshot) {
  // Keeps a reference and reads the snapshot only when called. Tick, zone and moving objects must
  // be filled by then, and the rule mustn't outlive the snapshot.
  return [&snapshot](const Value& list) {
    const Cells reserved = cellsOf(snapshot.movingObjects);
    return listInTurn("snapshot players", MOST_PLAYERS, playerAt(snapshot.serverTick, snapshot.zone),
                      [&](const std::vector<Player>& before, const Player& next) {
                        require(before.empty() || before.back().playerId < next.playerId,
                                "snapshot players are not strictly ordered by id");
                        // Cells compare only within one map, so a player still elsewhere is exempt
                        // here and tested by the target below. Players aren't tested against each
                        // other.
                        require(next.zoneId != snapshot.zone || !isReserved(reserved, next.cell),
                                "snapshot player occupies a moving object reserved cell");
                        const auto& step = next.movement;
                        require(!step || step->toZoneId != snapshot.zone || !isReserved(reserved, step->to),
                                "snapshot player targets a moving object reserved cell");
                      })(list);
  };
}

void checkLocalPlayer(const Snapshot& snapshot, const SnapshotFence& fence) {
  // Dereferenced without a test, so hasLocalPlayer must have run before.
  const Player& local = *snapshot.player(fence.localPlayerId);
  require(local.zoneId == snapshot.zone, "local player is outside the snapshot focus zone");
  require(local.travelMode == snapshot.field.travelMode, "local player travel mode conflicts with private field state");
  // With 5 acknowledged last and 9 to be sent next, 5 to 8 pass. The same number again is fine.
  require(local.ackSeq >= fence.lastAckSeq, "server input acknowledgement moved backwards");
  require(local.ackSeq < fence.nextSeq, "server acknowledged input the client never sent");
}

// A lasting change can be done between two ticks. Its snapshot repeats the tick.
bool isOlder(Tick tick, const Table& message, const Snapshot* last) {
  // The first snapshot and any later tick are news without a look at the field state.
  if (!last || tick > last->serverTick) return false;
  const Table field = message.table("field"_n);
  // At an equal tick, only a higher revision of the same epoch is news: with 7 held, 8 passes and
  // 7 doesn't. The negated comparison makes a NaN count as older. The values are read raw, since
  // this runs before the field state is checked.
  return tick < last->serverTick || field.get("epoch"_n).text() != last->field.epoch ||
         !(field.get("revision"_n).number(0) > static_cast<double>(last->field.revision));
}

}  // namespace

bool isOutdated(const FieldState& field, const FieldState* held, std::string_view changedWithoutRevision) {
  // With nothing held, any state is welcome.
  if (!held) return false;
  // Revisions compare only within an epoch, so a state of another epoch is outdated whatever its
  // revision.
  if (field.epoch != held->epoch || field.revision < held->revision) return true;
  // An equal revision passes only with equal content. A difference is a failure and not merely old
  // news.
  require(field.revision > held->revision || field == *held, changedWithoutRevision);
  return false;
}

std::optional<Snapshot> readSnapshot(const Value& message, const SnapshotFence& fence) {
  using S = Snapshot;
  // Looks at the shape of a list, not at its entries, so an overlong one fails before the field
  // state and the entries are read.
  const auto bounded = [](const std::string& label, size_t most) {
    return [=](const Value& list) {
      denseList(list, most, label + " must be a bounded list", label + " must be a dense list");
    };
  };
  // Needs the zone, so it must stay behind that field in the schema.
  const auto field = [](S& snapshot, const Value& value) { snapshot.field = readFieldState(value, snapshot.zone); };
  // Static, as these two depend on neither tick nor zone. They are handed on by std::cref and not
  // copied.
  static const auto clock = clockRecord();
  static const auto follower = followerRecord();
  // Players must be read before, since each follower has to belong to one of them, and no player
  // may have two.
  const auto followerOf = [](S& snapshot, const Value& value) {
    const auto belongs = [&](const std::vector<OnlineFollower>& before, const OnlineFollower& next) {
      require(
          snapshot.player(next.playerId) && std::ranges::count(before, next.playerId, &OnlineFollower::playerId) == 0,
          "snapshot follower owner is missing or duplicated");
    };
    snapshot.followers = listInTurn("snapshot followers", MOST_PLAYERS, std::cref(follower), belongs)(value);
  };
  // Stands between players and followers in the schema, and checkLocalPlayer relies on it.
  const auto hasLocalPlayer = [&](S& snapshot) {
    const Player* local = snapshot.player(fence.localPlayerId);
    require(local, "snapshot does not contain the local player");
    require(local->mode != Player::Mode::battle || local->encounterId,
            "local battle player has no private encounter id");
  };

  Snapshot read;
  // The order matters. The tick comes first so that an old message is dropped before the rest is
  // looked at, and the field state is judged before the costly lists. Moving objects precede
  // players, who mustn't stand on their cells. The three lists appear twice: first for their
  // shape, then for their content.
  const bool isNews =
      Schema<S>::exact("Gen 2 snapshot")
          .expect("type"_n, oneOf({"snapshot"}, "expected a Gen 2 snapshot"))
          .field("server_tick"_n, &S::serverTick, integer<Tick>("snapshot server tick", 0))
          .dropIf([&](const S& snapshot) { return isOlder(snapshot.serverTick, Table(message), fence.last); })
          .expect("world"_n, oneOf({"quenvik"}, "snapshot world is not Quenvik"))
          .expect("game_version"_n, oneOf({"orvo"}, "snapshot game version is not Orvo"))
          .field("zone"_n, &S::zone, routeIdentifier("snapshot zone"))
          .field("shard"_n, &S::shard, routeIdentifier("snapshot shard"))
          .optional("clock"_n, &S::clock, std::cref(clock))
          .custom("legendary_events"_n,
                  [](S& snapshot, const Value& list) {
                    // A missing list leaves the events empty.
                    if (!list.absent())
                      snapshot.legendaryEvents = legendaryEvents(snapshot.serverTick, snapshot.zone)(list);
                  })
          .expect("players"_n, bounded("snapshot players", MOST_PLAYERS))
          .expect("static_objects"_n, bounded("snapshot static objects", MOST_MAP_PEOPLE))
          .expect("moving_objects"_n, bounded("snapshot moving objects", MOST_MAP_PEOPLE))
          .custom("field"_n, field)
          .dropIf([&](const S& snapshot) {
            // Compares with the newest field state held, which may be ahead of the last
            // snapshot's.
            return isOutdated(snapshot.field, fence.field, "Gen 2 field state changed without a revision");
          })
          .custom("static_objects"_n,
                  [](S& snapshot, const Value& list) {
                    // Strictly rising ids also rule out duplicates.
                    snapshot.staticObjects = risingList("snapshot static objects", MOST_MAP_PEOPLE,
                                                        staticObject(snapshot.zone), &StaticObject::objectId,
                                                        "snapshot static objects are not strictly ordered by id")(list);
                  })
          .custom("moving_objects"_n,
                  [](S& snapshot, const Value& list) {
                    snapshot.movingObjects = movingObjects(snapshot.serverTick, snapshot.zone)(list);
                  })
          .custom("players"_n, [](S& snapshot, const Value& list) { snapshot.players = playersAmong(snapshot)(list); })
          .then(hasLocalPlayer)
          .custom("followers"_n, followerOf)
          .then([&](S& snapshot) { checkLocalPlayer(snapshot, fence); })
          .readInto(read, message);
  // What was filled before a drop is thrown away with `read`.
  return isNews ? std::optional(std::move(read)) : std::nullopt;
}

bool MovingObject::isInLane(Cell at) const {
  // Splits the offset from home into a part along the lane and one across it. With home {10, 5},
  // radius 2 and a horizontal lane, {8, 5} to {12, 5} are inside and {12, 6} isn't.
  const auto [along, across] =
      isVertical ? std::pair(at.y - home.y, at.x - home.x) : std::pair(at.x - home.x, at.y - home.y);
  return across == 0 && std::abs(along) <= radius;
}

bool MovingObject::mayFace(Direction direction) const {
  // A vertical lane allows up and down, a horizontal one only the other directions.
  return isVertical == (direction == Direction::up || direction == Direction::down);
}

// The pointer leads into `players`, so it lasts only until that vector changes or goes away.
const Player* Snapshot::player(PlayerId id) const {
  const auto found = std::ranges::find(players, id, &Player::playerId);
  return found == players.end() ? nullptr : &*found;
}

std::optional<RenderPosition> renderPosition(const Player& player, double renderTick,
                                             std::optional<std::string_view> mapId) {
  using Transition = PlayerMovement::Transition;
  // A NaN would pass through the clamp below and end up in the position.
  require(std::isfinite(renderTick), "Gen 2 render tick must be finite");
  // Gives the cell only if no map was asked for or it is the asked one.
  const auto at = [&](const std::string& zone, Cell cell) {
    return !mapId || *mapId == zone
               ? std::optional(RenderPosition{static_cast<double>(cell.x), static_cast<double>(cell.y)})
               : std::nullopt;
  };
  const auto& step = player.movement;
  if (!step) return at(player.zoneId, player.cell);
  // A warp doesn't glide: the player stays at the source as long as the movement is there. Tested
  // before the zones, so it also holds for a warp within one map.
  if (step->transition == Transition::warp) return at(step->fromZoneId, step->from);
  if (step->fromZoneId != step->toZoneId) {
    // Two maps have separate coordinates, so nothing is interpolated between them. The player
    // appears on the new map from the end tick on.
    const bool hasArrived = renderTick >= static_cast<double>(step->endTick);
    // The zone isn't looked at when no map is given.
    if (!mapId) return at({}, hasArrived ? step->to : step->from);
    // The old map keeps showing the player at the source, even past the end tick.
    if (*mapId == step->fromZoneId) return at(step->fromZoneId, step->from);
    return hasArrived ? at(step->toZoneId, step->to) : std::nullopt;
  }
  const auto from = at(step->fromZoneId, step->from);
  if (!from) return from;
  // From tick 20 to 24, a render tick of 21.5 gives 0.375, so a walk from x 4 to 5 is drawn at
  // 4.375. The clamp holds the player at either end when the time lies outside.
  const double progress = std::clamp((renderTick - step->startTick) / (step->endTick - step->startTick), 0.0, 1.0);
  return RenderPosition{std::lerp(from->x, step->to.x, progress), std::lerp(from->y, step->to.y, progress)};
}

}  // namespace kirvane::gen2::wire
