#include "Samples.h"
#include "online/gen2/client/AuthoritativeClient2.h"
#include "online/gen2/client/Inbound.h"
#include "support/TestGame.h"
#include "support/peers/TcpPeer.h"

namespace kirvane::gen2::wire {
namespace {

using State = AuthoritativeClient2::State;

const std::string HELLO =
    "{'type':'welcome','player_id':7,'character_name':'Ida','runtime_key':'gen2','game_version':'orvo','resumed':false,"
    "'location':{'world_id':'quenvik','zone_id':'Z','shard_id':'s','x':1,'y':2,'facing':'up','server_tick':10,"
    "'travel_mode':'walk'},'starter_required':false,'prologue':{'state':'complete'},"
    "'starter_choice':{'choice_id':@,'species_id':152,'pending_delivery':false,'kirvane_id':1}}";
const std::string WORLD =
    "{'type':'snapshot','world':'quenvik','game_version':'orvo','zone':'Z','shard':'s','server_tick':10,"
    "'clock':{'weekday':6,'hour':18,'minute':59,'time_of_day':'NITE'},'legendary_events':[],'static_objects':[],"
    "'moving_objects':[],'players':[{'player_id':7,'zone_id':'Z','x':1,'y':2,'facing':'up','mode':'world',"
    "'travel_mode':'walk','ack_seq':0,'movement':false}],'followers':[],"
    "'field':{'contract_version':1,'epoch':@,'revision':1,'map_id':'Z','travel_mode':'walk','surfing':false,"
    "'flash_lit':false,'strength_active':false,'forced_movement':false,'block_edits':[],'objects':[],'intents':[]}}";
const std::string SIGN =
    "{'type':'interaction','interaction_seq':1,'input_seq':1,'interaction_id':'here','map_id':'Z',"
    "'interaction_kind':'read_only_text','text_ref':'SignText'}";
const std::string SCENE =
    "{'type':'interaction','interaction_seq':1,'input_seq':false,'interaction_id':'here','map_id':'Z',"
    "'interaction_kind':'story_event','story':{'contract_version':1,'step_revision':1,'trigger':'server',"
    "'presentation':'dialogue','profile_revision':10,'story_revision':4,'text_refs':['A'],'bindings':[],"
    "'actions':[{'action_id':'a','label_key':'CONTINUE'}]}}";
const std::string CHALLENGE =
    "{'type':'pvp_challenge','challenge_id':@,'challenger_player_id':8,'challenger_name':'Pip','expires_in_ms':30000,"
    "'items_allowed':false,'battle_style':'legacy'}";

// A game that only writes down what it is to show.
struct Notes : Presentation {
  std::string told;
  bool hasTimeForDuels = true;
  void note(const std::string& what) { told += (told.empty() ? "" : ", ") + what; }
  std::string read() { return std::exchange(told, ""); }

  void showPrologue() override { note("prologue"); }
  void showWorld(const Snapshot& snapshot) override { note("world " + std::to_string(snapshot.serverTick)); }
  void openInteraction(const Interaction& interaction) override { note("open " + interaction.interactionId); }
  void endInteraction(int64_t) override { note("end interaction"); }
  void showBattle(const BattleState& battle) override { note("battle " + std::to_string(battle.revision)); }
  void endBattle(const std::string&, int64_t) override { note("end battle"); }
  void showSpectated(const SpectatorState&) override { note("duel"); }
  void endSpectated(const std::string&) override { note("end duel"); }
  void showFieldResult(const FieldAction&, const FieldResult&, const FieldState&) override { note("field"); }
  void showLoot(const FieldLoot&) override { note("loot"); }
  bool askForDuel(const DuelChallenge&) override { return note("ask"), hasTimeForDuels; }
  void withdrawDuel(const std::string&) override { note("withdraw"); }
};

struct Gen2Client : testing::Test {
  Gen2Client() {
    practice::mount("orvo");
    EXPECT_TRUE(client.connect({.ticket = std::string(32, 't'), .address = gateway.address()}));
    gateway.read();
  }
  std::string hear(const std::string& message, const std::string& changes = "") {
    return raised([&] { handleMessage(client, changed(message, changes)); });
  }
  std::string show(double seconds = 0) {
    client.update(seconds, stage);
    return stage.read();
  }
  void enter() {
    EXPECT_EQ(hear(HELLO), "");
    EXPECT_EQ(hear(WORLD), "");
    EXPECT_EQ(show(), "world 10");
  }
  // The A press that opens what the server answers.
  void press() {
    game.hold(Button::a);
    game.step();
    client.captureInput(&game.input());
    game.release(Button::a);
    EXPECT_THAT(gateway.read(), testing::HasSubstr("\"action\":true"));
  }

