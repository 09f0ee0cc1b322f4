/*
 * Turns server messages into a whole Snapshot, by one of two paths that share their rules. A full
 * message runs through areaSchema, then its players are read, then its followers. A delta is first
 * matched against the stored snapshot, then its replaced fields are patched into a copy, the
 * player list is rebuilt by PlayerChanges, and followers are checked again. Followers come last on
 * both paths because they are looked up in the finished player list. Neither path takes a new
 * server tick from the message: a merged snapshot still carries the stored one.
 */
#include "online/protocol/SnapshotRecords.h"

#include <set>
#include <unordered_map>

#include "base/Record.h"
#include "online/protocol/PlayerRecords.h"
#include "online/protocol/Wording.h"

namespace kirvane::online {

namespace {

constexpr size_t MOST_BOULDERS = 32, MOST_LEGENDARIES = 4, MOST_FOLLOWERS = 256, MOST_DELTA_ROWS = 256, MOST_UNSET = 32;
// A delta may not name these in unset_fields. A name that is neither here nor in
// REPLACEABLE_FIELDS passes that test but has no effect, since replacedFields walks only the
// latter.
constexpr std::string_view SNAPSHOT_ROUTING_FIELDS[] = {"type",        "world",       "zone",   "shard",
                                                        "route_epoch", "server_tick", "players"};
// Each is replaced whole, not merged element by element. The first six have their rules in
// areaSchema, followers in readFollowers, so a field added here needs a rule in one of them.
constexpr Name REPLACEABLE_FIELDS[] = {"cut_cells"_n, "boulders"_n, "field_story_flags"_n, "legendary_events"_n,
                                       "league"_n,    "safari"_n,   "followers"_n};
constexpr auto PLAYERS_MISSING = "snapshot players are missing";

// There is no limit of its own on the number of cells, and unlike boulders they aren't tested for
// repeats.
Rule<std::vector<Cell>> cutCells() {
  return listOf(Schema<Cell>::open("snapshot cut cell is invalid")
                    .field("x"_n, &Cell::x, cellCoordinate("cut cell x"))
                    .field("y"_n, &Cell::y, cellCoordinate("cut cell y")),
                ANY_SIZE, "snapshot cut cells are invalid");
}

Rule<std::vector<Snapshot::Boulder>> boulders() {
  using B = Snapshot::Boulder;
  constexpr auto INVALID = "snapshot boulder is invalid";
  const auto boulder = Schema<B>::open(INVALID)
                           .field("object_id"_n, &B::objectId, text(1, 128, INVALID, isRouteCharacter))
                           .field("x"_n, &B::x, cellCoordinate("boulder x"))
                           .field("y"_n, &B::y, cellCoordinate("boulder y"))
                           .field("visible"_n, &B::visible, flag(INVALID));
  // Two boulders may share a cell but not an object_id, so the id can serve as a key.
  return where(listOf(boulder, MOST_BOULDERS, "snapshot boulders are invalid"), distinct(&B::objectId), INVALID);
}

Rule<std::map<std::string, bool>> storyFlags() {
  constexpr auto INVALID = "snapshot field story flag is invalid";
  // The bare prefix is refused: EVENT_A passes, EVENT_ doesn't.
  const auto isEvent = [](std::string_view name) { return name.starts_with("EVENT_") && name != "EVENT_"; };
  return mapOf(where(gameKey(128, INVALID), isEvent, INVALID), flag(INVALID), Snapshot::MAX_FIELD_STORY_FLAGS,
               "snapshot field story flags are invalid", INVALID);
}

Schema<Snapshot::LegendaryEvent> legendaryEvent() {
  using E = Snapshot::LegendaryEvent;
  constexpr auto INVALID = "snapshot legendary event is invalid";
  // The two bounds fail with different texts: species 0 gets the wording that integer() builds
  // from the label, species 152 gets INVALID. The ticks are checked one by one and not against
  // each other.
  return Schema<E>::open(INVALID)
      .field("event_id"_n, &E::eventId, uuid(INVALID))
      .field("legendary_key"_n, &E::legendaryKey, text(0, 32, INVALID))
      .field("species_id"_n, &E::speciesId, integer("legendary species", 1).atMost(HIGHEST_SPECIES, INVALID))
      .field("level"_n, &E::level, integer("legendary level", 2).atMost(HIGHEST_WIRE_LEVEL, INVALID))
      .field("spawn_zone_id"_n, &E::spawnZoneId, text(0, ANY_SIZE, INVALID))
      .field("x"_n, &E::x, cellCoordinate("legendary x"))
      .field("y"_n, &E::y, cellCoordinate("legendary y"))
      .field("spawned_tick"_n, &E::spawnedTick, integer<Tick>("legendary spawned tick", 0))
      .field("expires_tick"_n, &E::expiresTick, integer<Tick>("legendary expiry tick", 1))
      .field("exclusive"_n, &E::exclusive, flag(INVALID))
      .field("visible_on_map"_n, &E::visibleOnMap, flag(INVALID));
}

Schema<Snapshot::League> leagueState() {
  using L = Snapshot::League;
  constexpr auto INVALID = "snapshot league state is invalid";
  return Schema<L>::open(INVALID)
      .field("revision"_n, &L::revision, integer<int64_t>("league revision", 1))
      .field("stage"_n, &L::stage, integer("league stage", 0).atMost(4, INVALID))
      .field("completion_count"_n, &L::completionCount, integer<int64_t>("league completion count", 0))
      .field("awaiting_hall"_n, &L::awaitingHall, flag(INVALID));
}

// What is checked before the players...
const Schema<Snapshot>& areaSchema() {
  using S = Snapshot;
  // Built once and used both to read a full message and to patch a delta's fields. The players are
  // only checked to be a dense list here and nothing of them is kept; readSnapshot relies on that
  // check when it walks them. In a patch the required route fields play no part, since
  // replacedFields never lists them.
  static const auto schema =
      Schema<S>::open()
          .field("world"_n, &S::world, text(0, ANY_SIZE, "snapshot world is missing"))
          .field("zone"_n, &S::zone, text(0, ANY_SIZE, "snapshot zone is missing"))
          .field("shard"_n, &S::shard, text(0, ANY_SIZE, "snapshot shard is missing"))
          .field("route_epoch"_n, &S::routeEpoch, integer<int64_t>("snapshot route epoch", 1))
          .expect("players"_n, [](const Value& players) { denseList(players, ANY_SIZE, PLAYERS_MISSING); })
          .optional("cut_cells"_n, &S::cutCells, cutCells())
          .optional("boulders"_n, &S::boulders, boulders())
          .optional("field_story_flags"_n, &S::fieldStoryFlags, storyFlags())
          .optional("legendary_events"_n, &S::legendaryEvents,
                    listOf(legendaryEvent(), MOST_LEGENDARIES, "snapshot legendary events are invalid"))
          .optional("league"_n, &S::league, leagueState())
          .optional("safari"_n, &S::safari, &validateSafariState);
  return schema;
}

// ...and what after them. Followers that a delta doesn't mention must still have their players.
void readFollowers(Snapshot& snapshot, const FieldChanges& changes, PlayerId localPlayerId) {
  using F = Snapshot::Follower;
  // The field is a text on the wire but a bool in the follower. The only text that passes is
  // "shiny", so a result of false never comes from here, only from a variant that was left out.
  const auto shiny = [](const Value& variant) {
    require(variant.text() == "shiny", "snapshot follower variant is invalid");
    return true;
  };
  static const auto schema = Schema<Snapshot>::open().optional(
      "followers"_n, &Snapshot::followers,
      listOf(
          Schema<F>::exact("snapshot follower")
              .field("player_id"_n, &F::playerId, integer<PlayerId>("follower player id", 1))
              .field("species_id"_n, &F::speciesId,
                     integer("follower species id", 1).atMost(HIGHEST_SPECIES, "snapshot follower species is invalid"))
              .optional("variant"_n, &F::shiny, shiny),
          MOST_FOLLOWERS, "snapshot followers are invalid", "snapshot followers must be a dense list"));

  // The player list must be complete by now, in a full snapshot as in a merged one.
  require(snapshot.player(localPlayerId), "snapshot does not contain the local player");
  schema.patch(snapshot, changes);
  // This tests the whole resulting list, not just what the message brought. If a delta removes
  // player 7 and leaves a stored follower of player 7 in place, the delta is refused; it has to
  // send a new follower list or unset the field as well.
  const auto hasPlayer = [&](const F& follower) { return snapshot.player(follower.playerId) != nullptr; };
  require(std::ranges::all_of(snapshot.followers, hasPlayer) && distinct(&F::playerId)(snapshot.followers),
          "snapshot follower has no unique visible player");
}

// What a delta does to the list of players. Its form is checked first, and the players' values in their turn.
class PlayerChanges {
 public:
  // Gives each id one fate and lets a delta mention it once. With 1, 2 and 3 stored, a delta may
  // add 4, update 2 and remove 3, and survivors() then gives 1, the changed 2, and 4. Updating and
  // removing 3 in the same delta fails, as does adding 2.
  PlayerChanges(const std::vector<PlayerState>& stored, const Table& delta) : stored_(stored) {
    // A list that is left out counts as empty; one that is there must be dense and hold no more
    // than MOST_DELTA_ROWS.
    const auto rows = [&](Name key, std::string_view failure) {
      const Value list = delta.get(key);
      return ListOf<Value>(list.absent() ? Table() : denseList(list, MOST_DELTA_ROWS, failure));
    };
    added_ = rows("added_players"_n, "snapshot delta additions are invalid");
    const auto updates = rows("player_updates"_n, "snapshot delta updates are invalid");
    const auto removals = rows("removed_player_ids"_n, "snapshot delta removals are invalid");

    // Stored players start untouched. This must come before the additions, or an added id that is
    // already stored would go unnoticed.
    for (const PlayerState& player : stored) fates_[player.playerId];
    for (const Value& player : added_) {
      const PlayerId id = integer<PlayerId>("added player id", 1)(Table(player).get("player_id"_n));
      // The emplace fails for a stored id and for one added earlier in the same list. Starting as
      // touched keeps a later update or removal from addressing the new player.
      require(fates_.emplace(id, Fate{.touched = true}).second, "snapshot delta repeats an added player");
    }
    for (const Value& compact : updates) {
      PlayerUpdate update(compact);
      Fate& fate = touch(update.playerId(), "snapshot delta update has no unique baseline player");
      // The id has been read from the update before it is moved away. The reference stays good,
      // since nothing is inserted into the map after the additions.
      fate.update = std::move(update);
    }
    for (const Value& id : removals)
      touch(integer<PlayerId>("removed player id", 1)(id), "snapshot delta removal is ambiguous").removed = true;
  }

