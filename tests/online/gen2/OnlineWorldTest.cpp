/*
 * Puts hand-made snapshots on a real World and reads back where everybody stands, how they face,
 * what the ground is and which failures are raised. A test changes `now`, calls show() with a
 * render tick and looks at the world. The OnlineWorld remembers things between calls, such as a
 * walker's unfinished step or the ground under an edit, so the order of the show() calls is part
 * of each test. Positions are read in pixels, 16 to a cell.
 */
#include "online/gen2/world/OnlineWorld.h"

#include "Samples.h"
#include "support/Gen2WorldTest.h"
#include "support/Raised.h"
#include "world/gen2/People.h"

namespace kirvane::gen2::wire {
namespace {

// On a map of its own, with a sign-painter who stands and a guard who walks.
class OnlineMap : public Gen2WorldTest {
 protected:
  OnlineMap() {
    // Each character is one cell, so the yard is six by four with water at x 2 to 3 and y 2 to 3.
    // An objectEvent counts these objects from one: 1 stands at 1,0 and 2 at 3,1.
    addMap("YARD", {"......", "......", "..~~..", "..~~.."},
           "objects = {{x = 1, y = 0, sprite = 'SPRITE_BOY'}, {x = 3, y = 1, sprite = 'SPRITE_BOY'}}");
    addMap("HALL", {"....", "...."});
    now.zone = now.field.mapId = "YARD";
    now.players = {{.playerId = 7, .zoneId = "YARD", .cell = {2, 1}},
                   {.playerId = 8, .zoneId = "YARD", .cell = {4, 0}}};
    now.staticObjects = {{.objectId = "YARD_obj_1", .cell = {1, 0}, .facing = Direction::right, .objectEvent = 1}};
  }
  void show(double tick = 10) { shown.show(now, {.self = 7, .renderTick = tick}); }
  // Lists pixels in the world's own order: the player first, then objects, then other players. The
  // player at 2,1 reads "32,16", and a space follows each entry, the last one too.
  std::string seen() {
    std::string all;
    for (const Npc& npc : world->entities()) all += npc.get("px"_n).shown() + "," + npc.get("py"_n).shown() + " ";
    return all;
  }
  Snapshot now;
  // The world has to exist before OnlineWorld can refer to it, so it is made and stored within
  // this initialiser. `world` belongs to the base class and is therefore ready to be assigned.
  OnlineWorld shown{*(world = std::make_unique<World>(game))};
};

TEST_F(OnlineMap, ShowsWhomTheServerNamesWhereItSays) {
  show();
  EXPECT_EQ(world->map().id(), "YARD");
  EXPECT_EQ(seen(), "32,16 16,0 64,0 ");

  now.players[1].movement = {.fromZoneId = "YARD",
                             .toZoneId = "YARD",
                             .from = {4, 0},
                             .to = {5, 0},
                             .facing = Direction::right,
                             .startTick = 10,
                             .endTick = 26};
  // Tick 18 is 8 of the 16 ticks from 10 to 26, so player 8 is halfway between 64 and 80. The cell
  // still says {4, 0}; the movement decides.
  show(18);
  EXPECT_EQ(seen(), "32,16 16,0 72,0 ");
  EXPECT_TRUE(Npc(world->npcs().at(2)).midStride());
  show(26);
  EXPECT_EQ(seen(), "32,16 16,0 80,0 ");

  now.players.pop_back();
  now.staticObjects.clear();
  show(27);
  EXPECT_EQ(seen(), "32,16 ");
}

TEST_F(OnlineMap, AWalkerFinishesTheStepThatTheServerHasSeenTheEndOf) {
  now.staticObjects.clear();
  now.players.pop_back();
  MovingObject guard{.objectId = "YARD_obj_2", .home = {3, 1}, .cell = {3, 1}, .radius = 1, .objectEvent = 2};
  guard.facing = Direction::right;
  guard.movement = {{3, 1}, {4, 1}, Direction::right, 10, 26};
  now.movingObjects = {guard};
  // 4 of 16 ticks are gone, a quarter of the way: 48 + 4 = 52.
  show(14);
  EXPECT_EQ(seen(), "32,16 52,16 ");
  // The server is done with the step, but the picture is only at tick 18. The remembered step goes
  // on, through 56 to 64 at tick 26, instead of jumping to its end.
  now.movingObjects[0].cell = {4, 1};
  now.movingObjects[0].movement.reset();
  show(18);
  EXPECT_EQ(seen(), "32,16 56,16 ");
  show(26);
  EXPECT_EQ(seen(), "32,16 64,16 ");
  // This cell isn't where the remembered step ends, so the guard is put there at once, although
  // tick 18 lies within that step.
  now.movingObjects[0].cell = {3, 1};
  show(18);
  EXPECT_EQ(seen(), "32,16 48,16 ");
}

TEST_F(OnlineMap, PeopleOfTheStoryLookWhereTheyAlwaysDo) {
  now.staticObjects.clear();
  now.field.objects = {
      {.objectId = "YARD_obj_2", .kind = FieldObject::Kind::storyNpc, .cell = {3, 1}, .objectEvent = 2}};
  show();
  for (const auto& [movement, facing] : {std::pair("PACE_LEFT_RIGHT", Direction::left),
                                         {"TURN_RIGHTWARDS", Direction::right},
                                         {"FACE_UP", Direction::up},
                                         {"WANDER", Direction::down}}) {
    const Npc person(world->npcs().at(1));
    // A field object brings no facing of its own, so it comes from the movement type in the map's
    // definition. That is changed in place here, and the next show() has to read it again.
    person.def().set("movement"_n, numberNamed(MOVEMENT_TYPES, movement));
    show();
    EXPECT_EQ(person.facing(), facing) << movement;
  }
}

TEST_F(OnlineMap, NobodyIsThereWhomTheServerDoesNotName) {
  now.players.pop_back();
  now.staticObjects.clear();
  show();
  EXPECT_EQ(seen(), "32,16 ");
}

TEST_F(OnlineMap, UndoesWhatIsNoLongerDoneToTheGround) {
  show();
  const int before = world->map().blockAt(0, 0);
  // One more than the block that is there, so the edit is sure to differ from what has to come
  // back later.
  now.field.blockEdits = {{.fieldId = "cut", .block = {0, 0}, .replacement = before + 1}};
  now.field.travelMode = TravelMode::surf;
  show();
  EXPECT_EQ(world->map().blockAt(0, 0), before + 1);
  EXPECT_TRUE(world->isSurfing());
  now.field.blockEdits.clear();
  now.field.travelMode = TravelMode::walk;
  show();
  EXPECT_EQ(world->map().blockAt(0, 0), before);
  EXPECT_FALSE(world->isSurfing());
}

TEST_F(OnlineMap, RefusesWhatThisCartridgeLacks) {
  now.players[0].cell = {60, 1};
  EXPECT_EQ(raised([&] { show(); }), "Quenvik Gen 2 player stands outside the map.");
  // Each fault is mended before the next is made, since only the first failure raised is seen.
  now.players[0].cell = {2, 1};
  now.field.blockEdits = {{.fieldId = "cut", .block = {9, 9}, .replacement = 1}};
  EXPECT_EQ(raised([&] { show(); }), "Quenvik Gen 2 block edit lies outside the map.");
  now.field.blockEdits.clear();
  now.staticObjects[0].objectEvent = 9;
  EXPECT_EQ(raised([&] { show(); }), "Quenvik Gen 2 object is unknown to this cartridge.");
  // The object above is still wrong, yet the map's failure is the one told: the zone is looked up
  // before the objects.
  now.zone = "NOWHERE";
  EXPECT_EQ(raised([&] { show(); }), "unknown map 'NOWHERE'");
}

TEST_F(OnlineMap, ThePlayerLeadsOnOverPlainGroundWhereNobodyIs) {
  // Brings up the map and its people, against which the steps below are judged.
  show();
  const auto can = [&](Cell from, Direction direction) { return shown.canPresentStep(now, 7, from, direction); };
  EXPECT_TRUE(can({2, 1}, Direction::right));
  EXPECT_FALSE(can({2, 1}, Direction::down));  // water
  EXPECT_FALSE(can({0, 1}, Direction::left));  // off the map
  EXPECT_FALSE(can({1, 1}, Direction::up));    // somebody stands there
  now.players[1].movement = {.to = {4, 1}};
  EXPECT_FALSE(can({3, 1}, Direction::right));  // or comes
  // A pose overrules the server's cell for the own player: 2.5 cells are 40 pixels, where {2, 1}
  // would give 32.
  shown.show(now, {.self = 7, .renderTick = 10, .pose = MovementPresentation::Pose{2.5, 1, Direction::right, true, 0}});
  EXPECT_EQ(seen().substr(0, 5), "40,16");
  EXPECT_EQ(world->player().facing(), Direction::right);
}

TEST_F(OnlineMap, ATownHasItsPlayersTheirFollowersAndALegendaryInSight) {
  // Every follower gets the same picture, whatever its species.
  wrap("online.follower_sprite",
       "function() return {image = 'assets/generated/sprites/boy.png', frames = 6, walker = true} end");
  now.zone = now.field.mapId = "FERNWICK_TOWN";
  now.staticObjects.clear();
  now.players = {{.playerId = 7, .zoneId = now.zone, .cell = {10, 9}},
                 {.playerId = 8, .zoneId = now.zone, .cell = {12, 8}, .facing = Direction::left},
                 {.playerId = 9, .zoneId = now.zone, .cell = {8, 8}, .travelMode = TravelMode::bike}};
  now.followers = {
      {.playerId = 7, .speciesId = 152}, {.playerId = 8, .speciesId = 155}, {.playerId = 9, .speciesId = 158}};
  now.legendaryEvents = {{.eventId = "one", .speciesId = 250, .cell = {11, 11}}};
  show();
  picture();
  // Players 8 and 9, the followers of 7 and 8, and the legendary make five. The own player isn't
  // counted among the npcs.
  EXPECT_EQ(world->npcs().length(), 5) << "nobody follows a bicycle";
  for (const Npc& npc : world->npcs()) EXPECT_FALSE(npc.get("sprite"_n).absent()) << npc.id() << " was not drawn";
  now.legendaryEvents.clear();
  now.followers.clear();
  show(30);
  EXPECT_EQ(world->npcs().length(), 2);
}

TEST_F(OnlineMap, WhateverPassesTheChecksIsShownOrRefused) {
  int frames = 0;
  const Table sound = changed(SNAPSHOT,
                              "field.block_edits.1.field_id='cut:001:001';field.block_edits.1.block_x=1;"
                              "field.block_edits.1.block_y=1");
  expectToSurviveDamage(Json::encode(sound), [&](const Table& message) {
    // A fresh protocol for each message, so none is refused because of an earlier one. `shown` is
    // shared, so each picture also has to cope with what the last one left behind.
    Protocol protocol;
    protocol.acceptSnapshot(message, 7);
    shown.show(*protocol.snapshot(), {.self = 7, .renderTick = 10});
    shown.step();
    picture();
    frames++;
  });
  // A refused message never reaches the count. Without this floor the test would pass even if
  // everything were refused before it was drawn.
  EXPECT_GT(frames, 20);
}

}  // namespace
}  // namespace kirvane::gen2::wire
