/*
 * Feeds snapshots and field results to a Protocol and checks what it then holds, what it refuses
 * and what it quietly drops. A message can end in three ways: accepted, dropped with an empty or
 * false answer, or refused with an error. Server tick, field epoch and field revision decide
 * between them, and a field result advances the same field state that later snapshots are measured
 * against. The last part places a player between two cells from the tick and the map being drawn.
 */
#include "Samples.h"
#include "online/gen2/protocol/Protocol.h"

namespace kirvane::gen2::wire {
namespace {

// Matches the first player in the sample; changing that player's id to 6 makes the snapshot lack
// the local player.
constexpr PlayerId LOCAL = 7;
// Keeps one Protocol over several messages. The changes given to take start from the untouched
// sample, so they do not add up from call to call; what carries over is the state in the protocol.
struct Connection {
  Protocol protocol;
  bool take(const std::string& changes = "") { return protocol.acceptSnapshot(changed(SNAPSHOT, changes), LOCAL); }
};

TEST(Gen2Snapshots, ASoundOneIsHeld) {
  Connection connection;
  ASSERT_TRUE(connection.take());
  const Snapshot& now = *connection.protocol.snapshot();
  EXPECT_FALSE(now.player(LOCAL)->movement);
  EXPECT_EQ(now.player(8)->movement->transition, PlayerMovement::Transition::connection);
  // Positions here count from 0, whereas the paths in the change lists count from 1:
  // followers.at(0) is followers.1.
  EXPECT_TRUE(now.followers.at(0).shiny);
  EXPECT_EQ(now.movingObjects.at(0).movement->to, (Cell{7, 4}));
  EXPECT_EQ(now.staticObjects.at(0).objectEvent, 2);
  EXPECT_EQ(now.clock->timeOfDay(), Daytime::night);
  // Block 10, 31 is 00a, 01f in hexadecimal, the form a block edit's id carries. The cases below
  // refuse a capital A in the id, and an x of 11 that no longer agrees with it.
  EXPECT_EQ(now.field.blockEdits.at(0).block, (Cell{10, 31}));
  EXPECT_EQ(now.field.intents.at(1).targetRef, "kirvane:2");
  EXPECT_EQ(now.field, *connection.protocol.fieldState());
}

TEST(Gen2Snapshots, AreCheckedWhole) {
  practice::mount("orvo");
  // A fresh Protocol takes each message. One that already held the sample would drop the changed
  // copies as repeats of the same tick.
  const auto accept = [](const Table& message) { Protocol().acceptSnapshot(message, LOCAL); };
  // The sample's tick is 10, so a legendary expiring at 10 or a movement ending at 10 is already
  // over and refused. Hour 0 still fits the sample's night, hour 4 does not. The first moving
  // object has its home at 5, 4, so a radius of 6 would take its lane to x = -1. Its movement
  // leads to 7, 4, and that cell is reserved: no player may stand there or walk into it. Null does
  // not count as "not moving"; the sender must say false.
  expectFailures(
      SNAPSHOT, accept,
      {{"server_tick=1.5", "snapshot server tick must be a safe integer of at least 0"},
       {"clock.hour=4", "Gen 2 authoritative clock phase conflicts with its hour"},
       {"clock=null; legendary_events=null", ""},
       {"clock.hour=0", ""},
       {"legendary_events.1.expires_tick=10", "snapshot legendary lifetime is invalid"},
       {"legendary_events.1.level=31", "snapshot legendary identity or map is invalid"},
       {"static_objects.1.sprite_ref='obj:256'", "static object sprite reference is invalid"},
       {"static_objects.1.object_id='ALDER_WOOD_obj_1'",
        "static object id conflicts with its map-local sprite reference"},
       {"moving_objects.1.movement=null", "moving object is missing its explicit false-or-object movement field"},
       {"moving_objects.1.x=8", "moving object canonical location is outside its lane"},
       {"moving_objects.1.radius=6", "moving object lane is outside the coordinate bounds"},
       {"moving_objects.1.movement.end_tick=10", "moving object movement tick interval is invalid"},
       {"moving_objects.1.movement.to_x=5", "moving object movement is not one directed axial cell"},
       {"moving_objects.1.facing='up'", "moving object facing conflicts with its axis"},
       {"moving_objects.2.home_x=5; moving_objects.2.home_y=4; moving_objects.2.axis='x'; moving_objects.2.x=5;"
        "moving_objects.2.y=4; moving_objects.2.facing='left'",
        "snapshot moving objects share a home cell"},
       {"players.1.x=7; players.1.y=4", "snapshot player occupies a moving object reserved cell"},
       {"players.2.movement.to_x=9", "snapshot player targets a moving object reserved cell"},
       {"players.2.movement.to_zone_id='MILL_WAY'", "snapshot player is outside the focus zone"},
       {"players.2.movement.end_tick=10", "snapshot contains movement outside its active tick interval"},
       {"players.2.movement=null", "snapshot player is missing its explicit false-or-object movement field"},
       {"players.2.x=70000", "player x must be a safe integer of at least 0"},
       {"players.2.mode='dialogue'", "non-world player cannot have active movement"},
       {"players.1.mode='battle'", "local battle player has no private encounter id"},
       {"players.1.encounter_id='e'", "non-battle player has a battle encounter"},
       {"players.1.player_id=6", "snapshot does not contain the local player"},
       {"players.1.ack_seq=1", "server acknowledged input the client never sent"},
       {"players.1.travel_mode='surf'", "local player travel mode conflicts with private field state"},
       {"followers.2={'player_id':8,'species_id':1}", "snapshot follower owner is missing or duplicated"},
       {"field.surfing=true", "Gen 2 field mode flags are invalid"},
       {"field.forced_movement=null", "Gen 2 field forced movement must be an object"},
       {"field.forced_movement={'kind':'waterfall','direction':'left'}",
        "Gen 2 Waterfall forced movement must be vertical"},
       {"field.block_edits.1.field_id='cut:00A:01f'", "Gen 2 field block edit id is invalid"},
       {"field.block_edits.1.block_x=11", "Gen 2 field block coordinates conflict with its id"},
       {"field.block_edits.1.replacement_ref='block:7'", "Gen 2 field replacement reference is invalid"},
       {"field.objects.2.x=1", "Gen 2 field objects share a presentation cell"},
       {"field.intents.1.target_ref='flypoint:0007'", "Gen 2 Fly intent destination is invalid"},
       {"field.intents.1.target_ref=false", "Gen 2 Fly intent is missing its authority destination"},
       {"field.intents.2.target_ref='kirvane:1'", "Gen 2 field heal target is invalid"},
       {"field.intents.2.target_ref=false", "Gen 2 enabled field heal is missing its target"},
       {"field.intents.3.action='surf'", "Gen 2 field item intent has an invalid action"},
       {"field.intents.3.reason='available'", "Gen 2 field intent availability is invalid"},
       {"field.map_id='ALDER_WAY'", "Gen 2 field map conflicts with the snapshot focus"}});
  expectToSurviveDamage(SNAPSHOT, accept);
}

TEST(Gen2Snapshots, OldOnesAreDroppedAndChangeNothing) {
  Connection connection;
  ASSERT_TRUE(connection.take());
  // An older tick is dropped without an error, even though the message also names another world.
  EXPECT_FALSE(connection.take("server_tick=9; world='elsewhere'"));
  // The same tick with the same field revision, 5, brings nothing new.
  EXPECT_FALSE(connection.take());
  // A lasting change between two ticks repeats the tick.
  EXPECT_TRUE(connection.take("field.revision=6; field.intents=[]"));
  // A newer tick is not enough: the sample's field revision 5 is behind the 6 now held.
  EXPECT_FALSE(connection.take("server_tick=11; moving_objects=[]"));
  // Tick and revision are both ahead here, but the field belongs to another epoch, so the snapshot
  // is dropped.
  EXPECT_FALSE(connection.take("server_tick=11; moving_objects=[]; field.revision=7; field.epoch='" + THIRD_ID + "'"));
  // This has revision 6 like the held field, but with the sample's intents instead of none. Two
  // different fields under one revision contradict each other, so this raises an error instead of
  // being dropped.
  EXPECT_EQ(raised([&] { connection.take("server_tick=11; moving_objects=[]; field.revision=6"); }),
            "Gen 2 field state changed without a revision");
  // Neither the drops nor the error may leave a trace: the tick is still 10 and the intents are
  // still those of the last accepted snapshot.
  EXPECT_EQ(connection.protocol.snapshot()->serverTick, 10);
  EXPECT_TRUE(connection.protocol.fieldState()->intents.empty());
}

TEST(Gen2FieldResults, AdvanceTheFieldOrAreDropped) {
  Connection connection;
  ASSERT_TRUE(connection.take());
  Protocol& protocol = connection.protocol;
  const std::string cut = protocol.fieldState()->intents.at(3).intentId;
  EXPECT_EQ(raised([&] { protocol.fieldRequest(AN_ID, protocol.fieldState()->intents.at(2).intentId); }),
            "Gen 2 field intent was not enabled by authority");
  // The request copies epoch, revision 5 and map from the held field, so it is tied to the state
  // in which the intent was offered.
  const FieldRequest asked = protocol.fieldRequest(AN_ID, cut);
  EXPECT_EQ(Json::encode(request(asked)),
            Json::encode(json("{'type':'field_intent','contract_version':1,'operation_id':@,'intent_id':'" + cut +
                              "','expected_epoch':@,'expected_revision':5,'expected_map_id':'ALDER_WOOD'}")));

  const std::string answer =
      "{'type':'field_result','contract_version':1,'operation_id':@,'action':'cut','applied':true,'reason':'applied',"
      "'encounter_pending':false,'outcome':false,'server_tick':11,'field':" +
      fieldAt(6) + "}";
  // Works on a copy, because an accepted answer advances the field; the cases after it would then
  // be measured against revision 6 instead of 5.
  const auto accept = [&](const Table& message) {
    Protocol copy = protocol;
    copy.acceptFieldResult(message, asked);
  };
  // The result must name the operation and the action that were asked for. An action of false is
  // accepted with the reason 'stale_map' but not with 'busy'. Applied and reason must agree, and
  // an applied result must move the field forward on the map it was asked for.
  expectFailures(
      answer, accept,
      {{"operation_id='" + THIRD_ID + "'", "Gen 2 field result operation does not match"},
       {"action='surf'", "Gen 2 field result action does not match its server binding"},
       {"action=false; applied=false; reason='busy'", "Gen 2 field result action does not match its server binding"},
       {"action=false; applied=false; reason='stale_map'", ""},
       {"applied=false", "Gen 2 field result outcome is invalid"},
       {"encounter_pending=true", "Gen 2 field encounter handoff is invalid"},
       {"applied=false; reason='blocked'; outcome='healed'", "Gen 2 field result detail is invalid"},
       {"field.map_id='ALDER_WAY'; field.objects=[]",
        "Gen 2 applied field result did not advance its authority fence"}});
  // Revision 4 is behind the held 5, so the answer is dropped rather than refused.
  EXPECT_FALSE(protocol.acceptFieldResult(changed(answer, "field.revision=4"), asked));
  EXPECT_TRUE(protocol.acceptFieldResult(json(answer), asked)->applied());
  EXPECT_EQ(protocol.fieldState()->revision, 6);
  // The last snapshot's field was older, so its tick may come again.
  EXPECT_TRUE(connection.take("field.revision=6"));
}

TEST(Gen2Snapshots, APlayerIsDrawnWhereTheServerSays) {
  using Transition = PlayerMovement::Transition;
  // Builds a player who leaves cell 10, 5 at tick 100 and arrives at tick 108.
  const auto walking = [](std::string from, std::string to, Cell target, Transition transition) {
    Player player{.zoneId = from, .cell = {10, 5}};
    player.movement = PlayerMovement{from, to, {10, 5}, target, Direction::right, transition, 100, 108};
    return player;
  };
  const Player standing{.zoneId = "A", .cell = {3, 4}};
  const Player step = walking("A", "A", {11, 5}, Transition::step);
  const Player warp = walking("A", "A", {2, 2}, Transition::warp);
  const Player across = walking("A", "B", {0, 9}, Transition::connection);
  struct Case {
    const Player& player;
    double tick;
    // Without a value the player is wanted on whichever map he is.
    std::optional<std::string_view> map;
    std::string drawn;
  };
  // A step is interpolated: at tick 102 it is 2/8 done, giving x = 10.25, while 96 and 120 are
  // held to the ends 10 and 11. A warp stays at its start however late the tick. A connection does
  // not slide either: map A keeps showing 10, 5, map B shows nothing until tick 108 and then 0, 9,
  // and with no map given the switch happens at 108.
  for (const Case& one : {Case{standing, 0, "A", "3 4"}, Case{standing, 0, {}, "3 4"}, Case{standing, 0, "B", "-"},
                          Case{step, 96, "A", "10 5"}, Case{step, 102, "A", "10.25 5"}, Case{step, 120, {}, "11 5"},
                          Case{step, 104, "B", "-"}, Case{warp, 500, "A", "10 5"}, Case{warp, 500, "B", "-"},
                          Case{across, 250, "A", "10 5"}, Case{across, 107.9, "B", "-"}, Case{across, 108, "B", "0 9"},
                          Case{across, 107.9, {}, "10 5"}, Case{across, 108, {}, "0 9"}, Case{across, 108, "C", "-"}}) {
    const auto at = renderPosition(one.player, one.tick, one.map);
    std::ostringstream drawn;
    at ? drawn << at->x << " " << at->y : drawn << "-";
    EXPECT_EQ(drawn.str(), one.drawn) << one.tick << " on " << one.map.value_or("any");
  }
}

}  // namespace
}  // namespace kirvane::gen2::wire
