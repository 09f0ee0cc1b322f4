// Scripted moves, cues and the queues of scripts.
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

// Each test starts with the player on TOWN 4,4 and the girl on 6,1. A tell command and says()
// write to the same record as the step hook, so one string shows the order in which rows,
// callbacks and hooks ran.
struct ScenesTest : testing::Test, TestWorld {
  ScenesTest() {
    addObject("TOWN", "name = 'GIRL', x = 6, y = 1");
    addScripts("TOWN", "onStep = function() tell('step') end, scripts = {hum = {{'tell', 'hum'}, {'wait', 3}}}");
    enter("TOWN", {4, 4}, Direction::up);
    // Girl names the character of this entry. Entering the map again builds new ones, so a test
    // that does so must look her up again.
    lua(R"(girl = ow:npcByIndex(1)
           function says(what) return function() tell(what) end end
           game.data.commands = {tell = function(_, what) tell(what) end})");
  }
  Entity girl() { return Entity(globals.get("girl"_n)); }
};

TEST_F(ScenesTest, AScriptedMovePassesWallsDoorsAndHooks) {
  // Both moves are for the player and run one after the other: up onto the door at 4,2, then left
  // into the wall at 3,2. No warp is taken, and the step hook stays silent.
  lua("ow:scriptMove(ow.player, 'up', 2, says('door')) ow:scriptMove(ow.player, 'left', 1, says('wall'))");
  EXPECT_EQ(settle(), 3 * 16);
  EXPECT_EQ(told(), "door wall");
  EXPECT_EQ(where(), "TOWN 3,2 left");
}

TEST_F(ScenesTest, OneThatCollidesEndsEarlyOrOnlyTurns) {
  // The girl is stopped at 8,1 after two of her five cells, and the player can't move at all and
  // just turns. Both callbacks still run, the player's first because that move is over at once.
  lua("ow:scriptMove(girl, 'right', 5, says('girl'), {collide = true})"
      "ow:scriptMove(ow.player, 'left', 1, says('player'), {collide = true})");
  settle();
  EXPECT_EQ(told(), "player girl");
  EXPECT_EQ(where(), "TOWN 4,4 left");
  EXPECT_EQ(girl().cell(), (Cell{8, 1}));
}

TEST_F(ScenesTest, MovesOfOneFrameRunInLockstep) {
  // With equal step lengths the two stay three cells, or 48 pixels, apart in each frame. The
  // player's callback already sees the girl on row 3, so both moves have landed before it runs.
  lua(R"(girl.stepFrames = ow.player.stepFrames
         ow:scriptMove(ow.player, 'down', 2, function() tell(girl.cellY) end) ow:scriptMove(girl, 'down', 2))");
  for (int i = 1; i <= 32; i++) {
    step();
    ASSERT_EQ(world.player().py() - girl().py(), 48);
  }
  EXPECT_EQ(told(), "3");
}

TEST_F(ScenesTest, ChainedCallbacksLeaveThePlayerNoFreeFrame) {
  lua(R"(ow:scriptMove(girl, 'down', 1, function()
           ow.emote = {frames = 5, onDone = function()
             ow.cameraPan = {fromX = 0, fromY = 0, toX = 32, toY = -16, frames = 8, t = 0, onDone = function()
               ow:queueScript({{'wait', 2}})
             end}
           end}
         end))");
  hold(Button::down);
  // The girl's step takes 32 frames, the emote 5, the pan 8 and the wait 2, with one more before
  // the queued script is through. Down is held all the while, so a single free frame between them
  // would turn the player.
  EXPECT_EQ(settle(), 32 + 5 + 8 + 1 + 2);
  EXPECT_EQ(where(), "TOWN 4,4 up");
  EXPECT_TRUE(lua("return ow.cameraPan.ox == 32 and ow.cameraPan.oy == -16 and not ow.emote").isTrue());
}

