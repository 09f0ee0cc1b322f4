/*
 * Checks how the player gets from one map to another, through doors, stairs and mats or by a call
 * to startWarpTo() and setMap(), and what runs on the way. Walking or a call begins a warp,
 * settle() lets it finish, and where() tells the arrival. Scripts and events report through
 * tell(), and told() hands their words over and empties the list, so its text shows their order
 * since it was last asked.
 */
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

struct WarpsTest : testing::Test, TestWorld {};

TEST_F(WarpsTest, DoorsAndStairsFireWhenSteppedOnAndMatsAgainstTheEdge) {
  enter("TOWN", {4, 3}, Direction::up);
  press(Button::up);
  // 15 steps finish the walk that the press began, and the warp takes the other 32.
  EXPECT_EQ(settle(), 15 + 32);
  // Each row goes on where the last one ended. Stairs fire when stepped on, so "ul" on them does
  // nothing and "rl", off and on again, leads down; the mat at 3,5 fires when down is pushed
  // against the edge.
  for (auto [ways, expected] : {std::pair{"", "HOUSE 2,5 up"},
                                {"r", "HOUSE 3,5 right"},
                                {"rruuuuu", "ATTIC 0,0 up"},
                                {"ul", "ATTIC 0,0 left"},
                                {"rl", "HOUSE 5,0 left"},
                                {"ddddddll", "HOUSE 3,5 left"},
                                {"d", "TOWN 4,3 down"},
                                {"ud", "TOWN 4,3 down"}}) {
    walk(ways);
    ASSERT_EQ(where(), expected);
  }
  EXPECT_TRUE(lua("local o = game.save.lastOutdoor return o.id == 'TOWN' and o.x == 4 and o.y == 2").isTrue());
  EXPECT_TRUE(lua("return game.save.visited.TOWN and not game.save.visited.HOUSE").isTrue());
}

TEST_F(WarpsTest, ADirectionHeldThroughAWarpDoesNotFireTheMatItLandsOn) {
  enter("TOWN", {6, 3});
  world.rememberOutdoor("ROUTE", {1, 1});
  hold(Button::down);
  step();
  world.startWarpTo("HOUSE", {2, 5});
  step(100);
  EXPECT_EQ(where(), "HOUSE 2,5 down");
  release(Button::down);
  // The world sees one step without the button, so that the next down counts as a new press.
  step();
  walk("d");
  EXPECT_EQ(where(), "ROUTE 1,1 down");
}

TEST_F(WarpsTest, AStepHookThatTakesTheStepKeepsTheDoorShutAndOneThatFailsDoesNot) {
  // While locked is true the script returns true and so takes the step; once it is false, the "or"
  // goes on to error().
  addScripts("TOWN", "onStep = function(_, _, x, y) tell(x .. ',' .. y) return locked or error('broken') end");
  lua("locked = true");
  enter("TOWN", {4, 3});
  walk("u");
  EXPECT_EQ(where(), "TOWN 4,2 up");
  lua("locked = false");
  walk("du");
  EXPECT_EQ(where(), "HOUSE 2,5 up");
  EXPECT_THAT(Logger::history().back(), testing::StartsWith("[error] map script TOWN.onStep [engine]"));
  walk("d");
  EXPECT_EQ(told(), "4,2 4,3 4,2");
}

TEST_F(WarpsTest, EveryEntryButACheckpointRunsTheEntryScript) {
  events->on("map.entered", lua("return function(e) tell(e.mapId) end"));
  addScripts("TOWN", "onEnter = function(_, ow, from) tell(from) ow:queueScript({}) end");
  // A checkpoint still sends map.entered, but neither runs onEnter nor marks the town as visited.
  enter("TOWN", {1, 1}, Direction::up, Table::make({{"checkpoint"_n, true}}));
  EXPECT_EQ(told(), "TOWN");
  EXPECT_TRUE(isIdle());
  EXPECT_TRUE(save().get("visited"_n).absent());
  lua("ow:setMap('TOWN', 2, 1, 'up', {seamless = true})");
  EXPECT_EQ(told(), "TOWN TOWN");
  enter("TOWN", {1, 1});
  EXPECT_EQ(told(), "TOWN nil");
}

