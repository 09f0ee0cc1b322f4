#pragma once
#include "Messages.h"
#include "core/FixedStep.h"
#include "core/OnlineSession.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/Dispatch.h"
#include "support/Practice.h"
#include "support/TestWorld.h"
#include "support/peers/TcpPeer.h"

namespace kirvane::online {

constexpr Owner::Answer AWAITED = Owner::Answer::awaited;

// A monster as the server sends it, given its identity and its place.
inline std::string wireMon(const std::string& place, int speciesId, int level) {
  return "{" + place + ",'runtime_revision':1,'level':" + std::to_string(level) +
         ",'gen1':{'game_version':'oxa','species_id':" + std::to_string(speciesId) +
         ",'dvs':{'attack':8,'defense':8,'speed':8,'special':8},'current_hp':10,'experience':300,'moves':[{'move_id':"
         "33,'pp':20}]}}";
}

// Two monsters along, one in storage, and all else as after the first steps of a game.
inline const std::string WELCOME =
    "{'type':'welcome','player_id':1,'player_name':'ARLO','starter_required':false,'starter_species_id':4,"
    "'money':3000,'coins':50,'game_version':'oxa','repel_steps':0,'game_corner':{'revision':1,'coins':50},"
    "'daycare':{'revision':1,'active':false,'steps':0,'levels_grown':0},"
    "'field_steps':{'poison_step_mod':0,'bramblit':{'happiness':90,'mood':128,'walk_steps':0}},"
    "'snapshot':{'type':'snapshot','world':'w','zone':'WISKET_TOWN','shard':'s','route_epoch':1,'server_tick':100,"
    "'players':[{'player_id':1,'ack_seq':0,'x':5,'y':6,'facing':'down','mode':'world'}]},"
    "'assignment':{'zone_id':'WISKET_TOWN'},'party':[" +
    wireMon("'kirvane_id':11,'party_slot':0,'slot_index':0", 4, 9) + "," +
    wireMon("'kirvane_id':12,'party_slot':1,'slot_index':1", 1, 5) + "],'storage':[" +
    wireMon("'kirvane_id':13,'slot_index':6", 7, 3) +
    "],'items':[{'item_key':'POTION','item_number':1,'amount':3},{'item_key':'VOSK_BALL','item_number':2,'amount':5}],"
    "'defeated_trainers':['SCREE_ROAD_obj_1'],"
    "'voskdex':{'schema_version':1,'unlocked':true,'seen_species_ids':[1,4,7],'caught_species_ids':[1,4,7]},"
    "'story':{'revision':1,'flags':{'EVENT_HAS_PARTNER':true,'EVENT_HAS_VOSKDEX':true},'badges':{},"
    "'object_visibility':{},'collected_objects':{}},"
    "'league':{'revision':1,'stage':0,'completion_count':0,'awaiting_hall':false}}";

// The practice cartridge's game, online. Its gateway is worked by hand; `tell` spares the way over the socket.
struct OnlineGame : testing::Test {
  OnlineGame() : OnlineGame(WELCOME) {}
  explicit OnlineGame(std::string_view welcome) {
    game.save().set("version"_n, "oxa");
    EXPECT_TRUE(client.connect({.ticket = std::string(32, 't'), .gameVersion = "oxa", .address = gateway.address()}));
    if (!welcome.empty()) {
      EXPECT_EQ(tell(welcome), "");
      sent();
    }
  }

  // The failure with which the session would end, or nothing.
  std::string tell(std::string_view message, std::string_view changes = "") {
    return raised([&] { handleMessage(client, changed(message, changes)); });
  }
  // The lines that have gone out since the last time.
  std::string sent() {
    if (client.isActive()) client.connection().flush();
    return gateway.read();
  }
  // As of another operation than those before, which would be passed over.
  std::string tellAnew(std::string_view answer, std::string_view changes = "") {
    client.fence().answered.clear();
    return tell(answer, changes);
  }
  void step(int times = 1) {
    for (int i = 0; i < times; i++) {
      client.update(FixedStep::STEP);
      game.step();
      client.flushInput(FixedStep::STEP);
    }
  }
  // In real time, whatever the steps.
  void pass(int seconds) {
    for (int second = 0; second < seconds; second++) now++, step();
  }
  TestWorld game{practice::dataset()};
  TcpPeer gateway;
  double now = 0;
  AuthoritativeClient client{game, [this] { return now; }};
};

}  // namespace kirvane::online
