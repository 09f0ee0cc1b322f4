/*
 * Checks the messages the client sends to the game server and the social state it reads back.
 * Expected JSON is written with single quotes, and with @ for AN_ID, to keep the tables legible.
 * The first test compares whole messages, the second shows that bad arguments throw before a
 * sequence number is spent, and the third reads a social state, then damages it piece by piece to
 * see which faults are refused.
 */
#include "Messages.h"
#include "online/protocol/AuthoritativeProtocol.h"
#include "online/protocol/SocialState.h"

namespace kirvane::online {
namespace {

using namespace outbound;
// 32 characters are accepted as a ticket; the second test cuts one off and the remaining 31 are
// refused.
const std::string SOME_TICKET(32, 't');

TEST(Outbound, EachMessageHasExactlyItsMembers) {
  const std::string& id = AN_ID;
  // One protocol object numbers inputs, field actions and battle commands, each kind with its own
  // count from 1. A braced list is evaluated from first to last, so the two inputs get 1 and 2,
  // and the first field action still gets 1. Swapping two rows of one kind would change the
  // numbers they expect.
  AuthoritativeProtocol protocol;
  // Optional members that aren't given are left out: the first input has no 'direction' at all. A
  // battle command also drops what its kind doesn't use, so the move with partySlot 2 is sent
  // without a party slot, while the item carries both of its slots even when they are 0.
  const std::pair<Table, std::string> cases[] = {
      {joinTicketHello(SOME_TICKET, "Z", "s:1", "oxa"),
       "'join_ticket_hello','game_version':'oxa','target_zone':'Z','target_shard':'s:1','ticket':'" + SOME_TICKET +
           "'"},
      {handoffHello(id, SOME_TICKET, HandoffTarget{"w", "z", "s", "v", 2}, "oxa"),
       "'handoff_hello','handoff_id':@,'game_version':'oxa','resume_state':true,'target':{'world_id':'w','zone_id':'z',"
       "'shard_id':'s','server_id':'v','routing_epoch':2},'ticket':'" +
           SOME_TICKET + "'"},
      {protocol.input({}), "'input','seq':1,'client_tick':0,'action':false,'brake':false"},
      {protocol.input({9, Direction::up, true, false, PresentedStep{{1, 2}, Direction::left}}),
       "'input','seq':2,'client_tick':9,'direction':'up','action':true,'brake':false,"
       "'presented_step':{'from_x':1,'from_y':2,'direction':'left'}"},
      {protocol.fieldAction("fish", "OLD_ROD"), "'field_action','seq':1,'action':'fish','rod':'OLD_ROD'"},
      {protocol.battleCommand(id, {.kind = "move", .slot = 4, .partySlot = 2}),
       "'battle_command','encounter_id':@,'seq':1,'command':{'kind':'move','slot':4}"},
      {protocol.battleCommand(id, {.kind = "item", .itemKey = "X"}),
       "'battle_command','encounter_id':@,'seq':2,'command':{'kind':'item','item_key':'X','party_slot':0,'move_slot':"
       "0}"},
      {runtimeHandoff("skerv"), "'runtime_handoff','target':'skerv'"},
      {leagueHallComplete(), "'league_hall_complete'"},
      {safariChoice(id, false), "'safari_choice','offer_id':@,'accept':false"},
      {storyKirvaneChoice(id, true), "'story_kirvane_choice','offer_id':@,'accept':true"},
      {storyItemChoice(id, 8), "'story_item_choice','offer_id':@,'selection':8"},
      {karselQuizChoice(id, true), "'karsel_quiz_choice','offer_id':@,'answer_yes':true"},
      {gameCornerChoice(id, 0), "'game_corner_choice','offer_id':@,'selection':0"},
      {kirvaneRename(id, id, 3, "éééééééééé"),
       "'kirvane_rename','operation_id':@,'offer_id':@,'kirvane_id':3,'nickname':'éééééééééé'"},
      {daycareChoice(id, id, 6), "'daycare_choice','operation_id':@,'offer_id':@,'selection':6"},
      {teachMachine(id, "HM_1", 3, 4),
       "'teach_machine','operation_id':@,'item_key':'HM_1','kirvane_id':3,'forget_slot':4"},
      {useFieldItem(id, "X", 3, 1, 2),
       "'use_field_item','operation_id':@,'item_key':'X','kirvane_id':3,'move_slot':1,'forget_slot':2"},
      {useWorldItem(id, "REPEL"), "'use_world_item','operation_id':@,'item_key':'REPEL'"},
      {pcTransfer(id, "swap", 3, 4),
       "'pc_transfer','operation_id':@,'action':'swap','kirvane_id':3,'party_kirvane_id':4"},
      {partyReorder(id, 3, 4), "'party_reorder','operation_id':@,'kirvane_id':3,'target_kirvane_id':4"},
      {discardItem(id, "X", 99), "'discard_item','operation_id':@,'item_key':'X','quantity':99"},
      {fieldMove(id, "elevator", {}, "STELLICO_11F"),
       "'field_move','operation_id':@,'move_kind':'elevator','target_zone_id':'STELLICO_11F'"},
      {fieldMove(id, "dig", 3), "'field_move','operation_id':@,'move_kind':'dig','kirvane_id':3"},
      {vuzedarure(id, 3, 4), "'vuzedarure','operation_id':@,'source_kirvane_id':3,'target_kirvane_id':4"},
      {shopPurchase(id, "X", 1), "'shop_purchase','operation_id':@,'item_key':'X','quantity':1"},
      {shopSale(id, "X", 2), "'shop_sale','operation_id':@,'item_key':'X','quantity':2"},
      {socialSnapshot(), "'social_snapshot'"},
      {socialFriendRequest(" A b\t"), "'social_friend_request','player_name':'A b'"},
      {pvpChallenge(5), "'pvp_challenge','target_player_id':5"},
      {pvpResponse(id, true, "legacy"), "'pvp_response','challenge_id':@,'accept':true,'battle_style':'legacy'"},
      {pvpSpectateJoin(id), "'pvp_spectate_join','encounter_id':@"},
      {pvpSpectateLeave(id), "'pvp_spectate_leave','encounter_id':@"}};
  // Both sides pass through the same encoder, so the order of members doesn't matter, but a member
  // too many or too few makes the texts differ. Each expected text begins with the bare value of
  // 'type', which is why the key is put in front here.
  for (const auto& [built, written] : cases)
    EXPECT_EQ(Json::encode(built), Json::encode(json("{'type':" + written + "}")));
  // Choosing no follower is sent as an explicit null, where other messages leave an absent member
  // out. The raw text is compared so that the null has to be there.
  EXPECT_EQ(Json::encode(followerSelect({})), R"({"kirvane_id":null,"type":"follower_select"})");
  // The largest integer a double holds without doubt, 2^53 - 1, must be written digit for digit.
  // The colon and comma around it rule out an exponent or a fraction.
  EXPECT_THAT(Json::encode(followerSelect(MAX_SAFE_INTEGER)), testing::HasSubstr(":9007199254740991,"));
}

// Many rows sit just beyond a limit that the first test keeps: move slot 5 against 4, or an id one
// above MAX_SAFE_INTEGER. The eleven letters of the nickname are refused, while ten times "é",
// which is 20 bytes in UTF-8, was accepted, so characters are counted and not bytes. Other rows
// break a rule between two arguments: a rename must use its offer's id as operation id, a Kirvane
// id of 0 means cancelled and allows no name, and a second Kirvane is required for "swap" but
// forbidden for "deposit".
TEST(Outbound, WhatIsRefusedUsesNoNumberUp) {
  const std::string& id = AN_ID;
  AuthoritativeProtocol protocol;
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[&] { protocol.input({-1}); }, "client tick must be at least 0"},
      {[&] { protocol.fieldAction("fish"); }, "fishing rod is invalid"},
      {[&] { protocol.fieldAction("surf", "OLD_ROD"); }, "field action target is not allowed"},
      {[&] { protocol.battleCommand(id, {.kind = "move", .slot = 5}); }, "move slot must be at most 4"},
      {[&] {
         // The key ends like that of a ball, but this one isn't accepted for the kind "ball".
         protocol.battleCommand(id, {"ball", "SAFARI_BALL"});
       },
       "ball item key is invalid"},
      {[&] { protocol.battleCommand(id, {"dance"}); }, "battle command kind is invalid"},
      {[&] { joinTicketHello(SOME_TICKET.substr(1), "Z", {}, "oxa"); }, "join ticket is invalid"},
      {[&] { joinTicketHello(SOME_TICKET, "Z", {}, "oxa"); }, "join target zone and shard must be supplied together"},
      {[&] { joinTicketHello(SOME_TICKET, {}, {}, "orvo"); }, "Quenvik Gen-1 online currently supports Oxa only"},
      {[&] { followerSelect(MAX_SAFE_INTEGER + 1); }, "follower Kirvane id is unsafe"},
      {[&] { kirvaneRename(id, ANOTHER_ID, 1, ""); }, "Zuri Vadiz operation id must match its server offer"},
      {[&] { kirvaneRename(id, id, 0, "A"); }, "cancelled Zuri Vadiz choice must have an empty name"},
      {[&] { kirvaneRename(id, id, 1, "ABCDEFGHIJK"); }, "Zuri Vadiz nickname is invalid"},
      {[&] { kirvaneRename(id, id, 1, "A\t"); }, "Zuri Vadiz nickname is invalid"},
      {[&] { teachMachine(id, "TM_", 0, 0); }, "machine item key is invalid"},
      {[&] { shopSale("x", "x", 0); }, "shop sale operation id must be a UUID"},
      {[&] { pcTransfer(id, "swap", 1); }, "PC party Kirvane id must be an integer"},
      {[&] { pcTransfer(id, "swap", 1, 1); }, "PC swap Kirvane ids must differ"},
      {[&] { pcTransfer(id, "deposit", 1, 2); }, "PC party Kirvane id is allowed only for swap"},
      {[&] { fieldMove(id, "home", 1); }, "non-Kirvane field move cannot select a Kirvane"},
      {[&] { fieldMove(id, "dig", 1, "Z"); }, "field move target is only valid for FLY"},
      {[&] { fieldMove(id, "elevator", {}, "HIDEOUT_B3F"); }, "elevator floor is invalid"},
      {[&] { fieldMove(id, "fly", 1); }, "FLY target zone is invalid"},
      {[&] { socialFriendRequest("  "); }, "friend request name is invalid"},
      {[&] { pvpChallenge(1, "wild"); }, "PvP battle style is invalid"}};
  for (const auto& [build, failure] : cases) EXPECT_EQ(raised(build), failure);
  // The rows above failed on all three counters, and still the first good message of each kind is
  // number 1. A number must therefore be taken only once the arguments have passed; otherwise the
  // server would see a gap in the sequence.
  for (const Table& first : {protocol.input({}), protocol.fieldAction("cut"), protocol.battleCommand(id, {"run"})})
    EXPECT_EQ(first.get("seq"_n).integer(), 1);
}

