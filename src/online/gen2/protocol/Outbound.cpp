/*
 * Turns plain arguments into protocol messages, one function per kind of message. A builder runs
 * ids, names and numbers through rules that raise on a bad value, then hands the fields to
 * `message`, so a caller gets either a checked table or an Error. The functions keep no state
 * between calls and send nothing themselves: the finished table is returned for the caller to pass
 * on.
 */
#include "online/gen2/protocol/Outbound.h"

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/Message.h"

namespace kirvane::gen2::wire::outbound {

namespace {

// `joinTicketHello` sends these in the order in which they stand here.
constexpr const char* CAPABILITIES[] = {
    "read_only_text_v1",   "static_objects_v1", "moving_objects_v1", "trainer_battles_v1",  "wild_battles_v1",
    "profile_state_v3",    "party_reorder_v1",  "pc_storage_v1",     "voskmart_v1",         "voskcenter_heal_v1",
    "field_items_v1",      "kirvane_items_v1",  "starter_choice_v1", "field_moves_v1",      "held_items_v1",
    "online_followers_v1", "nearby_pvp_v1",     "mainline_story_v1", "legendary_events_v1", "battle_animations_v1",
    "elevators_v1",        "presented_step_v1"};
// Indexed by the number of a `BattleStyle`, so the order must follow that enum, and a style added
// there needs its name here.
constexpr const char* STYLE_NAMES[] = {"legacy", "experimental"};

Value style(BattleStyle style) {
  return STYLE_NAMES[static_cast<size_t>(style)];
}

// Joining and leaving as a spectator differ in the type alone, so both get the same check and the
// same failure text.
Table spectate(Text type, Text encounterId) {
  return message(type, {{"encounter_id"_n, uuid("Gen 2 PvP spectator encounter is invalid")(encounterId)}});
}

}  // namespace

Table joinTicketHello(Text joinTicket, MaybeText targetZone, MaybeText targetShard) {
  Table made = message("join_ticket_hello",
                       {{"ticket"_n, ticket("Gen 2 join ticket is invalid")(joinTicket)}, {"game_version"_n, "orvo"}});
  // Both or neither: a zone without a shard raises here, as does a shard without a zone. The later
  // test of `targetZone` alone therefore answers for both.
  require(targetZone.has_value() == targetShard.has_value(), "Gen 2 join route requires both zone and shard");
  Table capabilities = Table::make();
  for (const char* capability : CAPABILITIES) capabilities.append(capability);
  made.set("capabilities"_n, capabilities);
  // Without a route the two keys are left out altogether.
  if (!targetZone) return made;
  made.set("target_zone"_n, routeIdentifier("Gen 2 join target zone")(*targetZone));
  made.set("target_shard"_n, routeIdentifier("Gen 2 join target shard")(*targetShard));
  return made;
}

Table ping(int64_t nonce) {
  // Zero is the lowest nonce that passes; a negative one raises.
  return message("ping", {{"nonce"_n, integer<int64_t>("Gen 2 ping nonce", 0)(nonce)}});
}

Table sessionClose() {
  return message("session_close");
}

Table runtimeHandoff(Text target) {
  return message("runtime_handoff",
                 {{"target"_n, oneOf({"mobile", "skerv"}, "Gen 2 runtime handoff target is invalid")(target)}});
}

Table homeRecovery(Text operationId) {
  return message("home_recovery",
                 {{"operation_id"_n, uuid("Gen 2 home recovery operation id is invalid")(operationId)}});
}

Table interactionClose(int64_t interactionSeq, MaybeText elevatorFloor) {
  const auto isFloor = [](std::string_view floor) { return std::ranges::count(agreed::FLOORS, floor) > 0; };
  // A missing floor passes by the check and stays absent, while a given one has to equal an entry
  // of `agreed::FLOORS`.
  const auto floor = maybe(textThat(isFloor, "Gen 2 elevator floor is invalid"))(orAbsent(elevatorFloor));
  return message("interaction_close",
                 {{"elevator_floor"_n, orAbsent(floor)},
                  {"interaction_seq"_n, revisionNumber("Gen 2 interaction close sequence")(interactionSeq)}});
}

Table storyCommand(const StoryCommand& command) {
  const std::string label = "Gen 2 story command ";
  // The name completes the label, so a bad step revision is reported under "Gen 2 story command
  // step revision".
  const auto revision = [&](const char* name, int64_t value) { return revisionNumber(label + name)(value); };
  // Braced fields are evaluated from first to last, so with several bad values the operation id is
  // reported before the revisions, and the action id last.
  return message("story_command",
                 {{"contract_version"_n, 1},
                  {"operation_id"_n, uuid(label + "operation id is invalid")(command.operationId)},
                  {"interaction_seq"_n, revision("interaction sequence", command.interactionSeq)},
                  {"expected_step_revision"_n, revision("step revision", command.expectedStepRevision)},
                  {"expected_profile_revision"_n, revision("profile revision", command.expectedProfileRevision)},
                  {"expected_story_revision"_n, revision("story revision", command.expectedStoryRevision)},
                  {"action_id"_n, routeIdentifier(label + "action id")(command.actionId)}});
}

Table socialSnapshot() {
  return message("social_snapshot");
}

Table socialFriendRequest(Text name) {
  // Trimmed before the check, so blanks around a typed name neither fail it nor get sent.
  return message("social_friend_request", {{"player_name"_n, playerName("Gen 2 friend request name")(trimmed(name))}});
}

Table pvpChallenge(PlayerId targetPlayerId, BattleStyle battleStyle) {
  const std::string label = "Gen 2 PvP target player id";
  return message("pvp_challenge", {{"target_player_id"_n, idNumber(label, label + " is invalid")(targetPlayerId)},
                                   {"battle_style"_n, style(battleStyle)}});
}

Table pvpResponse(Text challengeId, bool accept, BattleStyle battleStyle) {
  // A refusal carries the style too: the message has the same three fields whatever `accept` says.
  return message("pvp_response", {{"challenge_id"_n, uuid("Gen 2 PvP challenge id is invalid")(challengeId)},
                                  {"accept"_n, accept},
                                  {"battle_style"_n, style(battleStyle)}});
}

Table pvpSpectateJoin(Text encounterId) {
  return spectate("pvp_spectate_join", encounterId);
}

Table pvpSpectateLeave(Text encounterId) {
  return spectate("pvp_spectate_leave", encounterId);
}

}  // namespace kirvane::gen2::wire::outbound
