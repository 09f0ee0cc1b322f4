// The overworld while a game server leads it.
#include <gmock/gmock.h>

#include "script/MapScripts.h"
#include "support/Practice.h"
#include "support/TestSession.h"
#include "support/TestWorld.h"
#include "ui/Screens.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

// Plays the server's side of a session and counts what the world asks of it. Captured goes up with
// each request for the buttons, and held only if right is down at that moment.
struct Server : TestSession {
  using TestSession::TestSession;
  void captureOverworldInput(const Input& input) override {
    captured++;
    if (input.isDown(Button::right)) held++;
  }
  // Answers for one talk alone, written as map and text joined by a colon, for example
  // "TOWN:TEXT_OFFER". For others it returns an empty Talk, which leaves the world to decide by
  // itself.
  Talk talk(const std::string& mapId, const std::string& text) const override {
    return mapId + ":" + text == servers ? Talk{true, line} : Talk{};
  }
  int captured = 0, held = 0;
  std::string servers, line;
};

struct OnlineWorldTest : testing::Test, TestWorld {
  // The session takes this world by reference. TestWorld is a base and so is built before this
  // member.
  Server server{*this};
  // Passed with each online entry, to mark that the server placed the player there.
  const Table arrival = Table::make({{"via"_n, Arrival::BY_SERVER}, {"checkpoint"_n, true}});

  void enterOnline(const std::string& mapId, Cell cell, Direction facing = Direction::down) {
    enter(mapId, cell, facing, arrival);
  }
  // The line with which A is answered at once.
  std::string answer() {
    press(Button::a);
    const auto* box = objectOf<TextBox>(stack().top());
    // Takes the first line of the first page before read() closes the box. If something other than
    // a text box is on top, the answer is empty.
    const std::string line = box ? box->face().table("pages"_n).table(1).get(1).text() : "";
    read();
    return line;
  }
};

TEST_F(OnlineWorldTest, MakesNoStepOfItsOwnAndAsksForTheButtonsWhileThePlayerIsFree) {
  addObject("TOWN", "x = 2, y = 3, movement = 'WALK', range = 'ANY_DIR'");
  addScripts("TOWN", "onStep = function() tell('step') end");
  enterOnline("TOWN", {4, 3}, Direction::up);
  // The door at 4,2 is right above the player. Offline, a step up would go through it, but here
  // the player must still stand on 4,3 after 2000 frames, and the wanderer must still be on column
  // 2.
  hold(Button::up);  // into a door
  step(2000);
  EXPECT_EQ(where(), "TOWN 4,3 up");
  // One request per frame, no more and no fewer.
  EXPECT_EQ(server.captured, 2000);
  EXPECT_EQ(world.npcs().table(1).get("cellX"_n).integer(), 2);
  release(Button::up);
  press(Button::start);
  EXPECT_EQ(stack().count(), 2);
  // The start menu now lies on top of the world. Buttons pressed in it belong to the menu, so
  // right must not reach the server.
  hold(Button::right);
  step(5);
  EXPECT_EQ(server.held, 0);
  EXPECT_EQ(told(), "");
}

// The entry hook itself runs, and its block change stays. The scripts it queues or starts are
// dropped: after 20 frames the five frames of waiting would be over and a box would hold the
// world, yet it is idle.
TEST_F(OnlineWorldTest, AnEntryRunsItsScriptWithoutTheScenes) {
  addScripts("TOWN", R"(onEnter = function(game, ow, from)
    tell('from ' .. tostring(from))
    ow:replaceBlock(0, 0, 3)
    ow:queueScript({{'show_text', 'Queued!'}})
    ow.runner:run({{'wait', 5}, {'show_text', 'Run!'}})
  end)");
  enterOnline("TOWN", {4, 3});
  step(20);
  EXPECT_TRUE(isIdle());
  EXPECT_EQ(world.map().tiles().blockAt(0, 0), 3);
  // Reloading runs the hook once more. This time it is told that it comes from TOWN, where the
  // first entry had nothing to come from.
  world.serversMap().reloadInPlace();
  EXPECT_EQ(told(), "from nil from TOWN");
  EXPECT_EQ(save().table("visited"_n).get("TOWN"_n).truthy(), false);  // what was visited is the server's to say
}

