/*
 * Checks how snapshots from the server reach the running game: the map that is loaded, the drawn
 * position of the player, the other players, cut trees, boulders and legendary events. Messages
 * only change the client's snapshot; the world follows on the next step of the game, so nearly
 * every test tells a message, steps, and then looks. The fixture numbers the ticks, and each delta
 * builds on the tick before it, so messages must be told in the order in which they are made.
 */
#include "OnlineGame.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "core/Data.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {
namespace {

// The player stands at 5, 6 in WISKET_TOWN. A server answers by hand, as late as the test has it.
struct WorldSyncTest : OnlineGame {
  Tick tick = 100;
  Entity player() { return game.world.player(); }
  // A cell is 16 pixels wide, so 0 means column 5, 16 column 6 and 32 column 7.
  double across() { return player().px() - 5 * 16; }  // in pixels, from where the test begins
  std::string delta(std::string_view changes) {
    // The old tick becomes the baseline and the raised one the tick of the message: the first
    // delta has base 100 and tick 101.
    const Tick before = tick++;
    return tell(formatText("{'type':'snapshot_delta','server_tick':%d,'base_tick':%d,'route_epoch':1}", tick, before),
                changes);
  }
  // The server has consumed all input, and lets the player walk from one cell of row 6 to the next.
  std::string approve(int fromX) {
    // The mask 98 is 64+32+2: movement, acknowledgement and x. Arguments are worked out before
    // delta raises the tick, so tick + 1 is the tick of the message itself and the step lasts four
    // ticks. While it lasts, x still names the cell the player comes from.
    return delta(formatText("player_updates=[[1,98,0,%d,%d,[%d,%d,%d,6,%d,6,0]]]", fromX, client.input().sent().seq,
                            tick + 1, tick + 5, fromX, fromX + 1));
  }
  // A full snapshot needs no baseline tick, and what the changes do not name, such as cut cells,
  // is absent from it.
  std::string snapshot(std::string_view zone, std::string_view changes) {
    return tell(formatText("{'type':'snapshot','world':'w','zone':'%s','shard':'s','route_epoch':1,'server_tick':%d,"
                           "'players':[{'player_id':1,'ack_seq':0,'x':5,'y':6,'facing':'down','mode':'world'}]}",
                           zone, ++tick),
                changes);
  }
  // Blocks are two cells wide and high, so the cell 4,24 lies in block 2,12.
  int blockAt(Cell cell) { return *game.world.map().tiles().blockAt(cell.x / 2, cell.y / 2); }
  std::string topLine() {
    const auto* box = objectOf<TextBox>(game.stack().top());
    return box ? box->face().table("pages"_n).table(1).get(1).text() : "";
  }
};

TEST_F(WorldSyncTest, ThePlayerSetsOutAtOnceAndNeverLeadsByMoreThanACell) {
  step();
  game.hold(Button::right);
  step(2);
  EXPECT_GT(across(), 0);
  // Only the drawing has set out; the cell stays the one that the server last confirmed.
  EXPECT_EQ(player().cell(), (Cell{5, 6}));
  EXPECT_THAT(sent(), testing::HasSubstr(R"("direction":"right")"));
  step(40);  // the answer is held back
  // Forty steps would be enough for more, but without an answer the lead ends at exactly one cell.
  EXPECT_EQ(across(), 16);
  ASSERT_EQ(approve(5), "");
  step(60);
  // The approved step and one more cell ahead of it. The server has still confirmed only column 5,
  // as the next check shows.
  EXPECT_EQ(across(), 32);
  EXPECT_EQ(game.where(), "WISKET_TOWN 5,6 right");
  ASSERT_EQ(approve(6), "");
  step(4);
  // The second approval must take over from where the player is drawn, without a jump back.
  EXPECT_GT(across(), 31);
}

TEST_F(WorldSyncTest, ARefusedStepLeadsBack) {
  step();
  game.hold(Button::right);
  step(8);
  EXPECT_GT(across(), 8);
  // The mask 32 acknowledges the input but brings no movement, which means that the server has
  // consumed it and let nobody walk. The drawn lead is then given up within one step.
  ASSERT_EQ(delta(formatText("player_updates=[[1,32,0,%d]]", client.input().sent().seq)), "");
  step();
  EXPECT_EQ(across(), 0);
}

TEST_F(WorldSyncTest, NobodyIsDrawnAheadOntoAWarpOrIntoSomeoneElse) {
  // Player 2 stands at 7,6 but is walking to 6,6, so the cell right of the player counts as taken
  // before anyone has arrived. The way up leads onto a warp.
  ASSERT_EQ(delta("added_players=[{'player_id':2,'x':7,'y':6,'facing':'up','mode':'world','movement':"
                  "{'start_tick':100,'end_tick':104,'from_x':7,'from_y':6,'to_x':6,'to_y':6}}]"),
            "");
  step();
  for (const Button way : {Button::up, Button::right}) {
    game.hold(way);
    step(6);
    EXPECT_EQ(player().py(), 6 * 16);
    EXPECT_EQ(across(), 0);
    game.release(way);
    step();
  }
}

TEST_F(WorldSyncTest, OthersComeWalkAndGo) {
  ASSERT_EQ(
      delta("added_players=[{'player_id':2,'x':7,'y':9,'facing':'up','mode':'world','player_name':'ANN','movement':"
            "{'start_tick':101,'end_tick':105,'from_x':7,'from_y':9,'to_x':7,'to_y':8}}]"),
      "");
  step(6);
  auto others = OnlineOverworld::of(game)->drawPlayers();
  ASSERT_EQ(others.size(), 1u);
  EXPECT_EQ(others[0].get("onlineName"_n).text(), "ANN");
  // Already above its starting row, as it walks from row 9 to row 8.
  EXPECT_LT(Entity(others[0]).py(), 9 * 16);
  // Other players are drawn apart from the map's own characters, so none is found at the cell.
  EXPECT_TRUE(game.world.npcAtCell({7, 9}).absent());
  ASSERT_EQ(delta("removed_player_ids=[2]"), "");
  step();
  EXPECT_TRUE(OnlineOverworld::of(game)->drawPlayers().empty());
}

TEST_F(WorldSyncTest, TwoMovesInOneUpdateLeaveThePlayerFree) {
  // A fence for 5,6 in WISKET_TOWN, waiting for anything newer than tick 100. Two messages follow
  // before the single step, and the later one is already in another map; the fence must fall all
  // the same, or the player would stay held.
  client.fence().location = {.zone = "WISKET_TOWN", .beforeZone = "WISKET_TOWN", .cell = {5, 6}, .baselineTick = tick};
  ASSERT_EQ(delta(""), "");
  ASSERT_EQ(snapshot("OXAS_HOUSE", "players.1.x=3; players.1.y=4"), "");
  step();
  EXPECT_FALSE(client.fence().location);
  EXPECT_EQ(game.world.map().id(), "OXAS_HOUSE");
}

TEST_F(WorldSyncTest, WhatHoldsForAllIsThereAfterEveryLoadOfTheMap) {
  constexpr Cell TREE{4, 24};
  constexpr auto CUT =
      "players.1.x=12; players.1.y=20; cut_cells=[{'x':4,'y':24}]; "
      "boulders=[{'object_id':'SORVALE_CITY_obj_1','x':13,'y':20,'visible':true}]";
  // An ASSERT that fails in here leaves only this lambda, not the test.
  const auto go = [&](const char* zone, const char* changes) {
    ASSERT_EQ(snapshot(zone, changes), "");
    step();
    ASSERT_EQ(game.world.map().id(), zone);
  };
  go("SORVALE_CITY", "players.1.x=12; players.1.y=20");
  const int tree = blockAt(TREE);
  go("SORVALE_CITY", CUT);
  const int stump = blockAt(TREE);
  EXPECT_NE(stump, tree);
  // Loading the map again brings back its original blocks and characters, so the cut cell and the
  // moved boulder have to be put in place once more.
  client.world().reloadInPlace();
  EXPECT_EQ(blockAt(TREE), stump);
  EXPECT_EQ(game.world.npcByIndex(1).cell(), (Cell{13, 20}));
  go("OXAS_HOUSE", "players.1.x=3; players.1.y=4");
  go("SORVALE_CITY", CUT);
  EXPECT_EQ(blockAt(TREE), stump);
  go("OXAS_HOUSE", "players.1.x=3; players.1.y=4");
  // This snapshot names no cut cells, so the tree must be back: the cut may not have stayed in the
  // map data.
  go("SORVALE_CITY", "players.1.x=12; players.1.y=20");
  EXPECT_EQ(blockAt(TREE), tree);
}

TEST_F(WorldSyncTest, ADoorLeadsThroughTheDarkAndASeamDoesNot) {
  step();
  const auto isFading = [&] { return game.world.face().get("arrivalFade"_n).integer() > 0; };
  ASSERT_EQ(snapshot("CRESS_LANE", "players.1.x=10; players.1.y=25"), "");
  step();
  EXPECT_EQ(game.where(), "CRESS_LANE 10,25 down");
  EXPECT_FALSE(isFading());
  ASSERT_EQ(snapshot("OXAS_HOUSE", "players.1.x=3; players.1.y=4"), "");
  step();
  EXPECT_TRUE(isFading());
  // The fade has to run down even while another screen lies on top, or it would still be there
  // when the world is seen again.
  game.stack().push(Table::make());  // the picture lives on under other screens
  step(30);
  EXPECT_FALSE(isFading());
}

TEST_F(WorldSyncTest, ALegendAppearsAndIsAnnouncedOnce) {
  const std::string event =
      "legendary_events=[{'event_id':@,'legendary_key':'ORRERON','species_id':150,'level':70,'spawn_zone_id':"
      "'WISKET_TOWN','x':7,'y':9,'spawned_tick':5,'expires_tick':900,'exclusive':true,'visible_on_map':true}]";
  ASSERT_EQ(delta(event), "");
  step();
  EXPECT_EQ(game.world.npcAtCell({7, 9}).def().get("kirvane"_n).text(), "ORRERON");
  EXPECT_THAT(topLine(), testing::HasSubstr("appeared"));
  game.read();
  ASSERT_EQ(delta("legendary_events=[]"), "");
  step();
  EXPECT_TRUE(game.world.npcAtCell({7, 9}).absent());
  ASSERT_EQ(delta(event), "");
  step();
  // It is the same event as before, so its return puts it on the map again without a second
  // message.
  EXPECT_EQ(topLine(), "");

  client.close();  // an offline game has the same maps
  const Table objects = Data(game.data()).maps().table("WISKET_TOWN"_n).table("objects"_n);
  // Characters put there for an event carry an owner; none may be left in the map data that an
  // offline game would read.
  for (const Table& object : recordsOf(objects)) EXPECT_TRUE(object.get("owner"_n).absent());
}

TEST_F(WorldSyncTest, NoMapHasLegendsOfItsOwn) {
  // Tried with and without story flags, since the flags sent by the server must not bring the
  // map's own character back either.
  for (const char* story : {"", "; field_story_flags={'EVENT_A':true}"}) {
    ASSERT_EQ(snapshot("MERROW_CAVE_B1F", "players.1.x=3; players.1.y=9" + std::string(story)), "");
    step();
    ASSERT_EQ(game.world.map().id(), "MERROW_CAVE_B1F");
    EXPECT_TRUE(game.world.npcAtCell({8, 3}).absent());
  }
}

TEST_F(WorldSyncTest, WhoeverStandsBeyondTheMapHarmsNothing) {
  // The protocol accepts all of these positions, so the world itself has to cope with players,
  // cells, boulders and events off the map and with half a cell. The buttons then make it look at
  // the cells around the player.
  for (const char* x : {"-65535", "65535", "0.5"}) {
    ASSERT_EQ(snapshot("WISKET_TOWN",
                       std::string("players.1.x=") + x +
                           "; players.2={'player_id':2,'x':-9,'y':65535,'facing':'up','mode':'world'};"
                           "cut_cells=[{'x':65535,'y':65535}]; boulders=[{'object_id':'WISKET_TOWN_obj_1','x':65535,"
                           "'y':0,'visible':true}]; legendary_events=[{'event_id':@,'legendary_key':'NOBODY',"
                           "'species_id':150,'level':70,'spawn_zone_id':'WISKET_TOWN','x':65535,'y':9,'spawned_tick':5,"
                           "'expires_tick':900,'exclusive':true,'visible_on_map':true}]"),
              "");
    for (const Button button : {Button::left, Button::right, Button::a}) {
      game.hold(button);
      step(20);
      game.release(button);
    }
    EXPECT_FALSE(client.isFailed()) << client.error();
  }
}

TEST_F(WorldSyncTest, WhatADeltaGivesAndTakesAwayAtOnceIsGone) {
  EXPECT_EQ(delta("unset_fields=['safari']; safari={'type':'safari_state','active':false,'balls_remaining':0,"
                  "'steps_remaining':0}"),
            "");
  // Unsetting wins over a value in the same delta. For a field of a player the same conflict is
  // refused instead.
  EXPECT_FALSE(client.snapshot()->safari);
}

TEST_F(WorldSyncTest, WhatDoesNotFitTheMapsEndsTheSession) {
  struct Case {
    const char *zone, *changes, *failure;
  };
  for (const Case& c :
       {Case{"NOWHERE", "", "authority snapshot references an unavailable local map"},
        Case{"OXAS_HOUSE", "players.1.x=900", "authority snapshot references an unavailable local map"},
        Case{"WISKET_TOWN", "players.1.zone_id='OXAS_HOUSE'", "local player zone differs from authority snapshot"}}) {
    ASSERT_EQ(snapshot(c.zone, c.changes), "");
    // The message itself is accepted; the failure comes only when the world is brought in line
    // with it. Column 900 ends the session because OXAS_HOUSE would have to be entered there,
    // while the test of positions beyond the map stays in the town where it began.
    EXPECT_EQ(raised([&] { client.world().syncWorld(); }), c.failure) << c.zone;
  }
}

}  // namespace
}  // namespace kirvane::online