TEST_F(WarpsTest, WhatAnEntryScriptBeginsWaitsForTheMapToShow) {
  addScripts("HOUSE", R"(onEnter = function(game, ow)
    ow:scriptMove(ow.player, 'up', 1, function() tell('moved') end)
    game.stack:push({update = function() tell('screen') game.stack:pop() end})
  end)");
  // The order must not depend on the fade, so it is tried without a style and with one whose two
  // halves differ in length.
  for (const char* style : {"nil", "{warp_fade = {frames = 8, framesIn = 16}}"}) {
    lua(std::string("game.data.transitions = ") + style);
    enter("TOWN", {1, 1});
    lua("ow:startWarpTo('HOUSE', 3, 3, 'left', function() tell('arrived') end)");
    settle();
    EXPECT_EQ(told(), "arrived screen moved");
    EXPECT_EQ(where(), "HOUSE 3,2 up");
  }
}

TEST_F(WarpsTest, AWarpBegunByAnEntryScriptKeepsThePlayerWaiting) {
  addScripts("HOUSE", "onEnter = function(_, ow) ow:startWarpTo('ATTIC', 2, 1) end");
  enter("TOWN", {1, 1});
  world.startWarpTo("HOUSE", {3, 3});
  step(40);
  EXPECT_TRUE(world.isBusy());
  settle();
  EXPECT_EQ(where(), "ATTIC 2,1 down");
}

TEST_F(WarpsTest, AWarpToNowhereLeavesThePlayerFree) {
  enter("HOUSE", {2, 4});
  EXPECT_THROW(world.startWarpTo("MOON", {}), Error);
  // The second down pushes against the mat at 2,5 while this test has remembered no place
  // outdoors, and that must not hold the player either.
  walk("ddu");
  EXPECT_EQ(where(), "HOUSE 2,4 up");
}

TEST_F(WarpsTest, AnEntryScriptMayRebuildAMapThatWasNeverDrawn) {
  addScripts("TOWN", "onEnter = function(_, ow) ow.map:setBlock(0, 0, 1) ow.map.renderer:rebuild() tell('done') end");
  enter("TOWN", {1, 1});
  EXPECT_EQ(told(), "done");
}

TEST_F(WarpsTest, AGateLetsOutByTheDoorThatItsExitNamesAndAnyOtherHouseWhereItWasEntered) {
  // In the first case warp 2 of TOWN leads into the house being left, so its cell 7,1 is the way
  // out. In the second it leads elsewhere, and the remembered 2,1 counts.
  for (auto [behindTheDoor, expected] : {std::pair{"HOUSE", "TOWN 7,1 down"}, {"ATTIC", "TOWN 2,1 down"}}) {
    lua(std::string("game.data.maps.TOWN.warps[2] = {x = 7, y = 1, destMap = '") + behindTheDoor + "'}");
    enter("HOUSE", {2, 5});
    run("{'remember_outdoor', 'TOWN', 2, 1}");
    lua("ow:takeWarp({destMap = 'LAST_MAP', destWarp = 2})");
    settle();
    EXPECT_EQ(where(), expected);
  }
}

TEST_F(WarpsTest, GoTheSameWayThroughAModThatWrapsThem) {
  // The wrappers sit on the overworld's Lua side, so a name is told only when the call goes
  // through there, also when the engine makes it.
  lua(R"(for _, name in ipairs({'takeWarp', 'startWarpTo', 'setMap'}) do
           local own = ow[name]
           ow[name] = function(...) tell(name) return own(...) end
         end)");
  enter("TOWN", {4, 3}, Direction::up);
  EXPECT_EQ(told(), "setMap");
  walk("u");
  EXPECT_EQ(told(), "takeWarp startWarpTo setMap");
  walk("d");
  EXPECT_EQ(where(), "TOWN 4,3 down");
}

}  // namespace
}  // namespace kirvane