TEST_F(OnlineWorldTest, ThePlayerHearsWhatIsOnlyToldAndTheServerAnswersTheRest) {
  // Puts a bare table in place of the online shop. It keeps its first argument as stock, so the
  // tests can read what the shop was opened with.
  Screens::provide("OnlineShopMenu", [](Game&, const Values& given) {
    const Table screen = Table::make({{"stock"_n, given[0]}});
    return screen;
  });
  lua(R"(local texts = game.data.text_pointers.TOWN
         game.data.text = {Hello = 'Hello!', Goods = 'Goods!'}
         texts.TEXT_TOLD, texts.TEXT_NURSE, texts.TEXT_MART = {text = 'Hello'}, {nurse = true}, {mart = {'POTION'}})");
  // Four kinds of talk: rows that merely turn and speak, rows that also set a flag, a function,
  // and a function that onlineTalks lists. Only the first and the last may play without the
  // server.
  addScripts("TOWN", R"(talk = {TEXT_ROWS = {{'face_player'}, {'show_text', 'Rows!'}},
                                TEXT_GIFT = {{'show_text', 'Gift!'}, {'set_flag', 'GIVEN'}},
                                TEXT_SCENE = function(game, ow, npc, done) tell('scene') done() end,
                                TEXT_SHOWN = function(game, ow, npc, done) tell('shown') done() end},
                        onlineTalks = {'TEXT_SHOWN'})");
  addObject("TOWN", "x = 4, y = 4");
  struct Case {
    const char *text, *line, *told;
  };
  // In each case line is what the player reads and told is what a script function reported. A gift
  // stays silent as a whole, because speaking its first row and leaving out the flag would show
  // half a talk.
  for (const Case& c : {Case{"TEXT_TOLD", "Hello!", ""}, Case{"TEXT_ROWS", "Rows!", ""}, Case{"TEXT_GIFT", "", ""},
                        Case{"TEXT_SCENE", "", ""}, Case{"TEXT_SHOWN", "", "shown"}, Case{"TEXT_NURSE", "", ""},
                        Case{"TEXT_OFFER", "Later.", ""}}) {
    // The object's text is changed before the map is entered, so that the character is built with
    // it.
    lua(std::string("game.data.maps.TOWN.objects[1].text = '") + c.text + "'");
    // The server offers an answer to this one talk throughout, so just the last case gets
    // "Later.".
    server.servers = "TOWN:TEXT_OFFER";
    server.line = "Later.";
    enterOnline("TOWN", {4, 3});
    EXPECT_EQ(answer(), c.line) << c.text;
    EXPECT_EQ(told(), c.told) << c.text;
  }
  addScripts("TOWN", R"(talk = {TEXT_ERRAND = {{'check_flag', 'EVENT_PARCEL_DELIVERED'}, {'jump_if_true', 'shop'},
    {'show_text', 'Take this!'}, {'give_item', 'PARCEL'}, {'label', 'shop'}, {'open_mart', 'TEXT_ERRAND'}}})");
  lua("game.data.text_pointers.TOWN.TEXT_ERRAND = game.data.text_pointers.TOWN.TEXT_MART");
  // The errand reaches its shop by a jump over the gift. With the flag set, the path from check to
  // label does nothing but open the shop, so it opens with POTION. Without the flag the path would
  // give an item, so nothing opens.
  for (const auto& [text, done, opens] :
       {std::tuple{"TEXT_MART", false, true}, {"TEXT_ERRAND", false, false}, {"TEXT_ERRAND", true, true}}) {
    lua(std::string("game.data.maps.TOWN.objects[1].text = '") + text + "'");
    save().ensure("flags"_n).set("EVENT_PARCEL_DELIVERED"_n, done);
    enterOnline("TOWN", {4, 3});
    press(Button::a);
    EXPECT_EQ(stack().top().table("stock"_n).get(1).text(), opens ? "POTION" : "") << text;
  }
}

// Being listed in onlineTalks goes with the script that lists it. When a mod puts its own function
// under the same name, the function no longer counts as mere presentation. A talk with no rows
// does.
TEST_F(OnlineWorldTest, AModsTalkInPlaceOfOursIsNotTrusted) {
  addScripts("TOWN", "talk = {TEXT_SHOWN = function() end}, onlineTalks = {'TEXT_SHOWN'}");
  EXPECT_TRUE(MapScripts::talkIsOnlinePresentationOnly(data(), "TOWN", "TEXT_SHOWN"));
  lua("game.data.map_scripts = {TOWN = {{talk = {TEXT_SHOWN = function() end}}, owners = {{modId = 'mod'}}}}");
  EXPECT_FALSE(MapScripts::talkIsOnlinePresentationOnly(data(), "TOWN", "TEXT_SHOWN"));
  EXPECT_TRUE(MapScripts::isOnlinePresentationOnly(Table::make()));
}

