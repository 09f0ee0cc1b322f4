// The answers to what the player does out in the field.
#include "audio/Sound.h"
#include "base/text/Json.h"
#include "core/Data.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/LocationProjection.h"
#include "online/client/MutationAnswer.h"
#include "online/protocol/AgreedIds.h"
#include "online/wire/PlainText.h"
#include "world/OverworldController.h"

namespace kirvane::online {

namespace {

using FieldTexts = std::vector<std::pair<std::string_view, const char*>>;

// A key without a line gives the fallback, which is empty unless the caller names one.
std::string lineOf(const FieldTexts& lines, std::string_view key, const char* otherwise = "") {
  const auto found = std::ranges::find(lines, key, &FieldTexts::value_type::first);
  return found == lines.end() ? otherwise : found->second;
}

// Items that work on the map.

struct WorldItemUse : MutationResult {
  // How many of the item are left after this answer, whether it was applied or refused.
  int remaining = 0;
  PlayerLocation location;
};

// What the player reads for each reason of a refusal. The line for success depends on the item and
// is put together in worldItemState.
const AnswerWords WORLD_ITEM{
    .kind = Mutation::worldItem,
    .label = "authoritative world item result",
    .unsolicited = "unsolicited authoritative world item state",
    .refusals = {{"item_unavailable", "That item is no\nlonger available."},
                 {"not_allowed_here", "This isn't the\ntime to use that!"},
                 {"unsupported_item", "That item can't\nbe used here."},
                 {"busy", "The bag is busy.\fPlease try again."},
                 {"backend_rejected", "The item use was\nrejected.\fPlease try again."},
                 {"backend_unavailable", "Item use is still\nbeing checked.\fRetry it first."}},
};
// The one item here that moves the player. Any other is checked as one that adds repel steps and
// leaves the player in place.
constexpr std::string_view ESCAPE_ROPE = "DOZUZE_VARE";

// All of the player's own that an answer which was put off must repeat. The map's flags change for everybody.
std::string lastingPart(const Table& location) {
  // Written as text so that two answers can be compared whole. The same place told at tick 100 and
  // again at tick 160 gives the same text, while another cell or zone gives a different one.
  Table part = Table::make();
  for (const auto& [key, value] : location.entries())
    if (!key.is("server_tick") && !key.is("repel_steps") && !key.is("field_story_flags")) part.set(key, value);
  return Json::encode(part);
}

// Where the player stands, or where the step leads that is under way.
bool isWhereThePlayerIs(const AuthoritativeClient& client, const PlayerLocation& location) {
  // The snapshot and the local player are used without a check, so this may be called only once
  // both are there.
  return completedStepLocationMatches(client.game().data(), *client.snapshot(), *client.localPlayer(), location);
}

// Holds the location in the answer against what the client shows, and changes nothing. A refusal
// must leave both place and repel steps as they are, the rope must lead somewhere else, and a
// repel must keep the place and raise the steps. With 10 steps left, an applied repel that reports
// 200 passes and one that reports 10 raises.
void checkWorldItem(const AuthoritativeClient& client, const WorldItemUse& result, bool isRope) {
  const bool stays = isWhereThePlayerIs(client, result.location);
  // The steps are compared with those in the save, which is also where an applied repel writes
  // them.
  const int repelSteps = client.game().save().get("repelSteps"_n).integer();
  if (!result.applied)
    require(stays && result.location.repelSteps == repelSteps, "rejected world item changed player location");
  else if (isRope)
    require(result.location.visible() != VisibleLocation::of(*client.localPlayer(), *client.snapshot()),
            "applied ESCAPE ROPE did not change location");
  else
    require(stays && result.location.repelSteps > repelSteps, "applied Repel changed location or did not arm steps");
}

// Everything that can contradict the request is checked before the save, the place or the holdings
// change, so an answer that raises leaves them alone.
void worldItemState(AuthoritativeClient& client, const Message& message) {
  constexpr int MOST_REPEL_STEPS = 250;
  const MutationAnswer answer(client, WORLD_ITEM);
  const std::string item = answer.request().request.get("item_key"_n).text(), invalid = answer.invalid();
  const Table data = client.game().data();
  Table save = client.game().save();
  // The count that the request is held against. handleMessage moves it along when the server
  // changes the holdings for another reason.
  const int had = answer.request().projected.itemCount;
  using W = WorldItemUse;
  // "consumed" must say the same as "applied", and the amount must fit both: of 3 held, 2 are left
  // when applied and 3 when refused.
  const auto result =
      answer.schema<W>({"item_key"_n})
          .field("location"_n, &W::location, &validatePlayerLocation)
          .expect("item_number"_n, whole(1, INT32_MAX, invalid))
          .custom("consumed"_n, [=](W& read, const Value& value) { exactFlag(read.applied, invalid)(value); })
          .field("remaining_amount"_n, &W::remaining, whole(0, INT32_MAX, invalid))
          .custom("repel_steps"_n,
                  [=](W& read, const Value& value) {
                    // The steps are told twice, by themselves and within the location, and the two
                    // must agree. The location therefore has to be read before this.
                    require(whole(0, MOST_REPEL_STEPS, invalid)(value) == read.location.repelSteps, invalid);
                  })
          .check([&](const W& read) { return read.remaining == had - read.applied; }, invalid)(message.body);
  // The item must also exist in the game's own data, from which its name is taken below.
  require(!Data(data).items().table(Value(item)).absent(), invalid);
  const bool isRope = item == ESCAPE_ROPE;
  checkWorldItem(client, result, isRope);
  const std::string lasting = lastingPart(message.body.table("location"_n));
  // If an earlier answer was put off, this one must repeat the location it reported. Without an
  // earlier one the text is compared with itself and passes. A rope that worked is exempt, as it
  // is meant to change the place.
  require((result.applied && isRope) || answer.request().reported.value_or(lasting) == lasting,
          "world item changed unrelated canonical location state");

  // A refusal has been found to match what the client holds, so there is nothing to write for it.
  if (result.applied) {
    if (isRope)
      projectPlayerLocation(client, result.location);
    else
      save.set("repelSteps"_n, result.location.repelSteps);
    client.holdings().keepItem(item, result.remaining);
  }
  answer.settle(result);
  // A mutation still there after settle is one whose answer was put off. Its location is kept for
  // the check above when the next answer comes, so this must follow settle.
  if (auto& pending = client.fence().mutation) pending->reported = lasting;
  answer.tell(result, isRope ? "ESCAPE ROPE route\nconfirmed!" : "{PLAYER} used\n" + Data(data).itemName(item) + "!");
}

// Moves that lead elsewhere.

struct FieldTravel : MutationResult {
  PlayerLocation location;
};

const AnswerWords FIELD_MOVE{
    .kind = Mutation::fieldMove,
    .label = "authoritative field move result",
    .unsolicited = "unsolicited authoritative field move state",
    .refusals = {{"invalid_move", "That KIRVANE can't\nuse that move."},
                 {"kirvane_not_party", "That KIRVANE is no\nlonger in the party."},
                 {"unavailable_here", "This isn't the\nplace to use that!"},
                 {"busy", "The party is busy.\nPlease try again."},
                 {"backend_rejected", "The server rejected\nthat field move."},
                 {"backend_unavailable", "The route is still\nbeing checked.\fRetry the same move."}},
    .namesSuccess = true,
};
// By the "move_kind" of the request. A kind that is not listed gets an empty line.
const FieldTexts ROUTES_CONFIRMED{{"dig", "DIG route\nconfirmed!"},
                                  {"teleport", "TELEPORT route\nconfirmed!"},
                                  {"fly", "FLY route\nconfirmed!"},
                                  {"elevator", "ELEVATOR route\nconfirmed!"},
                                  {"home", "Returned safely to\nWISKET TOWN!"}};

// A refusal must leave the player where they are. A move that was applied must end where the
// request asked, as far as it named a place.
void checkLanding(const AuthoritativeClient& client, const PendingMutation& request, const FieldTravel& result) {
  const PlayerLocation& to = result.location;
  if (!result.applied) return require(isWhereThePlayerIs(client, to), "rejected field move changed player location");
  // Only a text names a zone. Without one, as when the request has no target, any zone will do.
  const Value target = request.request.get("target_zone_id"_n);
  require(target.kind() != Kind::text || target.is(to.zone), "applied targeted field move landed in a different zone");
  constexpr Cell BEFORE_THE_HOUSE{5, 6};
  // Going home has one fixed end: that cell of the home town, facing down and on foot. A correct
  // zone with any other cell, direction or way of travel raises.
  require(!request.request.get("move_kind"_n).is("home") ||
              (to.zone == agreed::HOME_TOWN && to.cell == BEFORE_THE_HOUSE && to.facing == Direction::down &&
               to.travelMode == TravelMode::walk),
          "home recovery landed outside its canonical start cell");
}

void fieldMoveState(AuthoritativeClient& client, const Message& message) {
  const MutationAnswer answer(client, FIELD_MOVE);
  const std::string kind = answer.request().request.get("move_kind"_n).text();
  // The elevator and the way home need no party member, so a refusal that blames a move or a
  // member can't belong to them.
  const bool byMember = kind != "elevator" && kind != "home";
  const auto isOfKind = [=](const FieldTravel& read) {
    return byMember || (read.reason != "invalid_move" && read.reason != "kirvane_not_party");
  };
  const auto result = answer.schema<FieldTravel>({"move_kind"_n, "kirvane_id"_n, "target_zone_id"_n})
                          .check(isOfKind, answer.invalid())
                          .field("location"_n, &FieldTravel::location, &validatePlayerLocation)(message.body);
  // Must come before the projection below, which moves the player to the very place that is
  // checked here.
  checkLanding(client, answer.request(), result);

  if (result.applied) projectPlayerLocation(client, result.location);
  answer.settle(result);
  // The line given is the one for success; those for refusals are in FIELD_MOVE.
  answer.tell(result, lineOf(ROUTES_CONFIRMED, kind));
}

// HP that one member shares with another.

struct SharedHp : MutationResult {
  // The whole party as the server has it after the move, not just the two members concerned.
  std::vector<ServerMon> party;
};

// Three of the reasons read the same to the player, but each must be listed to have its line.
const AnswerWords VUZEDARURE{
    .kind = Mutation::vuzedarure,
    .label = "authoritative VUZEDARURE result",
    .unsolicited = "unsolicited authoritative VUZEDARURE state",
    .refusals = {{"invalid_move", "That KIRVANE can't\nuse VUZEDARURE."},
                 {"kirvane_not_party", "That KIRVANE is no\nlonger in the party."},
                 {"invalid_target", "It won't have\nany effect."},
                 {"target_fainted", "It won't have\nany effect."},
                 {"target_full_hp", "It won't have\nany effect."},
                 {"insufficient_hp", "Not enough HP to\nshare."},
                 {"busy", "The party is busy.\nPlease try again."},
                 {"backend_rejected", "The server rejected\nVUZEDARURE."},
                 {"backend_unavailable", "The HP change is still\nbeing checked.\fRetry it first."}},
    .namesSuccess = true,
};

// Works out from the party held now what the server should have made of it, and takes the answer
// only if each member is equal to that.
void vuzedarureState(AuthoritativeClient& client, const Message& message) {
  // The share is a fifth of the giver's full HP, rounded down: with 52 at most, it is 10.
  constexpr int SHARE = 5;  // of the giver's HP
  const MutationAnswer answer(client, VUZEDARURE);
  Holdings& held = client.holdings();
  // A reference into the holdings, as are the two members found below. They describe the party
  // before the move only until keepParty is called.
  const auto& before = held.roster().party;
  // With the sizes equal, the loop below can use one index for both parties.
  const auto result =
      answer.schema<SharedHp>({"source_kirvane_id"_n, "target_kirvane_id"_n})
          .custom("party"_n, [&](SharedHp& read, const Value& party) { read.party = held.readParty(party); })
          .check([&](const SharedHp& read) { return read.party.size() == before.size(); },
                 answer.invalid())(message.body);
  const auto idOf = [&](const Name& member) {
    return static_cast<MonsterId>(answer.request().request.get(member).number());
  };
  const ServerMon *source = held.roster().member(idOf("source_kirvane_id"_n)),
                  *target = held.roster().member(idOf("target_kirvane_id"_n));
  // The request was made with ids, and the party may have changed since. Both must still be in it
  // before their HP is read.
  require(source && target, "VUZEDARURE references a Kirvane outside the pending party");
  for (size_t at = 0; at < before.size(); at++) {
    ServerMon expected = before[at];
    // Order counts too: each place must still hold the same member, so this answer can't also
    // reorder the party.
    require(result.party[at].kirvaneId == expected.kirvaneId, "VUZEDARURE changed a stable party identity");
    // Compared by address, which works because source and target point into this same party.
    const bool gives = &before[at] == source, takes = &before[at] == target;
    if (result.applied && gives) expected.hp -= source->maxHp() / SHARE;
    // What goes beyond the full HP is lost. A target with 45 of 50 that is given 10 ends at 50,
    // and the giver still loses all 10.
    if (result.applied && takes) expected.hp = std::min(expected.maxHp(), expected.hp + source->maxHp() / SHARE);
    // Adds one for the giver and the target of an applied move. Everyone else keeps their
    // revision, and so does everyone after a refusal.
    expected.runtimeRevision += result.applied && (gives || takes);
    // Compares the whole member and not just the HP, so any other difference raises as well.
    require(result.party[at] == expected, "VUZEDARURE party projection is invalid");
  }

  answer.settle(result);
  // A refusal leaves the held party in place. The success line is empty, as success is told
  // further down with the target's name.
  if (!result.applied) return answer.tell(result, "");
  const Table data = client.game().data();
  // The name is taken before keepParty, since target points into the party that the call replaces.
  const std::string name = target->nickname ? boxText(*target->nickname) : Data(data).speciesName(target->species);
  held.keepParty(result.party);
  Sound::play(data, "Heal_HP");
  client.say(name + "'s HP\nwas restored!");
}

// Moves and tools that leave the player in place. Nothing waits for these answers, and each tells the travel flags.

struct FieldState {
  // The travel flags hold as they stand after the action, also when it was refused; "bite" is set
  // for fishing alone.
  std::string action, zone, reason;
  bool applied = false, surfing = false, onBike = false, strengthActive = false, flashLit = false, bite = false;
};

// Reasons not listed here or for fishing fall back to a general line in fieldState, so a new
// reason from the server raises no error.
const FieldTexts FIELD_REFUSALS{{"missing_move_or_badge", "A move or badge\nis missing."},
                                {"nothing_to_cut", "Nothing to CUT!"},
                                {"no_water", "No SURFing here!"},
                                {"surf_blocked", "The way is\nblocked."},
                                {"no_place_to_dismount", "No place to get\noff!"},
                                {"not_dark", "FLASH is not\nneeded here."},
                                {"missing_bicycle", "You need a\nBICYCLE."},
                                {"bicycle_not_allowed", "Cycling isn't\nallowed here."},
                                {"missing_vosk_flute", "You need the\nVOSK FLUTE."},
                                {"nothing_to_wake", "Nothing woke up."}};
const FieldTexts FISHING_REFUSALS{{"missing_fishing_rod", "You don't have\nthat ROD."},
                                  {"fishing_while_surfing", "You can't fish\nwhile SURFing."},
                                  {"not_near_water", "No good! It's not\nnear water."}};

// What a bite, or someone who wakes, leads to comes as news of its own.
std::string appliedLine(const FieldState& state) {
  // The same action starts and ends surfing or cycling, so the flag decides which of the two lines
  // is right.
  if (state.action == "surf") return state.surfing ? "You got on the\nwater!" : "You got off the\nwater!";
  if (state.action == "bicycle") return state.onBike ? "BICYCLE mode\nactive!" : "BICYCLE put\naway!";
  if (state.action == "fish") return state.bite ? "" : "Not even a\nnibble!";
  // The flute has no line here, so the result for it is empty.
  static const FieldTexts OTHERS{
      {"cut", "CUT cleared the\nway!"}, {"strength", "STRENGTH is\nactive!"}, {"flash", "The area is\nbright now!"}};
  return lineOf(OTHERS, state.action);
}

// Unlike the answers above, this one is held against no request. It is checked for its form, then
// its flags are taken over, and the line comes last.
void fieldState(AuthoritativeClient& client, const Message& message) {
  using F = FieldState;
  constexpr auto INVALID = "field state is invalid", BAD_FISHING = "authoritative fishing state is invalid";
  // The cell must be in range but is not kept: this answer never moves the player.
  const auto cell = whole(0, FARTHEST_CELL, INVALID);
  const std::vector<std::string> rods(std::begin(agreed::FISHING_RODS), std::end(agreed::FISHING_RODS));
  static const auto schema =
      Schema<F>::open(INVALID)
          .expect("seq"_n, whole<int64_t>(1, MAX_SAFE_INTEGER, INVALID))
          .field("action"_n, &F::action,
                 oneOf({"cut", "surf", "strength", "flash", "bicycle", "vosk_flute", "fish"}, INVALID))
          .field("applied"_n, &F::applied, flag(INVALID))
          .field("zone_id"_n, &F::zone, text(0, ANY_SIZE, INVALID))
          .expect("x"_n, cell)
          .expect("y"_n, cell)
          .field("surfing"_n, &F::surfing, flag(INVALID))
          .field("on_bike"_n, &F::onBike, flag(INVALID))
          .field("strength_active"_n, &F::strengthActive, flag(INVALID))
          .field("flash_lit"_n, &F::flashLit, flag(INVALID))
          .custom("reason"_n, [](F& read, const Value& reason) { read.reason = reason.text(); })
          .when([](const F& read) { return read.action == "fish"; },
                Schema<F>::open()
                    .expect("rod_key"_n, oneOf(rods, BAD_FISHING))
                    .custom("bite"_n, [=](F& read, const Value& bite) {
                      // Asked for only when the fishing was applied. After a refusal "bite" stays
                      // false, whatever the message holds.
                      if (read.applied) read.bite = flag(BAD_FISHING)(bite);
                    }));
  const F state = schema(message.body);

  // Null when the world entered is not one of this kind, so each use of it below is guarded,
  // directly or through isInSight.
  auto* world = dynamic_cast<OverworldController*>(Overworld::entered(client.game()));
  const bool isInSight = world && world->map().id() == state.zone;
  std::optional<Cell> cleared;
  // The target is needed only when its map is on the screen. It is read before the first change,
  // so a bad one raises with the save and the world untouched.
  if (state.action == "cut" && state.applied && isInSight) {
    const auto target = whole(0, FARTHEST_CELL, "authority CUT target is invalid");
    cleared = {target(message.body.get("target_x"_n)), target(message.body.get("target_y"_n))};
  }

  // The flags are written after a refusal too, which brings the client back in line if it had them
  // wrong.
  Table save = client.game().save();
  save.set("onBike"_n, state.onBike);
  // Unlit is stored as an absent value and not as false.
  save.set("flashLit"_n, state.flashLit ? Value(true) : Value());
  if (world) {
    world->player().set("surfing"_n, state.surfing);
    world->player().set("onBike"_n, state.onBike);
    world->face().set("strengthActive"_n, state.strengthActive);
  }
  // "cleared" has a value only if the world is there and shows the right map, so the pointer needs
  // no check of its own.
  if (cleared) world->serversMap().applyAuthoritativeCut(*cleared, true);
  // An answer about another map must not light up the one on the screen.
  if (state.applied && isInSight && state.action == "flash") world->field().darkness.setDark(false);
  const bool isFishing = state.action == "fish";
  // Fishing has its own list and its own fallback, because its reasons are not among those of the
  // other actions.
  client.say(state.applied ? appliedLine(state)
             : isFishing   ? lineOf(FISHING_REFUSALS, state.reason, "Fishing was\nrejected.")
                           : lineOf(FIELD_REFUSALS, state.reason, "Field action\nrejected."));
}

}  // namespace

// Each has a failure for coming too early, so these handlers run only after admission and don't
// ask about it themselves.
MessageHandlers fieldMessages() {
  return {{"world_item_state", worldItemState, "authoritative world item result is invalid"},
          {"field_move_state", fieldMoveState, "field move arrived before admission"},
          {"vuzedarure_state", vuzedarureState, "VUZEDARURE arrived before admission"},
          {"field_state", fieldState, "field state arrived before admission"}};
}

}  // namespace kirvane::online
