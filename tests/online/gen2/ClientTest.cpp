/*
 * Runs the client against a gateway on a local TCP line and follows a session from the join ticket
 * to its end. Messages are heard one at a time, and showing lets time pass and tells what became
 * visible, such as the server tick of the world. Much of what the server opens is held back until
 * a snapshot puts the player into the matching mode, so the tests send the two separately and look
 * in between. A session needs the welcome first, then a snapshot that agrees with it.
 */
#include "LetIn.h"
#include "online/gen2/client/Requests2.h"

namespace kirvane::gen2::wire {
namespace {

using State = AuthoritativeClient2::State;
using Gen2Client = LetIn;

TEST_F(Gen2Client, OnlyAGatewayOnThisMachineGetsTheTicket) {
  // Near misses of the one good form: another loopback address, IPv6, no port, port 0, a port one
  // above the highest, nothing, and a host name. The ticket is long enough, so the address alone
  // is to blame.
  for (const char* address :
       {"127.0.0.2:7790", "::1:7790", "127.0.0.1", "127.0.0.1:0", "127.0.0.1:65536", "", "a.b:1"}) {
    // A new client for each address, so that one refusal can't be the cause of the next.
    AuthoritativeClient2 other;
    EXPECT_EQ(other.connect({.ticket = std::string(32, 't'), .address = address}).message(),
              "Quenvik Gen 2 authority must use the local secure gateway.")
        << address;
  }
  AuthoritativeClient2 other;
  // The other way round: the address is good and the ticket is too short.
  EXPECT_EQ(other.connect({.ticket = "short", .address = gateway.address()}).message(),
            "Quenvik Gen 2 join ticket or route is invalid.");
}

TEST_F(Gen2Client, ThePlayerIsLetInWhereTheWelcomeSays) {
  EXPECT_EQ(hear(WORLD), "Gen 2 authority sent data before the welcome");
  EXPECT_EQ(hear(HELLO), "");
  // The welcome is understood once. After that its type no longer counts as a known message.
  EXPECT_EQ(hear(HELLO), "unsupported Gen 2 server message type");
  EXPECT_EQ(show(), "");
  EXPECT_EQ(hear(WORLD, "shard='t'"), "Gen 2 snapshot changed the admitted shard");
  // The first snapshot has to put the player where the welcome said; later ones are free to move
  // them.
  EXPECT_EQ(hear(WORLD, "players.1.x=2"), "initial Gen 2 snapshot location conflicts with welcome");
}

TEST_F(Gen2Client, ANewAccountHearsTheSpeechBeforeItSeesTheWorld) {
  EXPECT_EQ(hear(HELLO, "starter_required=true;starter_choice=null;prologue.state='starter_required'"), "");
  EXPECT_FALSE(client.projection().prologueEnded());
  EXPECT_EQ(hear(WORLD), "");
  // The snapshot has arrived, but the speech holds it back. The world shows up after the prologue
  // has ended.
  EXPECT_EQ(show(), "prologue");
  EXPECT_EQ(show(), "");
  EXPECT_TRUE(client.projection().prologueEnded());
  EXPECT_EQ(show(), "world 10");
}

TEST_F(Gen2Client, ASignIsReadUntilTheServerHasClosedIt) {
  enter();
  press();
  EXPECT_EQ(hear(SIGN), "");
  EXPECT_EQ(hear(SIGN), "Gen 2 authority opened more than one interaction");
  EXPECT_EQ(show(), "world 10");  // the press has not been acknowledged yet
  // Now the press with sequence 1 is acknowledged and the mode is dialogue; the sign needs both
  // before it opens.
  EXPECT_EQ(hear(WORLD, "server_tick=11;players.1.mode='dialogue';players.1.ack_seq=1"), "");
  EXPECT_EQ(show(), "world 11, open here");

  // Nobody walks meanwhile. A close that the server is too busy for goes out again.
  client.captureInput(&game.input());
  EXPECT_EQ(gateway.read(), "");
  EXPECT_TRUE(client.send([&] { return client.interactions().close(1); }));
  EXPECT_THAT(gateway.read(), testing::HasSubstr("interaction_close"));
  EXPECT_EQ(hear("{'type':'request_rejected','reason':'authority_operation_busy'}"), "");
  // The retry waits: nothing has gone out after 0.25 seconds, but after 0.75 in all the close is
  // sent again.
  EXPECT_EQ(show(0.25), "world 11");
  EXPECT_EQ(gateway.read(), "");
  EXPECT_EQ(show(0.5), "world 11");
  EXPECT_THAT(gateway.read(), testing::HasSubstr("interaction_close"));
  EXPECT_EQ(hear(WORLD, "server_tick=12;players.1.ack_seq=1"), "");
  // The interaction ends when a snapshot takes the player out of dialogue, not when the close is
  // sent.
  EXPECT_EQ(show(), "world 12, end interaction");
}

TEST_F(Gen2Client, WhatTheServerOpensFitsWhereThePlayerIs) {
  // These are changes to WORLD. inBattle stops right after the equals sign so that each case can
  // add its own encounter id.
  const std::string inScene = "server_tick=11;players.1.mode='dialogue';players.1.ack_seq=1",
                    inBattle = "server_tick=11;players.1.mode='battle';players.1.ack_seq=1;players.1.encounter_id=",
                    elsewhere = ";zone='Y';players.1.zone_id='Y';field.map_id='Y';field.revision=2";
  struct Case {
    std::vector<std::pair<std::string, std::string>> says;  // the last of it can't be right
    const char* failure;
  };
  // The cases leave out or contradict one thing each. The first lacks ack_seq=1, the second the
  // dialogue mode. Where two ticks are given, the later server_tick=12 replaces the 11 from
  // inScene.
  const Case cases[] = {
      {{{SIGN, ""}, {WORLD, "server_tick=11;players.1.mode='dialogue'"}},
       "Quenvik Gen 2 dialogue preceded its authoritative input acknowledgement."},
      {{{SIGN, ""}, {WORLD, "server_tick=11;players.1.ack_seq=1"}},
       "Quenvik Gen 2 interaction did not enter authoritative dialogue mode."},
      {{{SIGN, ""}, {WORLD, inScene}, {WORLD, inScene + elsewhere + ";server_tick=12"}},
       "Quenvik Gen 2 interaction map changed unexpectedly."},
      {{{SIGN, "map_id='Y'"}}, "Gen 2 interaction map conflicts with the canonical snapshot"},
      {{{SIGN, ""}, {BATTLE, ""}}, "Gen 2 authority battle collided with an unreleased interaction"},
      {{{SIGN, ""}, {"{'type':'request_rejected','reason':'interactions_not_yet_online'}", ""}},
       "Gen 2 unavailable interaction rejection has an active owner"},
      {{{BATTLE, ""}, {WORLD, inBattle + "'e2'"}}, "Quenvik Gen 2 battle snapshot encounter does not match."},
      {{{BATTLE, ""}, {WORLD, inScene}}, "Quenvik Gen 2 battle entered dialogue mode."},
      {{{BATTLE, ""}, {WORLD, inBattle + "'e1'"}, {WORLD, "server_tick=12;players.1.ack_seq=1"}},
       "Quenvik Gen 2 battle returned to world before authority close."},
      {{{SCENE, ""}, {WORLD, "server_tick=11"}}, "Gen 2 pending story did not enter authoritative dialogue mode"},
      {{{SCENE, ""}, {WORLD, inScene + elsewhere}}, "Gen 2 pending story map conflicts with the canonical snapshot"},
      {{{FIND, ""}, {FIND, ""}}, "duplicate Gen 2 field-loot presentation"},
      {{{"{'type':'field_result'}", ""}}, "unsolicited Gen 2 field result"}};
  for (const auto& [says, failure] : cases) {
    SCOPED_TRACE(failure);
    // A failure ends the session, so each case needs a line and a client of its own.
    TcpPeer line;
    AuthoritativeClient2 other;
    ASSERT_TRUE(other.connect({.ticket = std::string(32, 't'), .address = line.address()}));
    const auto say = [&](const std::string& message, const std::string& with) {
      // Looks at the error before the next message is written. Should an earlier step fail, the
      // test points there and not at the last one.
      EXPECT_EQ(other.error(), "");
      line.write(Json::encode(changed(message, with)) + "\n");
      other.update(0, stage);
    };
    for (const std::string& greeting : {HELLO, WORLD, PROFILE}) say(greeting, "");
    // This is the press that SIGN refers to with input sequence 1; without it the sign would be
    // unsolicited.
    other.send(other.protocol().input(1, {}, true));
    for (const auto& [message, with] : says) say(message, with);
    EXPECT_EQ(other.error(), failure);
  }
}

TEST_F(Gen2Client, AChallengeGivesWayToEverythingElse) {
  enter();
  EXPECT_EQ(hear(PROFILE), "");
  EXPECT_EQ(hear(CHALLENGE), "");
  EXPECT_EQ(show(), "world 10, ask");
  client.captureInput(&game.input());
  EXPECT_EQ(gateway.read(), "");  // the player has a question to answer

  // The scene takes the question back and answers the challenge with a refusal, before the scene
  // itself can open.
  EXPECT_EQ(hear(SCENE), "");
  EXPECT_EQ(show(), "world 10, withdraw");  // the scene's own place is still to come
  EXPECT_THAT(gateway.read(), testing::HasSubstr("\"accept\":false"));
  EXPECT_EQ(hear(WORLD, "server_tick=11;players.1.mode='dialogue'"), "");
  EXPECT_EQ(show(), "world 11, open here");
  // During a scene a challenge is declined at once, and the player isn't asked.
  EXPECT_EQ(hear(CHALLENGE), "");
  EXPECT_THAT(gateway.read(), testing::HasSubstr("\"accept\":false"));
  EXPECT_EQ(show(), "world 11");
}

TEST_F(Gen2Client, WhoeverHasChallengedSomebodyIsTakenUpUntilThatHasEnded) {
  constexpr auto SENT =
      "{'type':'pvp_challenge_state','status':'sent','challenge_id':@,'target_player_id':8,'target_name':'Pip',"
      "'expires_in_ms':5000,'battle_style':'legacy'}";
  Requests2 requests(client);
  enter();
  EXPECT_EQ(hear(PROFILE), "");
  // Nobody has been challenged yet, so the server has nothing to confirm.
  EXPECT_EQ(hear(SENT), "unsolicited Gen 2 sent PvP challenge state");
  ASSERT_TRUE(requests.sendPvpChallenge(8, "legacy"));
  EXPECT_EQ(hear(SENT, "target_player_id=9"), "Gen 2 sent PvP challenge changed its target");
  // Waiting for the confirmation is enough to keep the player from walking.
  EXPECT_FALSE(client.isWalkingFreely());
  // Takes the outgoing challenge off the line, so the next read shows the answer to the incoming
  // one.
  gateway.read();
  EXPECT_EQ(hear(CHALLENGE, "challenge_id='0a1b2c3d-0000-4000-8000-00000000000c'"), "");
  EXPECT_THAT(gateway.read(), testing::HasSubstr("\"accept\":false"));
  EXPECT_EQ(hear(SENT), "");
  EXPECT_EQ(client.takeMenuNotice(), "Duel challenge sent.");
  // The challenge expires after 5000 ms, so six seconds are enough for the client to drop it
  // without word from the server.
  pass(6);
  EXPECT_TRUE(client.isWalkingFreely()) << "it lapses";
  // The last word on it may be about to come.
  ASSERT_TRUE(requests.sendPvpChallenge(8, "legacy"));
  // This is about the first challenge, whose id differs from the second one's. It must not cancel
  // the second, which the server confirms on the next line.
  EXPECT_EQ(hear("{'type':'pvp_challenge_state','status':'challenge_expired','challenge_id':@}"), "");
  EXPECT_EQ(hear(SENT, "challenge_id='0a1b2c3d-0000-4000-8000-00000000000b'"), "");
  EXPECT_FALSE(client.isWalkingFreely());
}

// The battle may come a moment before the player is put into it.
TEST_F(Gen2Client, ASceneLeadsIntoABattle) {
  Requests2 requests(client);
  enter();
  EXPECT_EQ(hear(PROFILE), "");
  EXPECT_EQ(hear(SCENE), "");
  EXPECT_EQ(hear(WORLD, "server_tick=11;players.1.mode='dialogue'"), "");
  EXPECT_EQ(show(), "world 11, open here");
  // The id is made when the command is sent, and the server's answer has to repeat it. An empty
  // one here would make the next check fail.
  const std::string id = requests.sendStoryCommand("a").value_or("");
  EXPECT_EQ(hear("{'type':'story_command_state','contract_version':1,'interaction_seq':1,'expected_step_revision':1,"
                 "'action_id':'a','applied':true,'reason':'applied','release':true,'profile_revision':10,"
                 "'story_revision':4}",
                 "operation_id='" + id + "'"),
            "");
  // The story has been released and the close is on its way, so the battle below may come. Against
  // an unreleased interaction it would count as a collision.
  EXPECT_TRUE(client.send([&] { return client.interactions().close(1); }));
  EXPECT_EQ(hear(BATTLE), "");
  EXPECT_EQ(show(), "world 11");
  EXPECT_EQ(hear(WORLD, "server_tick=12;players.1.mode='battle';players.1.encounter_id='e1'"), "");
  // One snapshot does both, in this order: the scene is ended before the battle opens.
  EXPECT_EQ(show(), "world 12, end interaction, battle 1");
}

TEST_F(Gen2Client, ASceneWhosePlaceNeverComesEndsTheSession) {
  enter();
  EXPECT_EQ(hear(PROFILE), "");
  EXPECT_EQ(hear(SCENE), "");
  // The wait lasts 30 seconds: 29 are still fine, and one more ends the session.
  show(29);
  EXPECT_FALSE(client.isFailed());
  show(1);
  EXPECT_EQ(client.error(), "Quenvik Gen 2 story snapshot timed out.");
}

TEST_F(Gen2Client, AServerMayTakeMinutesToLetThePlayerInAndThenAnswersPings) {
  // Being let in has a far longer limit than an answer to a ping; after 299 seconds the client is
  // still waiting.
  pass(299);
  EXPECT_EQ(client.state(), State::admitting);
  enter();
  show(10);
  EXPECT_THAT(gateway.read(), testing::HasSubstr("ping"));
  // The silence is counted from the ping and not from the last message: 29.9 seconds after it are
  // tolerated, 30.1 are not.
  show(29.9);
  EXPECT_TRUE(client.isAdmitted());
  show(0.2);
  EXPECT_EQ(client.error(), "Quenvik Gen 2 server stopped responding.");
}

}  // namespace
}  // namespace kirvane::gen2::wire
