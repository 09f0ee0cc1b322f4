/*
 * Checks how AuthoritativeProtocol builds and replaces its snapshot. A full message sets the
 * baseline, a delta is then applied to it, and renderPosition turns the resulting players into
 * drawn positions. The tests start from two valid messages, FULL and DELTA, and the failure tables
 * alter one or a few fields and name the complaint that must follow. Order matters: DELTA names
 * tick 10 and route epoch 2, so it fits only after FULL has been accepted. Paths in the tables
 * count list entries from 1, while the C++ vectors count from 0.
 */
#include "Messages.h"
#include "online/protocol/AuthoritativeProtocol.h"

namespace kirvane::online {
namespace {

constexpr PlayerId LOCAL = 1;
constexpr auto FULL =
    "{'type':'snapshot','world':'w','zone':'Z','shard':'s','route_epoch':2,'server_tick':10,'players':["
    "{'player_id':1,'ack_seq':4,'x':1,'y':2,'facing':'up','mode':'world'},"
    "{'player_id':7,'x':3,'y':4.5,'facing':'down','mode':'encounter','player_name':'','zone_id':'Z','on_bike':true,"
    "'movement':{'start_tick':8,'end_tick':12,'from_x':2,'from_y':4,'to_x':4,'to_y':3,'forced_kind':'ledge'}},"
    "{'player_id':8,'x':0,'y':0,'facing':'left','mode':'world'}],"
    "'cut_cells':[{'x':1,'y':2}],'boulders':[{'object_id':'b','x':3,'y':4,'visible':true}],"
    "'field_story_flags':{'EVENT_A':false},'followers':[{'player_id':7,'species_id':151,'variant':'shiny'}],"
    "'legendary_events':[{'event_id':@,'legendary_key':'K','species_id':1,'level':2,'spawn_zone_id':'Z','x':0,'y':0,"
    "'spawned_tick':5,'expires_tick':1,'exclusive':true,'visible_on_map':false}],"
    "'league':{'revision':1,'stage':4,'completion_count':0,'awaiting_hall':false},"
    "'safari':{'type':'safari_state','active':true,'balls_remaining':30,'steps_remaining':500}}";
// A player update is the id, a mask of changed fields, a mask of cleared fields, then one value
// for each changed bit, lowest bit first. For player 7, 522 is 512+8+2, so 6 is x, 0 is the facing
// up and 5 holds the state flags; 65 is 64+1 and clears movement and zone. For player 1, 96 is
// 64+32, giving acknowledgement 5 and then a movement packed as start, end, from, to and forced
// kind.
constexpr auto DELTA =
    "{'type':'snapshot_delta','server_tick':11,'base_tick':10,'route_epoch':2,'removed_player_ids':[8],"
    "'added_players':[{'player_id':3,'x':0,'y':0,'facing':'right','mode':'world'}],"
    "'player_updates':[[7,522,65,6,0,5],[1,96,0,5,[11,13,1,2,1,1,2]]],'cut_cells':[],'unset_fields':['league','other']"
    "}";

// Gives each test a protocol that already holds FULL as baseline: tick 10, route epoch 2,
// acknowledgement 4.
AuthoritativeProtocol admitted() {
  AuthoritativeProtocol protocol;
  EXPECT_TRUE(protocol.acceptSnapshot(json(FULL), LOCAL));
  return protocol;
}

TEST(Snapshots, ADeltaChangesWhatItNamesAndNothingElse) {
  AuthoritativeProtocol protocol = admitted();
  ASSERT_TRUE(protocol.acceptSnapshot(json(DELTA), LOCAL));
  const Snapshot& now = *protocol.snapshot();
  ASSERT_EQ(now.players.size(), 3u);
  // Player 8 was removed and player 3 added, so the new one stands at the end, after the baseline
  // players that stay.
  EXPECT_EQ(now.players[2].playerId, 3);
  const PlayerState& other = now.players[1];
  // Only x was in the mask, so y keeps the 4.5 of the baseline.
  EXPECT_EQ(std::pair(other.x, other.y), std::pair(6.0, 4.5));
  EXPECT_EQ(other.facing, Direction::up);
  EXPECT_EQ(other.mode, PlayerState::Mode::encounter);
  EXPECT_FALSE(other.zoneId || other.movement || other.onBike || other.flashLit);
  EXPECT_TRUE(other.surfing && other.strengthActive);
  EXPECT_THAT(*now.players[0].movement, testing::FieldsAre(11, 13, 1, 2, 1, 1, PlayerMovement::Forced::spinner));
  // An empty list replaces the old cells and an unset field is dropped, but safari and followers,
  // which the delta does not mention, carry over.
  EXPECT_TRUE(now.cutCells.empty() && !now.league && now.safari && now.followers.at(0).shiny);
  EXPECT_EQ(now.boulders.at(0).y, 4);
  EXPECT_EQ(protocol.lastServerTick(), 11);
  EXPECT_EQ(protocol.lastAckSeq(), 5);
  // Tick 11 has already been reached, so the message is turned away with false before its
  // malformed zone can raise an error.
  EXPECT_FALSE(protocol.acceptSnapshot(json("{'type':'snapshot_delta','server_tick':11,'zone':5}"), LOCAL));
}

TEST(Snapshots, AFullOneIsCheckedWhole) {
  // A new protocol for each case, so none has a baseline and no earlier case can influence a later
  // one.
  const auto accept = [](const Table& message) { AuthoritativeProtocol().acceptSnapshot(message, LOCAL); };
  // Some limits depend on other fields: the movement starts at tick 8, so it must end at 9 or
  // later. Repeats are refused as well, such as a second boulder called 'b' or a second follower
  // of player 7.
  expectFailures(FULL, accept,
                 {{"type='snapshot_delta'", "snapshot delta arrived without a baseline"},
                  {"server_tick=1e300", "server tick must be at most 9007199254740991"},
                  {"players=null; boulders=1", "snapshot players are missing"},
                  {"players.1.ack_seq=null", "ack sequence must be an integer"},
                  {"players.1.player_id=2", "snapshot does not contain the local player"},
                  {"players.3.player_id=7", "snapshot repeats a player"},
                  {"players.2.x=1e12", "player x is out of range"},
                  {"players.2.on_bike=1", "snapshot on_bike is invalid"},
                  {"players.2.movement.end_tick=8", "movement end tick must be at least 9"},
                  {"cut_cells.1.x=65536", "cut cell x must be at most 65535"},
                  {"boulders.2={'object_id':'b','x':0,'y':0,'visible':false}", "snapshot boulder is invalid"},
                  {"field_story_flags.EVENT_=true", "snapshot field story flag is invalid"},
                  {"legendary_events.1.level=101", "snapshot legendary event is invalid"},
                  {"league.stage=5", "snapshot league state is invalid"},
                  {"safari.steps_remaining=0", "active Safari state is exhausted"},
                  {"safari.active=false", "inactive Safari state has a balance"},
                  {"followers.2={'player_id':7,'species_id':1}", "snapshot follower has no unique visible player"}});
  expectToSurviveDamage(FULL, accept);

  const Table crowded(json(FULL));
  Table flags = crowded.table("field_story_flags"_n);
  // With EVENT_A already there, 255 more make 256 flags, the largest number accepted; EVENT_B is
  // the 257th. The flags are set through a handle, and crowded sees the change.
  for (int more = 0; more < 255; more++) flags.set("EVENT_" + std::to_string(more), true);
  EXPECT_EQ(raised([&] { accept(crowded); }), "");
  flags.set("EVENT_B"_n, true);
  EXPECT_EQ(raised([&] { accept(crowded); }), "snapshot field story flag is invalid");
}

TEST(Snapshots, ADeltaThatFailsChangesNothing) {
  const AuthoritativeProtocol start = admitted();
  const auto accept = [&](const Table& delta) {
    // Each case works on a copy of the admitted state, so that a delta that is accepted does not
    // move the baseline for the next.
    AuthoritativeProtocol protocol = start;
    const std::string failure = raised([&] { protocol.acceptSnapshot(delta, LOCAL); });
    if (failure.empty()) return;
    // Position, cells, tick and acknowledgement must all still be those of FULL. A delta that
    // fails late, after some of its parts were read, may leave nothing behind.
    EXPECT_EQ(protocol.snapshot()->player(7)->x, 3);
    EXPECT_EQ(protocol.snapshot()->cutCells.size(), 1u);
    EXPECT_EQ(std::pair(protocol.lastServerTick(), protocol.lastAckSeq()), std::pair(Tick(10), int64_t(4)));
    refuse(failure);
  };
  // Player 8 cannot be added again by the delta that removes it, and player 3, added here, cannot
  // be updated as if it were in the baseline. Player 7 cannot be both removed and updated, so the
  // last cases empty the updates first; removal then still fails while a follower belongs to 7,
  // and passes once followers are unset too.
  expectFailures(DELTA, accept,
                 {{"base_tick=9", "snapshot delta baseline does not match"},
                  {"route_epoch=3", "snapshot delta belongs to another authority route"},
                  {"zone='Z'", "snapshot delta repeats bound route strings"},
                  {"players=[]", "legacy whole-player delta is not allowed"},
                  {"added_players.1.player_id=8", "snapshot delta repeats an added player"},
                  {"player_updates.1=[3,0,0]", "snapshot delta update has no unique baseline player"},
                  {"removed_player_ids=[7]", "snapshot delta removal is ambiguous"},
                  {"removed_player_ids=[8,8]", "snapshot delta removal is ambiguous"},
                  {"player_updates.1=[7,8,8,2]", "snapshot player field cannot be changed and unset"},
                  {"player_updates.1=[7,128,0,null]", "snapshot player patch value is missing"},
                  {"player_updates.1=[7,0,0,5]", "snapshot player patch has trailing values"},
                  {"player_updates.1=[7,0,512]", "snapshot player patch mask is invalid"},
                  {"player_updates.1=[7,8,0,4]", "compact facing is invalid"},
                  {"player_updates.1=[7,0,2]", "player x must be finite"},
                  {"player_updates.2=[1,0,32]", "ack sequence must be an integer"},
                  {"player_updates.2=[1,32,0,3]", "server input acknowledgement moved backwards"},
                  {"unset_fields=['zone']", "snapshot unset field is invalid"},
                  {"player_updates=[]; removed_player_ids=[1]", "snapshot does not contain the local player"},
                  {"player_updates=[]; removed_player_ids=[7]", "snapshot follower has no unique visible player"},
                  {"player_updates=[]; removed_player_ids=[7]; unset_fields=['followers']", ""}});
  expectToSurviveDamage(DELTA, accept);
}

TEST(Snapshots, APlayerIsDrawnAlongTheStep) {
  // Copied out, since the protocol it comes from is a temporary that ends with this statement.
  const Snapshot snapshot = *admitted().snapshot();
  using testing::FieldsAre;
  // The step runs from tick 8 to 12, from 2,4 to 4,3. Tick 9 is a quarter of the way: 2+0.5 and
  // 4-0.25. Ticks outside the step are held at its ends, and a player without movement is drawn at
  // its own x and y.
  EXPECT_THAT(renderPosition(*snapshot.player(7), 0), FieldsAre(2, 4));
  EXPECT_THAT(renderPosition(*snapshot.player(7), 9), FieldsAre(2.5, 3.75));
  EXPECT_THAT(renderPosition(*snapshot.player(7), 99), FieldsAre(4, 3));
  EXPECT_THAT(renderPosition(*snapshot.player(LOCAL), 9), FieldsAre(1, 2));
}

}  // namespace
}  // namespace kirvane::online
