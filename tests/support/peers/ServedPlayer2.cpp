/*
 * Plays the game server's side of a scripted session for one player of the second generation: it
 * holds the player's state and turns it into welcome, profile, snapshot, interaction and answer
 * messages. A script changes the members directly, and nothing reaches the game until one of the
 * sending methods is called. Two counters guard against stale requests: revision for the whole
 * profile and storyRevision for the story, with reached remembering the pair that an answer has to
 * report. What is open before the player can be put again through again_, which matters once the
 * state changes by itself. An operation runs from hearOperation through the script's own changes
 * to settle or refuse, a story from tellStory through hearAnswer to resolve.
 */
#include "support/peers/ServedPlayer2.h"

#include <cmath>
#include <fstream>
#include <set>

namespace kirvane {

namespace {

using Json = GatewayPeer::Json;

// Added to the first tick of a step to give its last: a step that starts at tick 101 ends at 109.
constexpr int STEP_TICKS = 8;

// Plain strings in braces become a JSON array here, and the order is part of the value: two arrays
// with the same names in another order are not equal.
const Json CAPABILITIES{"read_only_text_v1", "static_objects_v1",  "moving_objects_v1",   "trainer_battles_v1",
                        "wild_battles_v1",   "profile_state_v3",   "party_reorder_v1",    "pc_storage_v1",
                        "voskmart_v1",       "voskcenter_heal_v1", "field_items_v1",      "kirvane_items_v1",
                        "starter_choice_v1", "field_moves_v1",     "held_items_v1",       "online_followers_v1",
                        "nearby_pvp_v1",     "mainline_story_v1",  "legendary_events_v1", "battle_animations_v1",
                        "elevators_v1",      "presented_step_v1"};

// An amount of zero or less gives no row, so an item that was used up vanishes from the inventory.
// The rows come in the order of the keys, since the map is sorted.
Json rows(const std::map<std::string, int>& amounts) {
  Json list = Json::array();
  for (const auto& [key, amount] : amounts)
    if (amount > 0) list.push_back({{"item_key", key}, {"amount", amount}});
  return list;
}

// The text file has a line for each: ["26:4a5f"] = "It says\nso.", with breaks as \n and \011 to \013.
std::map<std::string, std::string> readTexts(const std::string& path) {
  // A line such as ["26:4a5f"] = "It says\nso.", gives the key 26:4a5f and the text "It says so.",
  // with the break turned into a space. Lines without both marks are skipped. A key that comes
  // twice gets both texts, one after the other, because the text is appended to.
  std::ifstream file(path);
  if (!file) throw std::runtime_error("there are no texts at " + path);
  std::map<std::string, std::string> texts;
  for (std::string line; std::getline(file, line);) {
    const size_t key = line.find("[\""), end = line.find("\"] = \"");
    if (key == std::string::npos || end == std::string::npos) continue;
    std::string& text = texts[line.substr(key + 2, end - key - 2)];
    // The six characters of the middle mark are skipped to reach the text. An escaped quote does
    // not end it, because the branch below steps over the escaped character before this condition
    // is tested again.
    for (size_t at = end + 6; at < line.size() && line[at] != '"'; at++) {
      if (line[at] != '\\') {
        text += line[at];
        continue;
      }
      // Apart from a quote, each escape becomes one space. With a digit after the backslash three
      // characters are skipped, otherwise one, and the loop itself then moves past the last of
      // them.
      text += line[at + 1] == '"' ? '"' : ' ';
      at += std::isdigit(line[at + 1]) ? 3 : 1;
    }
  }
  return texts;
}

}  // namespace

// The texts are read before the body runs, so a path that can't be opened throws before the game
// is touched. The handler captures this, so the object has to stay where it is for as long as the
// game may call it. Inside the handler, this-> is needed because the plain name would mean the
// constructor's parameter, which isn't captured.
ServedPlayer2::ServedPlayer2(GatewayPeer& game, const std::string& texts) : game(game), texts_(readTexts(texts)) {
  game.generation = 2;
  epoch_ = newId();
  game.always("social_snapshot", [this](const Json&) {
    this->game.say("social_state", {{"ok", true},
                                    {"social",
                                     {{"player", {{"id", id}, {"spielername", name}}},
                                      {"friends", Json::array()},
                                      {"incoming_friend_requests", Json::array()},
                                      {"party_invites", Json::array()},
                                      {"blocked", Json::array()}}}});
  });
}

// Species and level stand both outside and inside "gen2" and have to agree when a script changes
// them. The given hp is both the current and the greatest value, so setHp is the way to wound it
// afterwards. Experience is the cube of the level: level 5 has 125.
Json ServedPlayer2::monster(int id, int species, int level, int hp, const Moves& moves) {
  Json known = Json::array();
  for (const auto& [move, pp] : moves) known.push_back({{"move_id", move}, {"pp", pp}, {"pp_ups", 0}});
  return {{"kirvane_id", id},
          {"species_id", species},
          {"level", level},
          {"runtime_revision", 1},
          {"gen2",
           {{"runtime_ready", true},
            {"game_version", "orvo"},
            {"species_id", species},
            {"level", level},
            {"experience", level * level * level},
            {"dvs", {{"attack", 8}, {"defense", 8}, {"special", 8}, {"speed", 8}}},
            {"stat_exp", {{"hp", 0}, {"attack", 0}, {"defense", 0}, {"special", 0}, {"speed", 0}}},
            {"moves", known},
            {"hp_percent", 100},
            {"current_hp", hp},
            {"max_hp", hp},
            {"status", false},
            {"status_turns", 0},
            {"toxic_counter", false},
            {"held_item_id", false},
            {"happiness", 70},
            {"voskrus", 0},
            {"nickname", false},
            {"ot_id", 7},
            {"ot_name", "ORVA"},
            {"traded", false},
            {"is_egg", false}}}};
}

// An entry of the storage has no "gen2" block, so setHp can't work on it.
Json ServedPlayer2::stored(int id, int species, int level, int slot) {
  return {{"kirvane_id", id},      {"slot_index", slot},    {"species_id", species},
          {"level", level},        {"runtime_revision", 1}, {"runtime_state_hash", std::string(64, 'a')},
          {"runtime_ready", true}, {"nickname", false}};
}

// The percentage is rounded to the nearest whole number: 7 of 19 is 36.8 and becomes 37, while 1
// of 300 becomes 0 although the monster still stands. The greatest value must not be zero, as it
// is the divisor. The "runtime_revision" stays as it was.
void ServedPlayer2::setHp(Json& monster, int hp) {
  Json& state = monster["gen2"];
  state["current_hp"] = hp;
  state["hp_percent"] = static_cast<int>(std::floor(hp * 100.0 / state["max_hp"].get<int>() + 0.5));
}

// The counter fills the last twelve hexadecimal digits, so a run of the same script gives the same
// ids in the same order. The buffer holds the 36 characters and the closing zero.
std::string ServedPlayer2::newId() {
  char id[37];
  std::snprintf(id, sizeof id, "5b1f2c3d-0000-4000-8000-%012x", ++ids_);
  return id;
}

// The first text that matches wins, so the beginning must be long enough to tell it from others.
// It is written with spaces where the text file has line breaks.
std::string ServedPlayer2::textRef(const std::string& beginning) const {
  for (const auto& [key, text] : texts_)
    if (text.starts_with(beginning)) return key;
  throw std::runtime_error("no text begins with " + beginning);
}

// Gives a reference into the party itself, so a change made through it shows in the next profile.
// It should not be kept while entries are added or removed.
Json& ServedPlayer2::member(int id) {
  for (Json& entry : party)
    if (entry["kirvane_id"] == id) return entry;
  throw std::runtime_error("nobody in the party has the id " + std::to_string(id));
}

// What the world shows ----------------------------------------------------------------------------------------------

Json ServedPlayer2::own() const {
  // The acknowledged number is read from the game's held input at the moment of the call, so a
  // snapshot confirms the latest input known by then.
  Json state{{"player_id", id},
             {"player_name", name},
             {"zone_id", zone},
             {"x", x},
             {"y", y},
             {"facing", facing},
             {"mode", mode},
             {"travel_mode", travelMode},
             {"ack_seq", game.held().number},
             {"movement", movement}};
  // The member is left out entirely outside an encounter, instead of being sent empty.
  if (!encounter.empty()) state["encounter_id"] = encounter;
  return state;
}

// "surfing" is derived from the travel mode, so the two can't contradict each other. The revision
// counts changes of the field alone and is independent of the profile's.
Json ServedPlayer2::field() const {
  return {{"contract_version", 1},     {"epoch", epoch_},
          {"revision", fieldRevision}, {"map_id", zone},
          {"travel_mode", travelMode}, {"surfing", travelMode == "surf"},
          {"flash_lit", isLit},        {"strength_active", isStrong},
          {"forced_movement", false},  {"block_edits", edits},
          {"objects", objects},        {"intents", intents}};
}

Json ServedPlayer2::snapshot() const {
  // The player's own record comes first, before those of the others.
  Json players = Json::array({own()});
  for (const Json& other : others) players.push_back(other);
  return {{"world", "quenvik"},
          {"game_version", "orvo"},
          {"zone", zone},
          {"shard", shard},
          {"server_tick", tick},
          {"players", players},
          {"static_objects", standing},
          {"moving_objects", walking},
          {"field", field()},
          {"followers", followers},
          {"clock", clock},
          {"legendary_events", Json::array()}};
}

// The tick rises before the snapshot is built, so two snapshots sent in a row differ in it. stepTo
// reckons with this when it sets its ticks.
void ServedPlayer2::publish() {
  tick++;
  game.say("snapshot", snapshot());
}

// For changes to blocks, objects or whatever else field() holds: the new revision has to be in the
// same snapshot as the change.
void ServedPlayer2::changeField() {
  fieldRevision++;
  publish();
}

void ServedPlayer2::stand(const std::string& newZone, int newX, int newY, const std::string& newFacing) {
  // The comparison must come before the assignment, which overwrites the old zone. Nothing is sent
  // from here, and the revision rises only with a change of zone.
  if (newZone != zone) fieldRevision++;
  // The arguments may refer to these very members, as when stepTo passes the facing or step the
  // zone. Assigning such a member to itself does no harm.
  std::tie(zone, x, y, facing) = std::tie(newZone, newX, newY, newFacing);
  movement = false;
}

// Waits for an input with a higher number than the one held at the start, so the snapshot
// acknowledges a newer input than before. A move to another zone raises the field's revision
// twice, once in stand and once in changeField: from 4 to 6, but within the zone only to 5.
void ServedPlayer2::appear(const std::string& newZone, int newX, int newY, const std::string& newFacing) {
  const int last = game.held().number;
  game.hold([&](const GatewayPeer::Held& held) { return held.number > last; });
  stand(newZone, newX, newY, newFacing);
  changeField();
}

void ServedPlayer2::step(const std::string& direction) {
  // Each comparison counts as 0 or 1: from (12, 13), "left" leads to (11, 13) and "down" to (12,
  // 14). Whether the cell can be walked on is not checked.
  stepTo(direction, zone, x + (direction == "right") - (direction == "left"),
         y + (direction == "down") - (direction == "up"), "step");
}

void ServedPlayer2::stepTo(const std::string& direction, const std::string& toZone, int toX, int toY,
                           const std::string& transition) {
  // Nothing moves before the game holds the direction. At tick 100 the movement gets start 101 and
  // end 109, and publish then sends it as tick 101, with the player still on the old cell.
  game.hold(direction);
  facing = direction;
  movement = {{"from_zone_id", zone},
              {"from_x", x},
              {"from_y", y},
              {"to_zone_id", toZone},
              {"to_x", toX},
              {"to_y", toY},
              {"facing", facing},
              {"transition", transition},
              {"start_tick", tick + 1},
              {"end_tick", tick + 1 + STEP_TICKS}};
  publish();
  game.hold("");
  // One less than the end, because publish adds one: the tick is set to 108 and the arrival goes
  // out as 109. The end has to be read before stand, which replaces the movement with false.
  tick = movement["end_tick"].get<int>() - 1;
  stand(toZone, toX, toY, facing);
  publish();
}

void ServedPlayer2::awaitPress() {
  game.hold([](const GatewayPeer::Held& held) { return held.action; });
}

// What the player holds ---------------------------------------------------------------------------------------------

Json ServedPlayer2::profile() const {
  Json members = Json::array(), pouch = Json::array();
  // Each entry is a copy, so the slots are added only to the message and not to the party. Both
  // count from zero by position, but a "slot_index" that the script has set is kept.
  for (Json entry : party) {
    entry["party_slot"] = members.size();
    if (!entry.contains("slot_index")) entry["slot_index"] = members.size();
    members.push_back(entry);
  }
  // The pouch lists these four kinds in this order even with an amount of 0, unlike the inventory,
  // whose rows leave such items out.
  for (const char* ball : {"DIZOZE_VEVE", "ULTRA_BALL", "GREAT_BALL", "VOSK_BALL"}) {
    const auto amount = balls.find(ball);
    pouch.push_back({{"item_key", ball}, {"amount", amount == balls.end() ? 0 : amount->second}});
  }
  Json whole{{"schema_version", 3},
             {"revision", revision},
             {"player_id", id},
             {"trainer_name", name},
             {"runtime_key", "gen2"},
             {"game_version", "orvo"},
             {"money", money},
             {"starter_required", starter.is_null()},
             {"prologue", {{"state", starter.is_null() ? "starter_required" : "complete"}}},
             {"voskdex",
              {{"schema_version", 1},
               {"unlocked", flags.value("ENGINE_VOSKDEX", false)},
               {"seen_species_ids", seen},
               {"caught_species_ids", caught}}},
             {"story",
              {{"revision", storyRevision},
               {"flags", flags},
               {"badges", badges},
               {"visibility", Json::object()},
               {"collected", Json::object()}}},
             {"party", members},
             {"storage", storage},
             {"unavailable_kirvane", Json::array()},
             {"balls", pouch},
             {"inventory", rows(items)},
             {"defeated_trainers", beaten}};
  // Without a starter the member is absent, and "starter_required" and the prologue say the same
  // from the same null.
  if (!starter.is_null()) whole["starter_choice"] = starter;
  return whole;
}

void ServedPlayer2::tellProfile() {
  // The pair is remembered for the answer that follows. A story that has gone on needs
  // storyRevision raised before this call, since only the profile's revision is raised here.
  reached = {++revision, storyRevision};
  game.say("profile_state", profile());
}

// A gift, and a story that has gone on.
void ServedPlayer2::changeUnasked() {
  // The reached pair is left alone on purpose of the answers: an operation applied at revision 6
  // is still reported with 6 when a gift raises the profile to 7 before the answer is sent.
  revision++;
  storyRevision++;
  money++;
  items["BERRY"]++;
  game.say("profile_state", profile());
}

void ServedPlayer2::changeAtRandom(unsigned seed) {
  // Must come before admit, which sets up the random changes only if the dice are there by then.
  // The handler deals with a game that closes what is open without the script waiting for it: the
  // number must be the latest one, and the same thing is then opened again.
  dice_.emplace(seed);
  game.always("interaction_close", [this](const Json& close) {
    if (close["interaction_seq"] != interactions_) throw std::runtime_error("this closes another: " + close.dump());
    closes();
    // The copy is necessary: the call assigns again_ anew, which would destroy the function while
    // it runs, together with the captured arguments that open still reads.
    const auto again = again_;  // which is another then
    again();
  });
}

void ServedPlayer2::beVeteran() {
  constexpr int PECKIT = 12, TARNLET = 158;
  // The first of the party carries the id 101, which the starter's record below names as well.
  // Nothing is sent, so this belongs before admit or before a tellProfile.
  party = {monster(101, TARNLET, 5, 19, {{1, 32}, {5, 28}}), monster(102, PECKIT, 3, 14, {{1, 32}})};
  starter = {{"choice_id", newId()}, {"species_id", TARNLET}, {"pending_delivery", false}, {"kirvane_id", 101}};
  seen = caught = {PECKIT, TARNLET};
  flags["ENGINE_VOSKDEX"] = true;
  badges["KITEBADGE"] = true;
}

void ServedPlayer2::admit() {
  // The order is fixed: the hello is heard first, then come the welcome, the profile and the first
  // snapshot, all built from the same members.
  game.meet();
  game.hear("join_ticket_hello", {{"ticket", TICKET}, {"game_version", "orvo"}, {"capabilities", CAPABILITIES}});
  Json welcome{{"player_id", id},
               {"character_name", name},
               {"runtime_key", "gen2"},
               {"game_version", "orvo"},
               {"resumed", false},
               {"location",
                {{"world_id", "quenvik"},
                 {"zone_id", zone},
                 {"shard_id", shard},
                 {"x", x},
                 {"y", y},
                 {"facing", facing},
                 {"server_tick", tick},
                 {"travel_mode", travelMode}}},
               {"starter_required", starter.is_null()},
               {"prologue", {{"state", starter.is_null() ? "starter_required" : "complete"}}}};
  if (!starter.is_null()) welcome["starter_choice"] = starter;
  game.say("welcome", welcome);
  game.say("profile_state", profile());
  game.say("snapshot", snapshot());
  // Without dice the state changes only when the script changes it, and hearOperation can demand
  // the exact revision.
  if (!dice_) return;
  game.meanwhile([this] {
    constexpr int ONE_IN = 12;
    if ((*dice_)() % ONE_IN == 0) changeUnasked();
  });
}

// What opens before the player --------------------------------------------------------------------------------------

void ServedPlayer2::open(const std::string& kind, const std::string& what, const Json& members) {
  // The arguments are captured by value because the caller's are gone by the time this runs.
  // Opening again takes a new press, and with it a new interaction number.
  again_ = [=, this] {
    awaitPress();
    open(kind, what, members);
  };
  Json interaction{{"interaction_seq", ++interactions_},
                   {"input_seq", game.held().pressed},
                   {"interaction_kind", kind},
                   {"interaction_id", what},
                   {"map_id", zone}};
  // Comes after the defaults so that the caller can replace them, as tellStory does with
  // "input_seq".
  interaction.update(members);
  game.say("interaction", interaction);
  mode = "dialogue";
  publish();
}

// Only hears the close of the latest interaction. The player stays in dialogue until closes is
// called, which leaves room for the script to act in between.
void ServedPlayer2::hearClose(const Json& members) {
  Json close{{"interaction_seq", interactions_}};
  close.update(members);
  game.hear("interaction_close", close);
}

void ServedPlayer2::awaitClose(const Json& members) {
  hearClose(members);
  closes();
}

void ServedPlayer2::closes() {
  mode = "world";
  publish();
}

// A whole reading from the press to the close, with the sign named by the beginning of its text.
void ServedPlayer2::read(const std::string& beginning) {
  awaitPress();
  open("read_only_text", "sign", {{"text_ref", textRef(beginning)}});
  awaitClose();
}

void ServedPlayer2::tellStory(const std::vector<std::string>& texts, const std::vector<std::string>& labels,
                              const Json& changes) {
  Json refs = Json::array(), actions = Json::array();
  for (const std::string& text : texts) refs.push_back(textRef(text));
  for (const std::string& label : labels) actions.push_back({{"action_id", "answer:" + label}, {"label_key", label}});
  // The step's number rises with each telling, so an answer to an earlier telling can't pass for
  // one to this. The changes are merged in afterwards and may replace any of these members.
  Json story{{"contract_version", 1},      {"step_revision", ++storyStep_}, {"trigger", "action"},
             {"presentation", "dialogue"}, {"profile_revision", revision},  {"story_revision", storyRevision},
             {"text_refs", refs},          {"bindings", Json::array()},     {"actions", actions}};
  story.update(changes);
  Json members{{"story", story}};
  // A story that starts by itself has no press to refer to. The trigger is read after the merge,
  // so the caller's own value counts.
  if (story["trigger"] != "action") members["input_seq"] = false;
  scene_ = {revision, storyRevision};
  open("story_event", "scene", members);
  // Has to follow open, which sets again_ to wait for a press. This one tells the story afresh
  // without a press, with the revisions of that moment.
  again_ = [=, this] { tellStory(texts, labels, changes); };
}

Json ServedPlayer2::hearAnswer(const std::string& label) {
  // An answer counts only if nothing has changed since the telling. Told at 5 and 2, with a gift
  // raising them to 6 and 3, the answer is refused as stale, the close awaited and the story told
  // again with 6 and 3. The command that is returned has not been answered yet: the caller must
  // still call resolve.
  for (;;) {
    const Json command = game.hear("story_command", {{"contract_version", 1},
                                                     {"operation_id", "$story" + std::to_string(storyStep_)},
                                                     {"interaction_seq", interactions_},
                                                     {"expected_step_revision", storyStep_},
                                                     {"expected_profile_revision", scene_.profile},
                                                     {"expected_story_revision", scene_.story},
                                                     {"action_id", "answer:" + label}});
    reached = {revision, storyRevision};
    if (scene_ == reached) return command;
    resolve(command, "stale_profile");
    awaitClose();
    const auto again = again_;
    again();
  }
}

void ServedPlayer2::resolve(const Json& command, const std::string& reason) {
  // An applied command reports the pair remembered in reached, which a later random change doesn't
  // move, while a refusal reports the present one. To report a new revision, tellProfile has to
  // come first.
  const Revisions now = reason == "applied" ? reached : Revisions{revision, storyRevision};
  game.say("story_command_state", {{"contract_version", 1},
                                   {"operation_id", command["operation_id"]},
                                   {"interaction_seq", command["interaction_seq"]},
                                   {"expected_step_revision", command["expected_step_revision"]},
                                   {"action_id", command["action_id"]},
                                   {"applied", reason == "applied"},
                                   {"reason", reason},
                                   {"release", reason != "busy"},
                                   {"profile_revision", now.profile},
                                   {"story_revision", now.story}});
}

// Works on its own copy. Without the sequence number, a request sent a second time can be equal to
// the first.
Json ServedPlayer2::bare(Json request) {
  request.erase("type");
  request.erase("seq");
  return request;
}

Json ServedPlayer2::hearOperation(const std::string& type, const Json& members, const Json& ofRefusal) {
  static const std::set<std::string> WITHOUT_CONTRACT{"party_reorder", "pc_transfer"},
      AT_A_COUNTER{"mart_operation", "center_heal"};
  for (;;) {
    // With dice the revision may pass while the request is on its way, so the present one isn't
    // demanded here but compared further down. The caller's members are merged in last and may
    // replace these.
    Json wanted{{"operation_id", "$operation" + newId()},
                {"expected_revision", dice_ ? Json("$revision" + newId()) : Json(revision)}};
    if (!WITHOUT_CONTRACT.contains(type)) wanted["contract_version"] = 1;
    if (AT_A_COUNTER.contains(type)) wanted["interaction_seq"] = "$counter" + newId();
    wanted.update(members);
    const Json request = game.hear(type, wanted);
    // A request at a counter must name the latest interaction. After a "backend_unavailable", one
    // with the same expected revision counts as a repetition and must be equal in everything else
    // too, the operation id included; one with another revision is taken as new.
    const bool isHere = !AT_A_COUNTER.contains(type) || request["interaction_seq"] == interactions_,
               isRepeated = !putOff_.is_null() && putOff_["expected_revision"] == request["expected_revision"];
    if (!isHere || (isRepeated && putOff_ != bare(request)))
      throw std::runtime_error("this was asked otherwise: " + request.dump());
    putOff_ = nullptr;
    reached = {revision, storyRevision};
    // Returned unanswered: the caller makes its changes and calls settle, or calls refuse. A stale
    // request is refused here and the next one awaited.
    if (request["expected_revision"] == revision) return request;
    refuse(request, "stale_profile", ofRefusal);
  }
}

void ServedPlayer2::settle(const Json& request, const Json& members) {
  // The profile goes first, since it raises the revision that the answer reports: a request made
  // at 5 gets a profile with 6, then an answer with 6. The changes must be made before this call.
  tellProfile();
  refuse(request, "applied", members);
}

void ServedPlayer2::refuse(const Json& request, const std::string& reason, const Json& members) {
  static const std::map<std::string, std::string> ANSWERS{{"use_field_item", "field_item_state"},
                                                          {"use_kirvane_item", "kirvane_item_state"},
                                                          {"held_item_change", "held_item_state"}};
  // Read from the request itself, since bare drops it from the copy. Types that are not in the
  // table get "_state" appended, so "pc_transfer" is answered with "pc_transfer_state".
  const std::string type = request["type"];
  const auto answer = ANSWERS.find(type);
  const bool isApplied = reason == "applied";
  Json result = bare(request);
  // Kept before the party's order is erased, because hearOperation compares the repetition with
  // the whole request.
  if (reason == "backend_unavailable") putOff_ = result;
  result.erase("party_order");
  if (request.contains("expected_runtime_revision"))
    result["runtime_revision"] = member(request["kirvane_id"])["runtime_revision"];
  result.update(
      {{"applied", isApplied}, {"reason", reason}, {"profile_revision", isApplied ? reached.profile : revision}});
  result.update(members);
  game.say(answer == ANSWERS.end() ? type + "_state" : answer->second, result);
}

}  // namespace kirvane
