/*
 * Runs sample session messages through their readers, and compares the messages built for sending
 * with the JSON expected for them. In the reading half, expectFailures takes a sound sample, a
 * reader and pairs of a change and the error it must then raise. The samples are written with
 * single quotes for double ones and @ for AN_ID, as the outbound cases show by building from AN_ID
 * and comparing with @. In the sending half a Protocol numbers its inputs, so the order of the
 * calls to it matters there.
 */
#include "Samples.h"
#include "online/gen2/protocol/Outbound.h"
#include "online/gen2/protocol/Protocol.h"
#include "online/gen2/protocol/Session.h"

namespace kirvane::gen2::wire {
namespace {

// The starter choice is already delivered here: pending_delivery is false and kirvane_id is 9. A
// case that changes one of the two has to mind the other.
const std::string WELCOME =
    "{'type':'welcome','player_id':7,'character_name':'','runtime_key':'gen2','game_version':'orvo','resumed':false,"
    "'location':{'world_id':'quenvik','zone_id':'Z','shard_id':'s','x':1,'y':2,'facing':'up','server_tick':4,"
    "'travel_mode':'walk'},"
    "'starter_required':false,'prologue':{'state':'complete'},"
    "'starter_choice':{'choice_id':@,'species_id':155,'pending_delivery':false,'kirvane_id':9}}";

TEST(Gen2Session, AWelcomeTellsWhoAndWhere) {
  EXPECT_EQ(readWelcome(json(WELCOME)).starter.choice->kirvaneId, 9);
  // Changes joined by a semicolon are applied together, and an empty message means the result must
  // be read without complaint. Setting pending_delivery alone fails because kirvane_id is still 9;
  // clearing the id as well makes the pair agree. Likewise starter_required=true conflicts with a
  // finished choice, and passes once the choice is null and the prologue state says the same.
  // 2147483648 is 2^31, one more than a signed 32-bit number can hold.
  expectFailures(
      WELCOME, &readWelcome,
      {{"location.world_id='Quenvik'", "welcome world is not Quenvik"},
       {"location.x=-1", "welcome x must be a safe integer of at least 0"},
       {"character_name='a\\u200b'", "welcome character name is invalid"},
       {"hint=1", "Gen 2 welcome has an unexpected field: hint"},
       {"starter_choice=null", "Gen 2 welcome starter choice must be an object"},
       {"starter_choice.pending_delivery=true",
        "Gen 2 welcome starter choice pending delivery already has a Kirvane id"},
       {"starter_choice.pending_delivery=true; starter_choice.kirvane_id=null", ""},
       {"starter_choice.kirvane_id=2147483648", "Gen 2 welcome starter choice Kirvane id is invalid"},
       {"starter_choice.species_id=153", "Gen 2 welcome starter choice species is invalid"},
       {"starter_choice.choice_id='" + ANOTHER_ID + "'", "Gen 2 welcome starter choice choice id is invalid"},
       {"starter_required=true", "Gen 2 welcome required starter state is inconsistent"},
       {"starter_required=true; starter_choice=null; prologue.state='starter_required'", ""}});
  expectToSurviveDamage(WELCOME, &readWelcome);
}

TEST(Gen2Session, ShortRepliesHaveOneFormEach) {
  // The reader is called with the message alone, so the nonce that was sent, 3, is bound here.
  const auto pong = [](const Table& message) { readPong(message, 3); };
  // A nonce of 4 is well formed but answers another ping, hence a different message from the one
  // for null.
  expectFailures("{'type':'pong','nonce':3}", pong,
                 {{"nonce=4", "Gen 2 pong nonce does not match"},
                  {"nonce=null", "Gen 2 pong nonce must be a safe integer of at least 0"},
                  {"more=1", "Gen 2 pong has an unexpected field: more"}});
  expectFailures("{'type':'error','code':'invalid_json'}", &readError,
                 {{"code='timeout'", "Gen 2 server error code is invalid"}});
  // The word 'busy' is sound in a home recovery state, yet refused here and in a request
  // rejection: the replies do not share one list of reasons.
  expectFailures("{'type':'input_rejected','reason':'stale_seq'}", &readInputRejected,
                 {{"reason='busy'", "Gen 2 input rejection is invalid"}});
  expectFailures("{'type':'request_rejected','reason':'authority_operation_busy'}", &readRequestRejected,
                 {{"reason='busy'", "Gen 2 request rejection is invalid"}});
  // The flag and the reason must agree: applied=true is refused beside 'busy' and accepted beside
  // 'applied'.
  expectFailures("{'type':'home_recovery_state','operation_id':@,'applied':false,'reason':'busy'}", &readHomeRecovery,
                 {{"applied=true", "Gen 2 home recovery state is invalid"}, {"reason='applied'; applied=true", ""}});
  EXPECT_EQ(readRuntimeHandoffRejected(json("{'type':'runtime_handoff_rejected','reason':'battle_active'}")),
            HandoffRejection::battleActive);
}

TEST(Gen2Session, AHandOffIsCheckedWithoutNamingItsSecrets) {
  // One message serves for these refusals, so an error neither tells which member was bad nor
  // repeats the ticket or the key.
  constexpr auto INVALID = "Gen 2 runtime handoff bundle is invalid";
  // With one '=' this is 44 characters of Base64, or 32 bytes. The case below drops a character
  // and pads with '==': still 44 characters, but 31 bytes, so checking the length of the text
  // would not be enough.
  const std::string key(43, 'k');
  expectFailures(
      "{'type':'runtime_handoff_ready','target':'skerv','target_server_id':'a.b:c','address':'host:80',"
      "'ticket':'" +
          std::string(32, 't') + "','key_base64':'" + key + "=','expires_at':'2026-12-26T22:10:00Z'}",
      &readRuntimeHandoffReady,
      {{"address='host'", INVALID},
       {"address='me@host:80'", INVALID},
       {"key_base64='" + key.substr(1) + "=='", INVALID},
       {"expires_at='2026-12-26'", INVALID},
       {"ticket='" + std::string(31, 't') + "'", INVALID}});
}

TEST(Gen2Session, FriendsAndBlocksComeInTheirOwnWords) {
  const std::string sound =
      "{'type':'social_state','ok':true,'social':{'player':{'id':7,'spielername':'Me'},'friends':[{'id':1}],"
      "'incoming_friend_requests':[],'party_invites':[],'blocked':[{'id':3,'spielername':'X'}]}}";
  const auto read = [](const Table& message) { readSocialState(message, 7); };
  // The second blocked entry has another name but the same id, 3, so duplicates are judged by id.
  expectFailures(sound, read,
                 {{"social.player.id=8", "Gen 2 social player does not match the admitted player"},
                  {"social.blocked.2={'id':3,'spielername':'Y'}", "Gen 2 blocked player is duplicated"},
                  {"social.party=false", "Gen 2 social party is invalid"},
                  {"ok='yes'", "Gen 2 social state is invalid"}});
  // A refusal carries a code and no social part, and must still be readable.
  EXPECT_EQ(readSocialState(json("{'type':'social_state','ok':false,'code':'gone'}"), 7).code, "gone");
}

TEST(Gen2Outbound, EachMessageHasExactlyItsMembers) {
  using namespace outbound;
  const std::string ticket(32, 't');
  Protocol protocol;
  // The numbers 3 to 9 all differ, so two swapped members would show in the encoded text.
  const PresentedStep step{"Z", Direction::left, AN_ID, {3, 4}, 5, 6, 7, 8, 9};
  // Building this table already calls protocol.input once and uses up seq 1, which is why the call
  // after the loop expects seq 2. Optional members are left out when not given, as elevator_floor
  // is in the first interaction_close.
  const std::pair<Table, std::string> cases[] = {
      {ping(0), "'ping','nonce':0"},
      {sessionClose(), "'session_close'"},
      {runtimeHandoff("mobile"), "'runtime_handoff','target':'mobile'"},
      {homeRecovery(AN_ID), "'home_recovery','operation_id':@"},
      {interactionClose(3), "'interaction_close','interaction_seq':3"},
      {interactionClose(3, "b1f"), "'interaction_close','interaction_seq':3,'elevator_floor':'b1f'"},
      {storyCommand({AN_ID, 1, 2, 3, 4, "go"}),
       "'story_command','contract_version':1,'operation_id':@,'interaction_seq':1,'expected_step_revision':2,"
       "'expected_profile_revision':3,'expected_story_revision':4,'action_id':'go'"},
      {socialSnapshot(), "'social_snapshot'"},
      {socialFriendRequest(" \tIda "), "'social_friend_request','player_name':'Ida'"},
      {pvpChallenge(5), "'pvp_challenge','target_player_id':5,'battle_style':'legacy'"},
      {pvpResponse(AN_ID, false, BattleStyle::experimental),
       "'pvp_response','challenge_id':@,'accept':false,'battle_style':'experimental'"},
      {pvpSpectateJoin(AN_ID), "'pvp_spectate_join','encounter_id':@"},
      {pvpSpectateLeave(AN_ID), "'pvp_spectate_leave','encounter_id':@"},
      {protocol.input(9, Direction::left, true, step),
       "'input','seq':1,'client_tick':9,'direction':'left','action':true,'presented_step':{'map_id':'Z',"
       "'direction':'left','field_epoch':@,'from_x':3,'from_y':4,'predecessor_start_tick':5,'predecessor_end_tick':6,"
       "'snapshot_tick':7,'ack_seq':8,'field_revision':9}"}};
  // Both sides go through the same encoder, which writes members in alphabetical order, so their
  // order in the expected text does not matter, while an extra or absent member does.
  for (const auto& [built, written] : cases)
    EXPECT_EQ(Json::encode(built), Json::encode(json("{'type':" + written + "}")));
  // Nothing has been acknowledged yet, so there is nothing to follow.
  EXPECT_EQ(Json::encode(protocol.input(10, {}, false, PresentedStep{"Z"})),
            R"({"action":false,"client_tick":10,"direction":null,"seq":2,"type":"input"})");

  const Table hello = joinTicketHello(ticket, "Z", "s");
  EXPECT_EQ(hello.table("capabilities"_n).length(), 22);
  EXPECT_EQ(hello.get("target_shard"_n).text(), "s");
  // Without a route the member is left out altogether; the refusals below show that a zone without
  // a shard is not accepted.
  EXPECT_TRUE(joinTicketHello(ticket, {}, {}).get("target_zone"_n).absent());
}

TEST(Gen2Outbound, WhatIsRefusedIsNeverBuilt) {
  using namespace outbound;
  const std::string ticket(32, 't');
  Protocol protocol;
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[&] { joinTicketHello(ticket + "=", {}, {}); }, "Gen 2 join ticket is invalid"},
      {[&] { joinTicketHello(ticket, "Z", {}); }, "Gen 2 join route requires both zone and shard"},
      {[] { interactionClose(1, "7f"); }, "Gen 2 elevator floor is invalid"},
      {[] { socialFriendRequest("  "); }, "Gen 2 friend request name is invalid"},
      {[] { pvpChallenge(2147483648); }, "Gen 2 PvP target player id is invalid"},
      {[&] {
         // The ticks 0 to 1 form a valid span, so it is the x of 1024 that is refused.
         protocol.input(1, {}, true, PresentedStep{"Z", Direction::up, AN_ID, {1024, 0}, 0, 1, 0, 1, 1});
       },
       "Gen 2 presented coordinate is invalid"},
      {[&] {
         // The start and end tick are both 1, so the step would last no time at all.
         protocol.input(1, {}, true, PresentedStep{"Z", Direction::up, AN_ID, {0, 0}, 1, 1, 0, 1, 1});
       },
       "Gen 2 presented duration is invalid"},
      {[&] { protocol.fieldRequest(AN_ID, AN_ID); }, "Gen 2 field intent has no authoritative field state"}};
  for (const auto& [build, failure] : cases) EXPECT_EQ(raised(build), failure);
  // Both refused inputs above went to this same protocol, yet the first sound one still gets seq
  // 1: a refusal must not use up a number.
  EXPECT_EQ(protocol.input(1, {}, false).get("seq"_n).integer(), 1);
}

}  // namespace
}  // namespace kirvane::gen2::wire