TEST_F(ScenesTest, AMoveSaysWhenItIsOverUnlessAScriptTookItOut) {
  struct Case {
    const char *interruption, *expected;
  };
  // Losing the character or changing the map still ends the move and calls back. Taking the move
  // itself off the list drops its callback too. The error raised in the callback must not leave
  // the world busy.
  for (const Case& c : {Case{"table.remove(ow.npcs)", "done"}, Case{"ow:setMap('HOUSE', 3, 3)", "done"},
                        Case{"table.remove(ow.scriptMoves)", ""}}) {
    enter("TOWN", {4, 4});
    lua("girl = ow:npcByIndex(1) ow:scriptMove(girl, 'down', 2, function() tell('done') error('contained') end)");
    step(5);
    lua(c.interruption);
    step(100);
    EXPECT_EQ(told(), c.expected) << c.interruption;
    EXPECT_TRUE(isIdle());
  }
  // The last move was taken out five frames into its first cell. The girl finishes that step and
  // stops on 6,2 instead of going on to 6,3.
  EXPECT_EQ(girl().cell(), (Cell{6, 2}));
}

TEST_F(ScenesTest, AMarcherTreadsWithoutLeavingOrHoldingThePlayer) {
  // A marcher goes through the motions of walking on the spot, so she is in mid-stride while her
  // pixel row stays at 16.
  lua("ow.marchers[girl] = true");
  step(40);
  EXPECT_TRUE(girl().midStride());
  EXPECT_EQ(girl().py(), 16);
  EXPECT_TRUE(isIdle());
}

TEST_F(ScenesTest, QueuedScriptsRunInTheirOrderWhenThePlayerStands) {
  press(Button::up);
  // The player is still in mid-step when these are queued, so the step hook speaks first. The
  // script queued by onDone goes behind the second one, which gives 1 2 3.
  lua("ow:queueScript({{'tell', 1}, {'wait', 4}}, {onDone = function() ow:queueScript({{'tell', 3}}) end})"
      "ow:queueScript({{'tell', 2}})");
  settle();
  EXPECT_EQ(told(), "step 1 2 3");
}

TEST_F(ScenesTest, ParallelScriptsShareFewSlotsAndEndWithTheirMap) {
  // Four run at once and the fifth waits for a slot, so the fifth hum is heard only after the
  // first ones have waited out their three frames.
  lua("for i = 1, 5 do ow:startParallel('TOWN/hum') end ow:startParallel('TOWN/nothing')");
  EXPECT_EQ(told(), "hum hum hum hum");
  EXPECT_THAT(Logger::history().back(), testing::HasSubstr("TOWN/nothing"));
  EXPECT_TRUE(isIdle());
  step(3);
  EXPECT_EQ(told(), "hum");
  // This script starts itself over and over. The slots and the queue must keep it from hanging a
  // frame, and the change of map must clear both, along with the script that is still waiting to
  // say late.
  lua("local again = {} again[1] = {'run_parallel', again} ow:startParallel(again)"
      "ow:startParallel({{'wait', 50}, {'tell', 'late'}})");
  step(10);
  lua("ow:setMap('HOUSE', 3, 3)");
  step(60);
  EXPECT_EQ(told(), "");
  EXPECT_TRUE(lua("return #ow.parallelRunners + #ow.parallelQueue == 0").isTrue());
}

TEST_F(ScenesTest, ANewGameKnowsNothingOfTheSceneBefore) {
  run("{'wait', 9}, {'tell', 'old'}");
  // Leaves a script, a move, an emote and a warp all unfinished, so that entering anew has each of
  // them to discard.
  lua("ow:scriptMove(ow.player, 'up', 1, says('old')) ow.emote = {frames = 9} ow:startWarpTo('HOUSE', 1, 1)");
  enter("ATTIC", {1, 1});
  EXPECT_TRUE(isIdle());
  step(50);
  EXPECT_EQ(told(), "");
}

TEST_F(ScenesTest, ANamedScriptRunsAsItsAuthorsAndPlainRowsAsTheirStarters) {
  // The mod: field is stored under whichever mod the script runs for. A script called by name runs
  // for the mod that wrote it, so caller gets nothing, while plain rows run for the one who
  // started them.
  lua(R"(local note = {{'set_field', 'mod:ran', true}}
         game.data.map_scripts = {TOWN = {owners = {{modId = 'author'}}, {scripts = {note = note}}}}
         ow.runner:run({{'run_parallel', 'TOWN/note'}}, {source = {modId = 'caller'}})
         ow.runner:run({{'run_parallel', note}}, {source = {modId = 'starter'}}))");
  EXPECT_TRUE(lua("local d = game.save.modData return d.author.ran and d.starter.ran and not d.caller").isTrue());
}

}  // namespace
}  // namespace kirvane