  // Stored players keep their order and the added ones follow in the order of the delta. Full
  // reading of an added player happens only here; the constructor has looked at no more than its
  // id.
  std::vector<PlayerState> survivors(PlayerId localPlayerId) const {
    std::vector<PlayerState> players;
    players.reserve(fates_.size());
    for (const PlayerState& player : stored_) {
      // It can't miss, because the constructor made an entry for each stored player.
      const Fate& fate = fates_.at(player.playerId);
      if (fate.removed) continue;
      players.push_back(player);
      // The update works on the copy just pushed, so the stored player stays as it was.
      if (fate.update) fate.update->applyTo(players.back(), localPlayerId);
    }
    for (const Value& player : added_) players.push_back(readPlayer(player, localPlayerId));
    return players;
  }

 private:
  struct Fate {
    bool touched = false, removed = false;
    std::optional<PlayerUpdate> update;
  };

  // Finds a known player and marks it in one step. The exchange returns the old mark, so a second
  // mention of the id fails, and the test before it keeps an unknown id from being dereferenced.
  Fate& touch(PlayerId id, std::string_view failure) {
    const auto found = fates_.find(id);
    require(found != fates_.end() && !std::exchange(found->second.touched, true), failure);
    return found->second;
  }

  // Only a reference, so the stored list must outlive this object and stay unchanged between the
  // constructor and survivors().
  const std::vector<PlayerState>& stored_;
  ListOf<Value> added_;
  std::unordered_map<PlayerId, Fate> fates_;
};

// Lists only what the delta touches; a field that is in neither form is left out and keeps its
// stored value. With league in unset_fields and a boulders list sent, the result has two entries:
// an empty value for league and the list for boulders. If a field is both unset and sent,
// unsetting wins.
FieldChanges replacedFields(const Table& delta) {
  constexpr auto INVALID = "snapshot unset field is invalid";
  const auto mayGo = [](std::string_view name) { return std::ranges::count(SNAPSHOT_ROUTING_FIELDS, name) == 0; };
  static const auto names = where(listOf(textThat(mayGo, INVALID), MOST_UNSET, "snapshot unset list is invalid"),
                                  distinct(std::identity()), INVALID);
  const Value list = delta.get("unset_fields"_n);
  const auto unset = list.absent() ? std::vector<std::string>() : names(list);
  FieldChanges changes;
  for (const Name& field : REPLACEABLE_FIELDS)
    if (std::ranges::count(unset, field.text()) > 0)
      changes.emplace_back(field.text(), Value());
    else if (const Value value = delta.get(field); !value.absent())
      changes.emplace_back(field.text(), value);
  return changes;
}

}  // namespace

Snapshot readSnapshot(const Table& message, PlayerId localPlayerId) {
  Snapshot snapshot = areaSchema()(message);
  std::set<PlayerId> met;
  // The list is taken without a check of its own because areaSchema has already refused one that
  // is absent or not dense.
  for (const Value& record : ListOf<Value>(message.get("players"_n))) {
    snapshot.players.push_back(readPlayer(record, localPlayerId));
    require(met.insert(snapshot.players.back().playerId).second, "snapshot repeats a player");
  }
  // The entry is made even if the message has no followers, so one schema serves both paths.
  readFollowers(snapshot, {{"followers", message.get("followers"_n)}}, localPlayerId);
  return snapshot;
}

Snapshot mergeDelta(const Snapshot& stored, const Table& delta, PlayerId localPlayerId) {
  // A delta only makes sense on the exact snapshot it was computed from: with 120 stored, a
  // base_tick of 119 or 121 is refused.
  require(integer<Tick>("snapshot base tick", 0)(delta.get("base_tick"_n)) == stored.serverTick,
          "snapshot delta baseline does not match");
  require(integer<int64_t>("snapshot route epoch", 1)(delta.get("route_epoch"_n)) == stored.routeEpoch,
          "snapshot delta belongs to another authority route");
  // They are refused even when they equal the stored values; the route epoch stands for all three.
  for (const Name& bound : {"world"_n, "zone"_n, "shard"_n})
    require(delta.get(bound).absent(), "snapshot delta repeats bound route strings");
  require(delta.get("players"_n).absent(), "legacy whole-player delta is not allowed");
  // The delta's structure is checked before anything is copied. This object refers to
  // stored.players, not to the copy made below.
  const PlayerChanges players(stored.players, delta);
  const FieldChanges fields = replacedFields(delta);

  Snapshot merged = stored;
  areaSchema().patch(merged, fields);
  // Must come before readFollowers, which looks for the local player and each follower's owner in
  // merged.
  merged.players = players.survivors(localPlayerId);
  readFollowers(merged, fields, localPlayerId);
  return merged;
}

}  // namespace kirvane::online