TEST_F(OnlineWorldTest, TheMapIsAsTheServerHasIt) {
  // Blocks are two cells wide and high, so the tree at cell 1,1 stands in block 0,0, and felling
  // it writes block 3 there. The felling at 4,4 finds no tree and must be passed over.
  lua("game.data.field.trees = {OVERWORLD = {{block = game.data.maps.TOWN.blocks[1], x = 1, y = 1, felled = 3}}}");
  addObject("TOWN", "name = 'STONE', x = 2, y = 3");
  addObject("TOWN", "name = 'GIRL', x = 5, y = 6, hidden = true");
  addObject("TOWN", "name = 'LEGEND', x = 6, y = 6, kirvane = 'ORRERON'");
  enterOnline("TOWN", {4, 3});
  ServersMap& map = world.serversMap();
  map.applyAuthoritativeCut({1, 1}, false);
  map.applyAuthoritativeCut({4, 4}, false);  // no tree
  EXPECT_EQ(world.map().tiles().blockAt(0, 0), 3);

  const Entity stone = world.npcByIndex(1);
  // A boulder that belongs to another map is ignored. The stone slides down at half a pixel a
  // frame: 8 frames bring it 4 pixels past row 3, and 60 more are plenty for the rest of the cell.
  map.applyAuthoritativeBoulders({{{2, 4}, "TOWN_obj_1"}, {{1, 1}, "ROUTE_obj_9"}}, true);
  step(8);
  EXPECT_EQ(stone.py(), 3 * 16 + 4);
  step(60);
  EXPECT_EQ(stone.cell(), (Cell{2, 4}));
  // The third value says whether the boulder is still there. When it is false, the stone leaves
  // the map.
  map.applyAuthoritativeBoulders({{{2, 4}, "TOWN_obj_1", false}}, true);
  EXPECT_TRUE(world.npcByIndex(1).absent());

  // The toggle has to be in the save first, since the call names the object but not whether it is
  // to be shown.
  save().ensure("objectToggles"_n).ensure("TOWN"_n).set("GIRL"_n, true);
  map.applyAuthoritativeStoryObject("TOWN_obj_2");
  EXPECT_FALSE(world.npcByIndex(2).absent());

  // Hides the legendary that the map itself defines, but not one of the same kind added at run
  // time. That one comes fourth, after the map's three objects, and outlasts both a second hiding
  // and a reload until its owner removes it.
  map.hideAuthorityStaticLegendaries({"ORRERON"});
  EXPECT_TRUE(world.npcByIndex(3).absent());
  const std::string id =
      map.addRuntimeObject("TOWN", Table(lua("return {x = 6, y = 6, kirvane = 'ORRERON'}")), "owner");
  map.hideAuthorityStaticLegendaries({"ORRERON"});
  map.reloadInPlace();
  EXPECT_FALSE(world.npcByIndex(4).absent());
  map.removeRuntimeObject(id, "owner");
  EXPECT_TRUE(world.npcByIndex(4).absent());
}

TEST_F(OnlineWorldTest, SharedFlagsMoveWhatHangsOnThem) {
  lua("game.data.field.wavrel = {ROUTE = {holes = {{x = 1, y = 1, flag = 'PLUGGED', toMap = 'TOWN', object = "
      "'STONE'}}}}");
  addObject("TOWN", "name = 'STONE', x = 2, y = 3, hidden = true");
  addScripts("TOWN", "onEnter = function(game) tell(game.save.flags.PLUGGED) end");
  enterOnline("TOWN", {4, 3});
  // The first call sets the flag, brings out the hidden stone that the hole names and runs the
  // entry hook again. The second changes nothing, so the hook isn't run a third time.
  world.serversMap().applyAuthoritativeFieldStory({{"PLUGGED", true}});
  world.serversMap().applyAuthoritativeFieldStory({{"PLUGGED", true}});
  EXPECT_EQ(told(), "nil true");
  EXPECT_FALSE(world.npcByIndex(1).absent());
}

}  // namespace
}  // namespace kirvane