TEST(SocialState, IsTheAdmittedPlayersOwnOrAnError) {
  // Two of the three friends are damaged on purpose: one has id 0 and a number for 'online', the
  // other isn't an object at all. The empty object for 'party_invites' passes as an empty list.
  constexpr auto STATE =
      "{'type':'social_state','ok':true,'social':{'player':{'id':7,'spielername':'Ada'},'party':null,"
      "'friends':[{'id':8,'spielername':'Bo','online':true,'presence_status':'away'},{'id':0,'online':1},5],"
      "'incoming_friend_requests':[],'party_invites':{},'blocked':[{'id':9,'spielername':'Cy'}]}}";
  // 7 is the id of the admitted player, which the state has to name as its own player.
  const auto read = [](const Value& message) { return validateSocialState(message, 7); };
  const Social social = *read(json(STATE)).social;
  using testing::FieldsAre;
  // A friend that can't be read becomes this placeholder and keeps its place in the list, so one
  // bad entry doesn't cost the whole state. The 1 given for 'online' doesn't count as true.
  const auto unknown = FieldsAre(std::nullopt, "?", false, "offline");
  EXPECT_THAT(social.friends, testing::ElementsAre(FieldsAre(8, "Bo", true, "away"), unknown));
  EXPECT_THAT(social.blocked, testing::ElementsAre(FieldsAre(9, "Cy")));
  // Each row changes the good state by path, and places in a list count from 1, so blocked.2 adds
  // a second entry with the id 9 again. Unlike friends, the blocked list is strict about its
  // entries. An answer with ok=false must not carry a social part, and its code can't contain a
  // line break.
  expectFailures(STATE, read,
                 {{"social.player.id=8", "social player does not match the admitted player"},
                  {"social.blocked.2={'id':9}", "blocked player is duplicated"},
                  {"social.friends={'a':1}", "social friends must be a dense list"},
                  {"social.party=1", "social party is invalid"},
                  {"ok=null", "social state is invalid"},
                  {"ok=false", "social error has an unexpected field: social"},
                  {"ok=false; social=null; code='a\\nb'", "social error is invalid"}});
  // The proper form of an error: no social part and a plain code, which is handed on to the
  // caller.
  EXPECT_EQ(read(changed(STATE, "ok=false; social=null; code='busy'")).code, "busy");
  expectToSurviveDamage(STATE, read);
}

}  // namespace
}  // namespace kirvane::online
