/*
 * Gives tests a client connected to a local gateway, sample messages to feed it, and a stage that
 * writes down as text what it is told to show. Messages go in by two ways: hear() hands one
 * straight to the handler and returns its failure, while bunch() sends them through the socket.
 * Either way the stage is read by show(), which runs one update and empties the notes. Most tests
 * would call enter() first, since it brings the client from the welcome to a world on show.
 */
#pragma once
#include <regex>

#include "Samples.h"
#include "online/gen2/client/AuthoritativeClient2.h"
#include "online/gen2/client/Inbound.h"
#include "support/TestGame.h"
#include "support/peers/TcpPeer.h"

namespace kirvane::gen2::wire {

inline const std::string HELLO =
    "{'type':'welcome','player_id':7,'character_name':'Ida','runtime_key':'gen2','game_version':'orvo','resumed':false,"
    "'location':{'world_id':'quenvik','zone_id':'Z','shard_id':'s','x':1,'y':2,'facing':'up','server_tick':10,"
    "'travel_mode':'walk'},'starter_required':false,'prologue':{'state':'complete'},"
    "'starter_choice':{'choice_id':@,'species_id':152,'pending_delivery':false,'kirvane_id':1}}";
// Agrees with HELLO on player 7, the world, the zone, the shard, the cell and tick 10. Keep the
// two in step, since enter() sends one after the other and then expects "world 10".
inline const std::string WORLD =
    "{'type':'snapshot','world':'quenvik','game_version':'orvo','zone':'Z','shard':'s','server_tick':10,"
    "'clock':{'weekday':6,'hour':18,'minute':59,'time_of_day':'NITE'},'legendary_events':[],'static_objects':[],"
    "'moving_objects':[],'players':[{'player_id':7,'zone_id':'Z','x':1,'y':2,'facing':'up','mode':'world',"
    "'travel_mode':'walk','ack_seq':0,'movement':false}],'followers':[],"
    "'field':{'contract_version':1,'epoch':@,'revision':1,'map_id':'Z','travel_mode':'walk','surfing':false,"
    "'flash_lit':false,'strength_active':false,'forced_movement':false,'block_edits':[],'objects':[],'intents':[]}}";
inline const std::string SIGN =
    "{'type':'interaction','interaction_seq':1,'input_seq':1,'interaction_id':'here','map_id':'Z',"
    "'interaction_kind':'read_only_text','text_ref':'SignText'}";
// Has the same sequence number and id as SIGN, so the notes say "open here" for both. Here the
// server is the trigger and input_seq is false, where SIGN answers input 1.
inline const std::string SCENE =
    "{'type':'interaction','interaction_seq':1,'input_seq':false,'interaction_id':'here','map_id':'Z',"
    "'interaction_kind':'story_event','story':{'contract_version':1,'step_revision':1,'trigger':'server',"
    "'presentation':'dialogue','profile_revision':10,'story_revision':4,'text_refs':['A'],'bindings':[],"
    "'actions':[{'action_id':'a','label_key':'CONTINUE'}]}}";
inline const std::string CHALLENGE =
    "{'type':'pvp_challenge','challenge_id':@,'challenger_player_id':8,'challenger_name':'Pip','expires_in_ms':30000,"
    "'items_allowed':false,'battle_style':'legacy'}";
inline const std::string FIND =
    "{'type':'field_loot_state','contract_version':1,'operation_id':@,'source':'hidden','map_id':'Z','field_epoch':@,"
    "'field_revision':1,'item_key':'POTION','quantity':1,'reason':'inventory_full','applied':false,"
    "'expected_revision':10,'profile_revision':10}";

// A game that only writes down what it is to show.
struct Notes : Presentation {
  std::string told;
  void note(const std::string& what) { told += (told.empty() ? "" : ", ") + what; }
  // Empties the notes as it hands them out, so each read holds only what was shown since the last
  // one.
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
  // The comma writes the note first and then answers Asked::now.
  Asked askForDuel(const DuelChallenge&) override { return note("ask"), Asked::now; }
  void withdrawDuel(const std::string&) override { note("withdraw"); }
};

// A session that a gateway of our own has let in, or will.
struct LetIn : testing::Test {
  LetIn() {
    practice::mount("orvo");
    EXPECT_TRUE(client.connect({.ticket = std::string(32, 't'), .address = gateway.address()}));
    // Takes what the client sent on connecting off the line, so that press() looks at what comes
    // later.
    gateway.read();
  }
  // Goes round the socket. An empty answer means that the message was accepted; otherwise it is
  // the text of the failure. Nothing is shown until the next show().
  std::string hear(const std::string& message, const std::string& changes = "") {
    return raised([&] { handleMessage(client, changed(message, changes)); });
  }
  // What the player sees, besides the world, of messages that a slow line hands over at once.
  std::string bunch(const std::vector<Table>& messages) {
    // Joined into a single write, one message to a line, so that one update can find several
    // waiting.
    std::string lines;
    for (const Table& message : messages) lines += Json::encode(message) + "\n";
    gateway.write(lines);
    static const std::regex WORLDS("world [0-9]+(, )?");
    // Drops the world notes wherever they stand: "world 10, open here" becomes "open here".
    return std::regex_replace(show(), WORLDS, "");
  }
  std::string show(double seconds = 0) {
    client.update(seconds, stage);
    return stage.read();
  }
  // In real time, whatever the game's speed.
  void pass(int seconds) {
    // Moves the clock by one second at a time with an update after each, so that a deadline is met
    // in passing and not leapt over. The updates themselves get 0 seconds.
    for (int second = 0; second < seconds; second++) now++, show();
  }
  // The changes go to WORLD alone. They must leave server_tick at 10 and add nothing else to show,
  // or the last expectation fails.
  void enter(const std::string& changes = "") {
    EXPECT_EQ(hear(HELLO), "");
    EXPECT_EQ(hear(WORLD, changes), "");
    EXPECT_EQ(show(), "world 10");
  }
  // The A press that opens what the server answers.
  void press() {
    game.hold(Button::a);
    game.step();
    // Captured after the step that registers the press and before the release, while A is still
    // down.
    client.captureInput(&game.input());
    game.release(Button::a);
    EXPECT_THAT(gateway.read(), testing::HasSubstr("\"action\":true"));
  }

  TestGame game;
  TcpPeer gateway;
  Notes stage;
  double now = 0;
  // Declared last, so it is destroyed first, while the clock, the stage and the gateway that it
  // works with still exist.
  AuthoritativeClient2 client{[this] { return now; }};
};

}  // namespace kirvane::gen2::wire