  TestGame game;
  TcpPeer gateway;
  Notes stage;
  AuthoritativeClient2 client;
};

TEST_F(Gen2Client, OnlyAGatewayOnThisMachineGetsTheTicket) {
  for (const char* address :
       {"127.0.0.2:7790", "::1:7790", "127.0.0.1", "127.0.0.1:0", "127.0.0.1:65536", "", "a.b:1"}) {
    AuthoritativeClient2 other;
    EXPECT_EQ(other.connect({.ticket = std::string(32, 't'), .address = address}).message(),
              "Quenvik Gen 2 authority must use the local secure gateway.")
        << address;
  }
  AuthoritativeClient2 other;
  EXPECT_EQ(other.connect({.ticket = "short", .address = gateway.address()}).message(), "Gen 2 join ticket is invalid");
}

TEST_F(Gen2Client, ThePlayerIsLetInWhereTheWelcomeSays) {
  EXPECT_EQ(hear(WORLD), "Gen 2 authority sent data before the welcome");
  EXPECT_EQ(hear(HELLO), "");
  EXPECT_EQ(hear(HELLO), "unsupported Gen 2 server message type");
  EXPECT_EQ(show(), "");
  EXPECT_EQ(hear(WORLD, "shard='t'"), "Gen 2 snapshot changed the admitted shard");
  EXPECT_EQ(hear(WORLD, "players.1.x=2"), "initial Gen 2 snapshot location conflicts with welcome");
}

TEST_F(Gen2Client, ANewAccountHearsTheSpeechBeforeItSeesTheWorld) {
  EXPECT_EQ(hear(HELLO, "starter_required=true;starter_choice=null;prologue.state='starter_required'"), "");
  EXPECT_FALSE(client.projection().prologueEnded());
  EXPECT_EQ(hear(WORLD), "");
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
  EXPECT_EQ(hear(WORLD, "server_tick=11;players.1.mode='dialogue';players.1.ack_seq=1"), "");
  EXPECT_EQ(show(), "world 11, open here");

  // Nobody walks meanwhile. A close that the server is too busy for goes out again.
  client.captureInput(&game.input());
  EXPECT_EQ(gateway.read(), "");
  EXPECT_TRUE(client.send([&] { return client.interactions().close(1); }));
  EXPECT_THAT(gateway.read(), testing::HasSubstr("interaction_close"));
  EXPECT_EQ(hear("{'type':'request_rejected','reason':'authority_operation_busy'}"), "");
  EXPECT_EQ(show(0.25), "world 11");
  EXPECT_EQ(gateway.read(), "");
  EXPECT_EQ(show(0.5), "world 11");
  EXPECT_THAT(gateway.read(), testing::HasSubstr("interaction_close"));
  EXPECT_EQ(hear(WORLD, "server_tick=12;players.1.ack_seq=1"), "");
  EXPECT_EQ(show(), "world 12, end interaction");
}

TEST_F(Gen2Client, WhatTheServerOpensFitsWhereThePlayerIs) {
  enter();
  EXPECT_EQ(hear(WORLD, "server_tick=11;players.1.mode='dialogue'"), "");
  show();
  EXPECT_TRUE(client.isFailed());
  EXPECT_EQ(show(), "");
}

// Anyone near can send one, at any moment.
TEST_F(Gen2Client, AChallengeGivesWayToEverythingElse) {
  enter();
  EXPECT_EQ(hear(PROFILE), "");
  EXPECT_EQ(hear(CHALLENGE), "");
  EXPECT_EQ(show(), "world 10, ask");
  client.captureInput(&game.input());
  EXPECT_EQ(gateway.read(), "");  // the player has a question to answer

  EXPECT_EQ(hear(SCENE), "");
  EXPECT_EQ(show(), "withdraw");  // the scene's own place is still to come
  EXPECT_THAT(gateway.read(), testing::HasSubstr("\"accept\":false"));
  EXPECT_EQ(hear(WORLD, "server_tick=11;players.1.mode='dialogue'"), "");
  EXPECT_EQ(show(), "world 11, open here");
  EXPECT_EQ(hear(CHALLENGE), "");
  EXPECT_THAT(gateway.read(), testing::HasSubstr("\"accept\":false"));
  EXPECT_EQ(show(), "world 11");
}

TEST_F(Gen2Client, ASceneWhosePlaceNeverComesEndsTheSession) {
  enter();
  EXPECT_EQ(hear(PROFILE), "");
  EXPECT_EQ(hear(SCENE), "");
  show(29);
  EXPECT_FALSE(client.isFailed());
  show(1);
  EXPECT_TRUE(client.isFailed());
}

TEST_F(Gen2Client, AServerThatNeverAnswersIsGone) {
  show(29.9);
  EXPECT_EQ(client.state(), State::admitting);
  show(0.2);
  EXPECT_TRUE(client.isFailed());
}

}  // namespace
}  // namespace kirvane::gen2::wire
