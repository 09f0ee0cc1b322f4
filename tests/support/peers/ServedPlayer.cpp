/*
 * Plays the server for one player on top of a `GatewayPeer`. The player's state lives in plain
 * members, and each message is built from them when it is sent. `admit`, `redirect` and `handOff`
 * each end in a welcome with a whole snapshot, and from then on `publish` sends deltas. Every
 * delta names the tick of the state before it, so `published_` has to follow whatever was sent
 * last. A step begins with `beginStep` and ends with either `endStep` or `commitStep`, which both
 * read the movement that it left.
 */
#include "support/peers/ServedPlayer.h"

#include <algorithm>
#include <random>

namespace kirvane {

namespace {

using Json = GatewayPeer::Json;

constexpr int STEP_TICKS = 4;

// In the order of their bits in a player's update.
const std::vector<std::string> PATCHED{"zone_id",      "x",          "y", "facing", "mode", "ack_seq", "movement",
                                       "encounter_id", "player_name"};
// These four share one number, a bit for each, which travels as a single value after those of
// `PATCHED`.
const std::vector<std::string> STATUSES{"surfing", "on_bike", "strength_active", "flash_lit"};
const std::vector<std::string> FACINGS{"up", "down", "left", "right"}, MODES{"world", "encounter"};

// A word that is not in the list gives the list's length. "left" among the facings gives 2.
int positionIn(const std::vector<std::string>& list, const Json& word) {
  return static_cast<int>(std::ranges::find(list, word.get<std::string>()) - list.begin());
}

// Words become their place in a list, and a movement becomes a bare array whose order carries the
// meaning. A movement without a forced kind gets 0.
Json compact(const std::string& field, const Json& value) {
  if (field == "facing") return positionIn(FACINGS, value);
  if (field == "mode") return positionIn(MODES, value);
  if (field != "movement") return value;
  const std::vector<std::string> KINDS{"", "wavrel_current", "spinner", "ledge", "brennock_escort"};
  return {value["start_tick"],
          value["end_tick"],
          value["from_x"],
          value["from_y"],
          value["to_x"],
          value["to_y"],
          positionIn(KINDS, value.value("forced_kind", ""))};
}

// Builds an array of the player, a mask of changed fields, a mask of removed ones, and then the
// changed values in the order of their bits. A change of facing, ack_seq and movement sets bits 3,
// 5 and 6, so its mask is 8 + 32 + 64 = 104, and three values follow.
Json updateOf(int player, const Json& changed, const Json& unset) {
  Json values = Json::array();
  int changes = 0, removals = 0;
  for (size_t bit = 0; bit < PATCHED.size(); bit++) {
    if (std::ranges::count(unset, Json(PATCHED[bit]))) removals |= 1 << bit;
    if (!changed.contains(PATCHED[bit])) continue;
    changes |= 1 << bit;
    values.push_back(compact(PATCHED[bit], changed[PATCHED[bit]]));
  }
  int statuses = 0;
  for (size_t bit = 0; bit < STATUSES.size(); bit++)
    if (changed.value(STATUSES[bit], false)) statuses |= 1 << bit;
  // Naming one status sends all four, and those not named count as off. Their bit comes after the
  // nine of `PATCHED`, so it adds 512 to the mask.
  if (std::ranges::any_of(STATUSES, [&](const std::string& status) { return changed.contains(status); })) {
    changes |= 1 << PATCHED.size();
    values.push_back(statuses);
  }
  Json update{player, changes, removals};
  update.insert(update.end(), values.begin(), values.end());
  return update;
}

}  // namespace

// The record is a copy, so the caller's stays as it is. Where both have a key, `more` wins, and a
// nested object is replaced as a whole.
Json with(Json record, const Json& more) {
  record.update(more);
  return record;
}

// The monster is at full health, and its experience is the cube of its level: 1000 at level 10.
Json ServedPlayer::monster(int id, int species, int level, int hp, const std::vector<std::pair<int, int>>& moves) {
  Json known = Json::array();
  for (const auto& [move, pp] : moves) known.push_back({{"move_id", move}, {"pp", pp}, {"pp_ups", 0}});
  return {{"kirvane_id", id},
          {"runtime_revision", 1},
          {"gen1",
           {{"game_version", "oxa"},
            {"species_id", species},
            {"level", level},
            {"dvs", {{"attack", 8}, {"defense", 8}, {"speed", 8}, {"special", 8}}},
            {"current_hp", hp},
            {"max_hp", hp},
            {"experience", level * level * level},
            {"moves", known}}}};
}

void ServedPlayer::revise(Json& monster) {
  monster["runtime_revision"] = monster["runtime_revision"].get<int>() + 1;
}

ServedPlayer::ServedPlayer(GatewayPeer& game) : game(game) {
  // The answer is put together when the game asks, so it shows the friends and the blocked as they
  // are at that moment. The handler keeps `this`, so the player must stay where he is for as long
  // as it may be called.
  game.always("social_snapshot", [this](const Json&) {
    this->game.say("social_state", {{"ok", true},
                                    {"social",
                                     {{"player", {{"id", id}, {"spielername", name}}},
                                      {"friends", friends},
                                      {"incoming_friend_requests", Json::array()},
                                      {"party_invites", Json::array()},
                                      {"blocked", blocked}}}});
  });
}

// The order is that of the protocol: the game connects, shows its ticket, and only then is
// welcomed.
void ServedPlayer::admit() {
  game.meet();
  game.hear("join_ticket_hello", {{"ticket", TICKET}, {"game_version", "oxa"}});
  greet(false);
}

void ServedPlayer::redirect(const std::string& to) {
  const std::string ticket = "another-ticket-of-the-tests_0123456789";
  game.meet();
  game.hear("join_ticket_hello", {{"ticket", TICKET}, {"game_version", "oxa"}});
  game.say("join_redirect", {{"ticket", ticket}, {"target", {{"zone_id", zone}, {"shard_id", to}}}});
  // The shard changes before the second meeting, so the welcome there already names the new one.
  // The game has to come back with the new ticket, not with its first.
  shard = to;
  game.meet();
  game.hear("join_ticket_hello",
            {{"ticket", ticket}, {"game_version", "oxa"}, {"target_zone", zone}, {"target_shard", to}});
  greet(false);
}

void ServedPlayer::handOff(const std::string& to) {
  const Json target{{"world_id", world},
                    {"zone_id", zone},
                    {"shard_id", to},
                    {"server_id", "server-2"},
                    {"routing_epoch", epoch + 1}};
  const char *id = "5b1f2c3d-0000-4000-8000-00000000000b", *ticket = "handoff-ticket-of-the-tests_0123456789";
  // From here until the next welcome the player is in no shard, and `beRestless` must not send
  // anything in between.
  isIn_ = false;
  game.say("shard_handoff", {{"handoff_id", id}, {"ticket", ticket}, {"target", target}});
  game.meet();
  game.hear(
      "handoff_hello",
      {{"handoff_id", id}, {"ticket", ticket}, {"game_version", "oxa"}, {"resume_state", true}, {"target", target}});
  shard = to;
  epoch++;
  // The game keeps what it has, so this welcome leaves out party, storage, items and story.
  greet(true);
}

void ServedPlayer::beRestless(int seed) {
  constexpr int MOMENTS = 2;
  // The dice are seeded and belong to the handler, so a seed gives the same throws again. They are
  // thrown only while the player is in and settled, and about every second throw brings a change.
  game.meanwhile([this, dice = std::minstd_rand(seed)]() mutable {
    if (isIn_ && !isUnsettled && dice() % MOMENTS == 0) changeByItself();
  });
}

// Items and story revision change together with the message that reports them. Nothing is
// consumed, yet the remaining amount is news to the game: with 3 stones before, it says 4.
void ServedPlayer::changeByItself() {
  const int stones = amountOf("MOON_STONE") + 1;
  items["MOON_STONE"] = stones;
  storyRevision++;
  game.say("story_action_state", {{"operation_id", newId()},
                                  {"action_id", "hideout_stairs"},
                                  {"source_id", "TESSOCH_GAME_HALL_obj_3"},
                                  {"map_id", "TESSOCH_GAME_HALL"},
                                  {"applied", true},
                                  {"consumed_items", Json::array({{{"item_key", "MOON_STONE"},
                                                                   {"item_number", numberOf("MOON_STONE")},
                                                                   {"requested_amount", 1},
                                                                   {"consumed_amount", 0},
                                                                   {"remaining_amount", stones}}})},
                                  {"story", story()}});
}

void ServedPlayer::greet(bool resumes) {
  // The welcome holds a snapshot of this tick, and the next delta builds on it.
  published_ = ++tick;
  Json welcome{
      {"player_id", id},
      {"player_name", name},
      {"starter_required", starter == 0},
      {"money", money},
      {"coins", coins},
      {"game_version", "oxa"},
      {"repel_steps", repelSteps},
      {"game_corner", {{"revision", 1}, {"coins", coins}}},
      {"daycare", daycare},
      {"field_steps",
       {{"poison_step_mod", poisonSteps}, {"bramblit", {{"happiness", 90}, {"mood", 128}, {"walk_steps", 0}}}}},
      {"snapshot", snapshot()},
      {"assignment", {{"zone_id", zone}, {"shard_id", shard}}}};
  // Without a starter the field is left out, and `starter_required` above is true instead.
  if (starter) welcome["starter_species_id"] = starter;
  if (resumes)
    welcome["state_resumed"] = true;
  else
    welcome.update({{"party", partyEntries()},
                    {"storage", storageEntries()},
                    {"items", itemEntries()},
                    {"defeated_trainers", Json::array()},
                    {"voskdex", catalogue()},
                    {"story", story()},
                    {"league", league}});
  isIn_ = true;
  game.say("welcome", welcome);
}

Json ServedPlayer::partyEntries() const {
  Json entries = Json::array();
  // Each entry is a copy, so the slots are not written back into `party`. The party slot is always
  // the position, counted from 0, while a slot index that the test has set is kept.
  for (Json entry : party) {
    entry["party_slot"] = entries.size();
    if (!entry.contains("slot_index")) entry["slot_index"] = entries.size();
    entries.push_back(entry);
  }
  return entries;
}

Json ServedPlayer::storageEntries() const {
  Json entries = Json::array();
  for (Json entry : storage) {
    // An entry without a slot of its own gets one by its position, counted from 6: the first gets
    // 6 and the third 8.
    if (!entry.contains("slot_index")) entry["slot_index"] = 6 + entries.size();
    entries.push_back(entry);
  }
  return entries;
}

Json ServedPlayer::itemEntries() const {
  Json entries = Json::array();
  for (const auto& [key, amount] : items.items())
    entries.push_back({{"item_key", key}, {"item_number", numberOf(key)}, {"amount", amount}});
  return entries;
}

Json ServedPlayer::story() const {
  return {{"revision", storyRevision},
          {"flags", flags},
          {"badges", badges},
          {"object_visibility", visibility},
          {"collected_objects", collected}};
}

Json ServedPlayer::catalogue() const {
  // Whether it is unlocked follows from the story flag, so a test sets that and nothing else.
  return {{"schema_version", 1},
          {"unlocked", flags.value("EVENT_HAS_VOSKDEX", false)},
          {"seen_species_ids", seen},
          {"caught_species_ids", caught}};
}

Json ServedPlayer::location() const {
  Json place{{"world_id", world},
             {"zone_id", zone},
             {"shard_id", shard},
             {"x", x},
             {"y", y},
             {"facing", facing},
             {"server_tick", tick},
             {"travel_mode", "walk"},
             {"repel_steps", repelSteps},
             {"visited_zones", visited},
             {"field_story_flags", Json::object()}};
  // Places that are not known yet are left out rather than sent as null.
  if (!lastHeal.is_null()) place["last_heal"] = lastHeal;
  if (!lastOutside.is_null()) place["last_outside"] = lastOutside;
  return place;
}

Json ServedPlayer::own() const {
  // The acknowledged number is that of the input held right now, and a movement is named only
  // while a step is under way.
  Json state{{"player_id", id}, {"player_name", name}, {"zone_id", zone}, {"x", x},
             {"y", y},          {"facing", facing},    {"mode", "world"}, {"ack_seq", game.held().number}};
  if (!movement.is_null()) state["movement"] = movement;
  return state;
}

Json ServedPlayer::snapshot() const {
  Json players = Json::array({own()});
  for (const Json& other : others) players.push_back(other);
  Json whole{{"type", "snapshot"},   {"world", world},      {"zone", zone},      {"shard", shard},
             {"route_epoch", epoch}, {"server_tick", tick}, {"players", players}};
  // This comes last, so a test can replace any member of the snapshot through `more`, even the
  // players.
  whole.update(more);
  return whole;
}

// Moves the player in the state alone and ends a step under way; the game hears nothing of it.
// `appear` does the same and then sends a whole snapshot.
void ServedPlayer::stand(const std::string& newZone, int newX, int newY, const std::string& newFacing) {
  std::tie(zone, x, y, facing) = std::tie(newZone, newX, newY, newFacing);
  movement = nullptr;
}

void ServedPlayer::appear(const std::string& newZone, int newX, int newY, const std::string& newFacing) {
  stand(newZone, newX, newY, newFacing);
  published_ = ++tick;
  game.say("snapshot", snapshot());
}

void ServedPlayer::publish(const Json& members) {
  // With 10 as the last tick sent, the delta has base 10 and a server tick of 11, and 11 is the
  // base of the next. `members` may still override these fields.
  Json delta{{"base_tick", published_}, {"server_tick", ++tick}, {"route_epoch", epoch}};
  published_ = tick;
  delta.update(members);
  game.say("snapshot_delta", delta);
}

void ServedPlayer::publishOwn(const Json& changed, const Json& unset) {
  publish({{"player_updates", Json::array({updateOf(id, changed, unset)})}});
}

void ServedPlayer::step(const std::string& direction) {
  beginStep(direction);
  game.hold("");
  endStep();
}

void ServedPlayer::beginStep(const std::string& direction) {
  const int acknowledged = game.hold(direction).number;
  // Each comparison counts as 0 or 1, so "left" gives x - 1 and "down" gives y + 1, and the other
  // coordinate stays.
  const int toX = x + (direction == "right") - (direction == "left"),
            toY = y + (direction == "down") - (direction == "up");
  facing = direction;
  // The delta below raises the tick by one, so the movement starts at exactly its server tick.
  // From tick 20 it runs from 21 to 25. Until the step ends, `x` and `y` stay at the old place.
  movement = {{"start_tick", tick + 1},
              {"end_tick", tick + 1 + STEP_TICKS},
              {"from_x", x},
              {"from_y", y},
              {"to_x", toX},
              {"to_y", toY}};
  publishOwn({{"facing", facing}, {"ack_seq", acknowledged}, {"movement", movement}});
}

void ServedPlayer::endStep() {
  x = movement["to_x"];
  y = movement["to_y"];
  // The clock jumps to the end of the movement, so the delta below comes one tick after it, at 26
  // for a step that ends at 25.
  tick = movement["end_tick"];
  movement = nullptr;
  // The movement is listed as removed; otherwise a game that keeps fields a delta does not name
  // would still hold it.
  publishOwn({{"x", x}, {"y", y}, {"ack_seq", game.held().number}}, {"movement"});
}

void ServedPlayer::commitStep(const Json& effects) {
  commitStep(zone, movement["to_x"], movement["to_y"], effects);
}

// Ends a step with the server's account of it, and may put the player into another zone. `effects`
// overrides any field of that account.
void ServedPlayer::commitStep(const std::string& toZone, int toX, int toY, const Json& effects) {
  // This is asked before the assignment, after which both would be the same. The other overload
  // even passes `zone` itself.
  const bool stays = toZone == zone;
  std::tie(zone, x, y) = std::tie(toZone, toX, toY);
  tick = movement["end_tick"];
  movement = nullptr;
  // The count runs 0, 1, 2, 3 and then starts again at 0.
  poisonSteps = (poisonSteps + 1) % 4;
  Json result{{"operation_id", newId()},
              {"applied", effects.contains("reason")},
              {"party", partyEntries()},
              {"money", money},
              {"location", location()},
              {"repel_wore_off", false},
              {"poison_step_mod", poisonSteps},
              {"bramblit",
               {{"happiness", 90}, {"mood", 128}, {"walk_steps", 0}, {"walking_bump", false}, {"poison_faints", 0}}},
              {"intent_reset", true},
              {"handoff_pending", false}};
  result.update(effects);
  game.say("field_poison_state", result);
  // With a handoff pending, the new place is not published here.
  if (result["handoff_pending"] == true) return;
  if (stays)
    publishOwn({{"x", x}, {"y", y}, {"ack_seq", game.held().number}}, {"movement"});
  else
    appear(zone, x, y, facing);
}

void ServedPlayer::awaitPress() {
  game.hold([](const GatewayPeer::Held& held) { return held.action; });
}

void ServedPlayer::awaitNod() {
  // The brake has to be seen held and then released, in this order, so a brake that was never
  // pressed does not pass for a nod.
  for (const bool brake : {true, false}) game.hold([&](const GatewayPeer::Held& held) { return held.brake == brake; });
}

std::string ServedPlayer::newId() {
  std::string digits = std::to_string(++ids_);
  // The count is filled up with zeros to the twelve digits of the last group: 42 becomes
  // 000000000042.
  return "5e4f0000-0000-4000-8000-" + std::string(12 - digits.size(), '0') + digits;
}

// The number comes from the name alone, so an item keeps it in every message of a run. It lies
// between 1 and 1000000 and is never 0.
int ServedPlayer::numberOf(const std::string& item) {
  // Only that each has one of its own matters.
  return 1 + static_cast<int>(std::hash<std::string>()(item) % 1000000);
}

}  // namespace kirvane
