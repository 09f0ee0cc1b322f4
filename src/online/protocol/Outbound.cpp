/*
 * Builds the messages that the client sends, one function for each message type, and checks their
 * arguments on the way. A function passes its arguments through the wire's rules and hands the
 * results to message(), which makes the table and adds the type. Conditions that tie two arguments
 * together, such as ids that must differ, are checked with require, sometimes after the table is
 * made; a failure ends the call, so the caller never receives that table. Nothing is kept between
 * calls: sequence numbers and operation ids come from the caller.
 */
#include "online/protocol/Outbound.h"

#include "base/Tables.h"
#include "base/text/Json.h"
#include "online/protocol/AgreedIds.h"
#include "online/protocol/Wording.h"

namespace kirvane::online::outbound {

namespace {

constexpr int MOST_QUANTITY = 99, MOST_NICKNAME_CHARACTERS = 10;
// Bounds the ordinary item keys and the machine keys alike.
constexpr size_t ITEM_KEY_BYTES = 32;

const std::vector<std::string> FIELD_ACTIONS{"cut", "surf", "strength", "flash", "bicycle", "vosk_flute", "fish"};

// The words of a list that stands with the ids.
Rule<std::string> listed(const auto& words, std::string failure) {
  return oneOf({std::begin(words), std::end(words)}, std::move(failure));
}

// The members are worked out, and so checked, in the order in which they are written.
Table message(Text type, std::initializer_list<std::pair<Name, Value>> members = {}) {
  Table made = Table::make(members);
  // Set after the members, so that no member can take the place of the type.
  made.set("type"_n, type);
  return made;
}

// What most requests have, with failures that begin with the request's own label.
std::pair<Name, Value> operation(const std::string& label, Text id) {
  // The label becomes the start of the failure: "shop purchase" is reported as "shop purchase
  // operation id".
  return {"operation_id"_n, uuidOf(label + " operation id")(id)};
}
std::pair<Name, Value> offer(const std::string& label, Text id) {
  return {"offer_id"_n, uuidOf(label + " offer id")(id)};
}
// For requests whose operation is the offer itself. The ids are compared as text after the offer
// id has passed as a uuid. Only the offer member is returned; the caller adds the operation id
// with operation().
std::pair<Name, Value> offerAsOperation(const std::string& label, Text offerId, Text operationId) {
  auto member = offer(label, offerId);
  require(operationId == offerId, label + " operation id must match its server offer");
  return member;
}
// The word "item" is added here, so callers pass "field" to get "field item key is invalid".
std::pair<Name, Value> item(const std::string& label, Text key) {
  return {"item_key"_n, gameKey(ITEM_KEY_BYTES, label + " item key is invalid")(key)};
}
// Takes a Value instead of a MonsterId so that an optional id can be passed on: one that is absent
// fails here just as 0 does.
MonsterId monster(const std::string& label, const Value& id) {
  return integer<MonsterId>(label + " Kirvane id", 1)(id);
}
// No style gives an empty value and skips the check; one that is given must be one of the two
// words.
std::pair<Name, Value> style(MaybeText style) {
  return {"battle_style"_n, style ? oneOf({"legacy", "experimental"}, "PvP battle style is invalid")(*style) : Value()};
}

// Counts the bytes that can start a character; whether the rest is sound is the server's to say.
bool isNickname(Text name) {
  // In UTF-8 the bytes 0x80 to 0xBF continue a character and aren't counted. Ten letters of two
  // bytes each, such as "é" (C3 A9), therefore count as 10 and pass. An empty name passes too,
  // which kirvaneRename needs for a cancelled choice.
  const auto starts = [](unsigned char byte) { return byte < 0x80 || (byte >= 0xC2 && byte <= 0xF4); };
  return std::ranges::count_if(name, starts) <= MOST_NICKNAME_CHARACTERS && std::ranges::none_of(name, isControl);
}

// The length must be above 3 so that something follows the prefix: "TM_" alone is refused.
bool isMachineKey(Text key) {
  return key.size() > 3 && key.size() <= ITEM_KEY_BYTES && std::ranges::all_of(key, isKeyCharacter) &&
         (key.starts_with("TM_") || key.starts_with("HM_"));
}

// The kind decides which fields of the command are read; the others are ignored even when they are
// set. The kind itself isn't in the result, so battleCommand adds it. A kind that matches no
// branch fails at the end, where "run" is the one left and has no members of its own.
Table membersOf(const BattleCommand& command) {
  const auto one = [](Name key, const Value& value) { return Table::make({{key, value}}); };
  const std::string& kind = command.kind;
  if (kind == "move") return one("slot"_n, integer("move slot", 1, MOVE_SLOTS)(command.slot));
  if (kind == "switch") return one("party_slot"_n, integer("party slot", 1, PARTY_SLOTS)(command.partySlot));
  if (kind == "ball") return one("item_key"_n, listed(agreed::BALLS, "ball item key is invalid")(command.itemKey));
  // Both slots may be 0 here, whereas a move or a switch must name a slot from 1.
  if (kind == "item")
    return Table::make({item("battle", command.itemKey),
                        {"party_slot"_n, integer("item party slot", 0, PARTY_SLOTS)(command.partySlot)},
                        {"move_slot"_n, integer("item move slot", 0, MOVE_SLOTS)(command.moveSlot)}});
  if (kind == "safari")
    return one("action"_n, oneOf({"ball", "bait", "rock", "run"}, "Safari battle action is invalid")(command.action));
  if (kind == "mimic") return one("target_slot"_n, integer("Mimic target slot", 1, MOVE_SLOTS)(command.targetSlot));
  if (kind == "learn_move") return one("forget_slot"_n, integer("forget slot", 0, MOVE_SLOTS)(command.forgetSlot));
  if (kind == "evolution") return one("accept"_n, command.accept);
  require(kind == "run", "battle command kind is invalid");
  return Table::make();
}

}  // namespace

Table joinTicketHello(Text joinTicket, MaybeText targetZone, MaybeText targetShard, Text version) {
  Table hello = message("join_ticket_hello", {{"ticket"_n, ticket("join ticket is invalid")(joinTicket)}});
  // Once both or neither are known to be given, testing the zone alone is enough below, and the
  // shard can be dereferenced without a test of its own.
  require(targetZone.has_value() == targetShard.has_value(), "join target zone and shard must be supplied together");
  hello.set("game_version"_n, gameVersion()(version));
  if (!targetZone) return hello;
  hello.set("target_zone"_n, routeIdentifier("join target zone")(*targetZone));
  hello.set("target_shard"_n, routeIdentifier("join target shard")(*targetShard));
  return hello;
}

Table handoffHello(Text handoffId, Text handoffTicket, const std::optional<HandoffTarget>& target, Text version) {
  Table hello = message("handoff_hello", {{"handoff_id"_n, uuid("handoff id is invalid")(handoffId)},
                                          {"ticket"_n, ticket("handoff ticket is invalid")(handoffTicket)},
                                          {"game_version"_n, gameVersion()(version)},
                                          {"resume_state"_n, true}});
  // The target is given whole or not at all, so its five members need no test against each other.
  // Without one, the hello has no "target" member.
  if (!target) return hello;
  hello.set("target"_n,
            Table::make({{"world_id"_n, routeIdentifier("handoff world")(target->worldId)},
                         {"zone_id"_n, routeIdentifier("handoff zone")(target->zoneId)},
                         {"shard_id"_n, routeIdentifier("handoff shard")(target->shardId)},
                         {"server_id"_n, routeIdentifier("handoff server")(target->serverId)},
                         {"routing_epoch"_n, integer<int64_t>("handoff routing epoch", 1)(target->routingEpoch)}}));
  return hello;
}

// The direction and the presented step are set only when the player has them, so a message without
// them lacks those members.
Table input(int64_t seq, const HeldInput& held) {
  Table made = message("input", {{"seq"_n, seq},
                                 {"client_tick"_n, integer<Tick>("client tick", 0)(held.clientTick)},
                                 {"action"_n, held.action},
                                 {"brake"_n, held.brake}});
  if (held.direction) made.set("direction"_n, directionName(*held.direction));
  // The step is told by the cell it starts from and its direction; the cell it leads to isn't
  // sent.
  if (const auto& step = held.presentedStep)
    made.set("presented_step"_n, Table::make({{"from_x"_n, cellCoordinate("presented step from x")(step->from.x)},
                                              {"from_y"_n, cellCoordinate("presented step from y")(step->from.y)},
                                              {"direction"_n, directionName(step->direction)}}));
  return made;
}

Table fieldAction(int64_t seq, Text action, MaybeText rod) {
  // Called for its failure alone, and before the rod is looked at, so an unknown action is
  // reported as such and not as a wrong target. After that, "fish" must have a listed rod, as an
  // absent one isn't in the list, and the other actions must have none.
  oneOf(FIELD_ACTIONS, "field action is invalid")(action);
  if (action == "fish")
    listed(agreed::FISHING_RODS, "fishing rod is invalid")(orAbsent(rod));
  else
    require(!rod, "field action target is not allowed");
  return message("field_action", {{"seq"_n, seq}, {"action"_n, action}, {"rod"_n, orAbsent(rod)}});
}

Table battleCommand(int64_t seq, Text encounterId, const BattleCommand& command) {
  // Checked ahead of the command, so a bad encounter id is the failure reported when both are
  // wrong. The kind is added only after membersOf has accepted it.
  uuidOf("encounter id")(encounterId);
  Table members = membersOf(command);
  members.set("kind"_n, command.kind);
  return message("battle_command", {{"encounter_id"_n, encounterId}, {"seq"_n, seq}, {"command"_n, members}});
}

Table followerSelect(std::optional<MonsterId> kirvaneId) {
  // The limits apply only to an id that is given. Without one, the member is sent as an explicit
  // JSON null instead of being left out.
  const auto id =
      integer<MonsterId>("follower Kirvane id", 1).atMost(MAX_SAFE_INTEGER, "follower Kirvane id is unsafe");
  return message("follower_select", {{"kirvane_id"_n, kirvaneId ? Value(id(*kirvaneId)) : Value(Json::null())}});
}

Table runtimeHandoff(Text target) {
  return message("runtime_handoff",
                 {{"target"_n, oneOf({"mobile", "skerv"}, "runtime handoff target is invalid")(target)}});
}

Table leagueHallComplete() {
  return message("league_hall_complete");
}

Table safariChoice(Text offerId, bool accept) {
  return message("safari_choice", {offer("Safari", offerId), {"accept"_n, accept}});
}

Table storyKirvaneChoice(Text offerId, bool accept) {
  return message("story_kirvane_choice", {offer("story Kirvane", offerId), {"accept"_n, accept}});
}

// Only the range 0 to 8 is checked; how many items the offer really holds isn't known here.
Table storyItemChoice(Text offerId, int selection) {
  return message("story_item_choice",
                 {offer("story item", offerId), {"selection"_n, integer("story item selection", 0, 8)(selection)}});
}

Table karselQuizChoice(Text offerId, bool answerYes) {
  return message("karsel_quiz_choice", {offer("Karsel quiz", offerId), {"answer_yes"_n, answerYes}});
}

Table gameCornerChoice(Text offerId, int selection) {
  return message("game_corner_choice",
                 {offer("Game Corner", offerId), {"selection"_n, integer("Game Corner selection", 0, 3)(selection)}});
}

// The id may be 0 here, unlike in monster(), because 0 marks a cancelled choice. Such a choice
// must have an empty name: 0 with "ANN" is refused. The reverse isn't demanded, so 7 with an empty
// name passes.
Table kirvaneRename(Text operationId, Text offerId, MonsterId kirvaneId, Text nickname) {
  Table made =
      message("kirvane_rename", {operation("Zuri Vadiz", operationId),
                                 offerAsOperation("Zuri Vadiz", offerId, operationId),
                                 {"kirvane_id"_n, integer<MonsterId>("Zuri Vadiz Kirvane id", 0)(kirvaneId)},
                                 {"nickname"_n, textThat(isNickname, "Zuri Vadiz nickname is invalid")(nickname)}});
  require(kirvaneId != 0 || nickname.empty(), "cancelled Zuri Vadiz choice must have an empty name");
  return made;
}

// The selection runs from 0 to PARTY_SLOTS, and the operation id has to repeat the offer id.
Table daycareChoice(Text operationId, Text offerId, int selection) {
  return message("daycare_choice", {operation("Day Care", operationId),
                                    offerAsOperation("Day Care", offerId, operationId),
                                    {"selection"_n, integer("Day Care selection", 0, PARTY_SLOTS)(selection)}});
}

// The key is held to isMachineKey, which also asks for the TM_ or HM_ prefix, where item() checks
// only the general form of a key.
Table teachMachine(Text operationId, Text itemKey, MonsterId kirvaneId, int forgetSlot) {
  return message("teach_machine", {operation("machine", operationId),
                                   {"item_key"_n, textThat(isMachineKey, "machine item key is invalid")(itemKey)},
                                   {"kirvane_id"_n, monster("machine", kirvaneId)},
                                   {"forget_slot"_n, integer("machine forget slot", 0, MOVE_SLOTS)(forgetSlot)}});
}

Table useFieldItem(Text operationId, Text itemKey, MonsterId kirvaneId, int moveSlot, int forgetSlot) {
  return message("use_field_item", {operation("field item", operationId),
                                    item("field", itemKey),
                                    {"kirvane_id"_n, monster("field item", kirvaneId)},
                                    {"move_slot"_n, integer("field item move slot", 0, MOVE_SLOTS)(moveSlot)},
                                    {"forget_slot"_n, integer("field item forget slot", 0, MOVE_SLOTS)(forgetSlot)}});
}

// World items come from a closed list, so a well-formed key that isn't listed fails, while
// useFieldItem would let it through.
Table useWorldItem(Text operationId, Text itemKey) {
  return message("use_world_item", {operation("world item", operationId),
                                    {"item_key"_n, listed(agreed::WORLD_ITEMS, "world item key is invalid")(itemKey)}});
}

Table pcTransfer(Text operationId, Text action, MonsterId kirvaneId, std::optional<MonsterId> partyKirvaneId) {
  const auto actions = oneOf({"deposit", "withdraw", "swap", "release"}, "PC transfer action is invalid");
  Table made = message("pc_transfer", {operation("PC transfer", operationId),
                                       {"action"_n, actions(action)},
                                       {"kirvane_id"_n, monster("PC", kirvaneId)},
                                       {"party_kirvane_id"_n, orAbsent(partyKirvaneId)}});
  // The table already holds the party id as it was given; its fitness for the action is settled
  // here. A swap needs a second id that differs from the first, so 12 with 12 fails, as does a
  // swap without one. The other three actions refuse a second id.
  if (action == "swap")
    require(monster("PC party", orAbsent(partyKirvaneId)) != kirvaneId, "PC swap Kirvane ids must differ");
  else
    require(!partyKirvaneId, "PC party Kirvane id is allowed only for swap");
  return made;
}

Table partyReorder(Text operationId, MonsterId kirvaneId, MonsterId targetKirvaneId) {
  Table made = message("party_reorder", {operation("party reorder", operationId),
                                         {"kirvane_id"_n, monster("party reorder", kirvaneId)},
                                         {"target_kirvane_id"_n, monster("party reorder target", targetKirvaneId)}});
  // Compared after both ids have passed on their own, so a 0 is reported as a bad id even when
  // both are 0.
  require(kirvaneId != targetKirvaneId, "party reorder Kirvane ids must differ");
  return made;
}

// A quantity of 0 is refused, so there is no request that discards nothing.
Table discardItem(Text operationId, Text itemKey, int quantity) {
  return message("discard_item", {operation("discard", operationId),
                                  item("discard", itemKey),
                                  {"quantity"_n, integer("discard item quantity", 1, MOST_QUANTITY)(quantity)}});
}

Table fieldMove(Text operationId, Text moveKind, std::optional<MonsterId> kirvaneId, MaybeText targetZoneId) {
  const auto kinds = oneOf({"dig", "teleport", "fly", "elevator", "home"}, "field move kind is invalid");
  const Value who = orAbsent(kirvaneId), zone = orAbsent(targetZoneId);
  Table made = message("field_move", {operation("field move", operationId),
                                      {"move_kind"_n, kinds(moveKind)},
                                      {"kirvane_id"_n, who},
                                      {"target_zone_id"_n, zone}});
  // What must be given depends on the kind: "dig" and "teleport" need a monster and no zone, "fly"
  // needs both, "elevator" needs a floor and no monster, and "home" needs neither. This first part
  // settles the monster.
  if (moveKind == "elevator" || moveKind == "home")
    require(who.absent(), "non-Kirvane field move cannot select a Kirvane");
  else
    monster("field move", who);
  // This part settles the zone. An elevator's must be one of the agreed floors, while for "fly"
  // only the form of the identifier is checked. An absent zone fails both rules.
  if (moveKind == "elevator")
    listed(agreed::elevatorFloors(), "elevator floor is invalid")(zone);
  else if (moveKind == "fly")
    routeIdentifier("FLY target zone")(zone);
  else
    require(zone.absent(), "field move target is only valid for FLY");
  return made;
}

// The two ids aren't interchangeable: each goes out under its own member, source and target, and
// one monster can't be both.
Table vuzedarure(Text operationId, MonsterId sourceKirvaneId, MonsterId targetKirvaneId) {
  Table made = message("vuzedarure", {operation("VUZEDARURE", operationId),
                                      {"source_kirvane_id"_n, monster("VUZEDARURE source", sourceKirvaneId)},
                                      {"target_kirvane_id"_n, monster("VUZEDARURE target", targetKirvaneId)}});
  require(sourceKirvaneId != targetKirvaneId, "VUZEDARURE source and target must differ");
  return made;
}

Table shopPurchase(Text operationId, Text itemKey, int quantity) {
  return message("shop_purchase", {operation("shop purchase", operationId),
                                   item("shop", itemKey),
                                   {"quantity"_n, integer("shop quantity", 1, MOST_QUANTITY)(quantity)}});
}

// Has the same members and limits as a purchase; the type tells the two apart, and the labels do
// so in failures.
Table shopSale(Text operationId, Text itemKey, int quantity) {
  return message("shop_sale", {operation("shop sale", operationId),
                               item("shop sale", itemKey),
                               {"quantity"_n, integer("shop sale quantity", 1, MOST_QUANTITY)(quantity)}});
}

Table socialSnapshot() {
  return message("social_snapshot");
}

Table socialFriendRequest(Text playerName) {
  // Trimmed before it is measured, so a name of nothing but spaces becomes empty and fails the
  // minimum of 1. The trimmed name is the one sent.
  return message("social_friend_request",
                 {{"player_name"_n, text(1, MAX_NAME_BYTES, "friend request name is invalid")(trimmed(playerName))}});
}

Table pvpChallenge(PlayerId targetPlayerId, MaybeText battleStyle) {
  return message("pvp_challenge", {{"target_player_id"_n, integer<PlayerId>("PvP target player id", 1)(targetPlayerId)},
                                   style(battleStyle)});
}

// The style is checked even when the challenge is declined, so a bad one fails whatever the answer
// is.
Table pvpResponse(Text challengeId, bool accept, MaybeText battleStyle) {
  return message(
      "pvp_response",
      {{"challenge_id"_n, uuidOf("PvP challenge id")(challengeId)}, {"accept"_n, accept}, style(battleStyle)});
}

Table pvpSpectateJoin(Text encounterId) {
  return message("pvp_spectate_join", {{"encounter_id"_n, uuidOf("PvP spectate encounter id")(encounterId)}});
}

// Names the encounter again, as joining does, because nothing here remembers which one is being
// watched.
Table pvpSpectateLeave(Text encounterId) {
  return message("pvp_spectate_leave", {{"encounter_id"_n, uuidOf("PvP spectate encounter id")(encounterId)}});
}

}  // namespace kirvane::online::outbound
