/*
 * Checks how the player walks over small maps, counting pixels and steps as well as the cell where
 * a walk ends. A case enters a map, feeds buttons in through the helpers of TestWorld and compares
 * where() or the number of steps that settle() still needed. A press already runs the world, by
 * one step unless told otherwise, so the press and settle() together give the length of a move.
 * Lua hooks, map scripts and the save join in where they have a say in a step.
 */
#include <gmock/gmock.h>

#include "core/FixedStep.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

struct WalkingTest : testing::Test, TestWorld {};

TEST_F(WalkingTest, AHeldDirectionMovesOnePixelEveryStepAlsoAroundCorners) {
  enter("TOWN", {6, 1}, Direction::right);
  hold(Button::right);
  for (int pixel = 6 * 16 + 1; pixel <= 8 * 16; pixel++) {
    step();
    ASSERT_EQ(world.player().px(), pixel);
  }
  release(Button::right);
  press(Button::down);
  EXPECT_EQ(world.player().py(), 17);
  // The press took the first of the 16 steps, hence 17 = 16 + 1 above and 15 left to go.
  EXPECT_EQ(settle(), 15);
  EXPECT_EQ(where(), "TOWN 8,2 down");
}

TEST_F(WalkingTest, AShortPressOnlyTurnsAndAFingerHasLonger) {
  struct Case {
    bool touch;
    int steps;
    const char* expected;
  };
  // The cases stand on both sides of each limit: a button held for 4 steps turns and for 5 walks,
  // while a finger may stay for 8 and walks at 9.
  for (const Case& c : {Case{false, 4, "TOWN 7,2 left"}, Case{false, 5, "TOWN 6,2 left"},
                        Case{true, 8, "TOWN 7,2 left"}, Case{true, 9, "TOWN 6,2 left"}}) {
    enter("TOWN", {7, 2});
    c.touch ? input().overlayPressed(Button::left) : hold(Button::left);
    step(c.steps);
    input().reset();
    settle();
    EXPECT_EQ(where(), c.expected) << c.steps;
  }
}

TEST_F(WalkingTest, WallsWaterPeopleLedgesAndHeightsBarTheWay) {
  addObject("TOWN", "x = 7, y = 1");
  addObject("TOWN", "x = 8, y = 2, hidden = true");
  // Stands where a hop from 3,3 would land, so that case stays put although the one from 2,3 hops
  // over 2,4 to 2,5.
  addObject("TOWN", "x = 3, y = 5");
  struct Case {
    Cell from;
    const char *ways, *expected;
  };
  // The ledge at 2,4 lets the player pass downwards; up from 2,5 and right from 1,4 merely turn
  // them.
  for (const Case& c :
       {Case{{1, 1}, "l", "TOWN 1,1 left"}, Case{{6, 3}, "d", "TOWN 6,3 down"}, Case{{6, 1}, "r", "TOWN 6,1 right"},
        Case{{8, 1}, "d", "TOWN 8,2 down"}, Case{{1, 5}, "d", "TOWN 1,5 down"}, Case{{1, 6}, "rr", "TOWN 2,6 right"},
        Case{{2, 5}, "u", "TOWN 2,5 up"}, Case{{1, 4}, "r", "TOWN 1,4 right"}, Case{{2, 3}, "d", "TOWN 2,5 down"},
        Case{{3, 3}, "d", "TOWN 3,3 down"}, Case{{5, 0}, "u", "TOWN 5,0 up"}}) {
    enter("TOWN", c.from);
    walk(c.ways);
    EXPECT_EQ(where(), c.expected);
  }
}

TEST_F(WalkingTest, AHopTakesTwoCellsTimeAndLeavesTheGround) {
  enter("TOWN", {2, 3});
  // Halfway through 32 steps, two cells at a pixel a step, the player is 12 pixels up.
  press(Button::down, 16);
  EXPECT_EQ(world.player().hopHeight(), 12);
  EXPECT_EQ(settle(), 16);
  EXPECT_EQ(world.player().hopHeight(), std::nullopt);
}

TEST_F(WalkingTest, AModMayOpenAndShutWaysButNotTheEdgeOfTheWorld) {
  // The hook turns each answer round: the wall at 0,0 opens, the step beyond the map is refused
  // all the same, and the way back to open floor is shut.
  hooks->wrap("movement.collision",
              lua("return function(next, allowed, step) tell(step.reason) return not allowed end"));
  enter("HOUSE", {0, 1}, Direction::up);
  walk("uu");
  EXPECT_EQ(where(), "HOUSE 0,0 up");
  EXPECT_THAT(told(), testing::StartsWith("tile bounds"));
  walk("d");
  EXPECT_EQ(where(), "HOUSE 0,0 down");
}

TEST_F(WalkingTest, AModThatSaysNothingOfAStepForbidsIt) {
  // For column 4 the hook asks the rest of the chain; for column 5 it returns nil, which counts as
  // a refusal.
  hooks->wrap("movement.collision",
              lua("return function(next, allowed, step) if step.toX == 4 then return next(allowed, step) end end"));
  enter("TOWN", {3, 3}, Direction::right);
  walk("rr");
  EXPECT_EQ(where(), "TOWN 4,3 right");
}

TEST_F(WalkingTest, TheBicycleIsTwiceAsFastAndStaysOutside) {
  enter("TOWN", {3, 3}, Direction::right);
  save().set("onBike"_n, true);
  press(Button::right);
  EXPECT_EQ(settle(), 7);
  EXPECT_EQ(world.player().spriteId(), "SPRITE_OXA_BIKE");
  walk("u");
  EXPECT_TRUE(save().get("onBike"_n).isFalse());
  EXPECT_EQ(world.player().spriteId(), "SPRITE_OXA");
}

TEST_F(WalkingTest, WhoeverLandsOnWaterSurfsUntilTheShore) {
  enter("TOWN", {6, 4});
  walk("r");
  world.captureSave(save());
  EXPECT_TRUE(lua("local p = game.save.player return p.surfing and p.map == 'TOWN' and p.x == 7 and p.y == 4 and "
                  "p.facing == 'right'")
                  .isTrue());
  // Right lands on the shore at 8,4 and ends the surfing, so left then finds water that bars
  // someone on foot.
  walk("rl");
  EXPECT_EQ(where(), "TOWN 8,4 left");
  EXPECT_FALSE(world.player().surfing());
}

TEST_F(WalkingTest, OnlyWhoeverNoStepLeadsOutOfAWallIsWalledIn) {
  addObject("TOWN", "x = 1, y = 3");
  struct Case {
    const char* what;
    Cell cell;
    bool surfing, expected;
  };
  const auto check = [&](const std::vector<Case>& cases) {
    for (const auto& [what, cell, surfing, expected] : cases) {
      save().ensure("player"_n).set("surfing"_n, surfing);
      enter("TOWN", cell);
      EXPECT_EQ(world.isWalledIn(), expected) << what;
    }
  };
  check({{"walls on all sides", {0, 0}, false, true},
         {"in the wall of a house, before its yard", {2, 2}, false, false},
         {"in the wall of the town, before somebody", {0, 3}, false, true},
         {"in the wall that the way out of town passes", {6, 0}, false, false}});
  // From here the comma is the one walkable tile, so the plain floor beside the water no longer
  // offers a way out.
  lua("game.data.tilesets.OVERWORLD.walkable = {(','):byte()}");
  check({{"on foot at the water", {5, 4}, false, true},
         {"afloat at the water", {5, 4}, true, false},
         {"on the water", {6, 4}, true, false},
         {"on floor between walls", {1, 6}, false, false}});
}

TEST_F(WalkingTest, ASeamIsCrossedWithoutAPauseOrAJump) {
  FixedStep clock;
  int stepsRun = 0;
  clock.init([&](double) { stepsRun++; });
  face().set("fixedStep"_n, clock.face());
  addObject("ROUTE", "x = 1, y = 1");
  addScripts("ROUTE", "onEnter = function(_, _, from) tell(from) end, onStep = function(_, _, x, y) tell(y) end");
  enter("TOWN", {4, 0}, Direction::up);
  const Table north = world.neighbor("ROUTE");
  const Value seen = north.table("npcs"_n).get(1);
  // ROUTE lies 2 cells to the right and 4 up, in pixels, so TOWN 4,0 leads up to ROUTE 2,3.
  EXPECT_EQ(north.get("ox"_n).integer(), 32);
  EXPECT_EQ(north.get("oy"_n).integer(), -64);

  press(Button::up, 32);
  EXPECT_EQ(where(), "ROUTE 2,2 up");
  EXPECT_EQ(told(), "TOWN 3 2");
  EXPECT_TRUE(world.npcByIndex(1).is(seen));
  // A fifth of a second arrives at once after the crossing, yet a single step runs, so nothing is
  // caught up in a jump.
  clock.update(0.2);
  EXPECT_EQ(stepsRun, 1);
  walk("dd");
  EXPECT_EQ(where(), "TOWN 4,0 down");
}

TEST_F(WalkingTest, SomeoneBehindTheSeamBlocksIt) {
  addObject("ROUTE", "x = 2, y = 3");
  enter("TOWN", {4, 0});
  walk("u");
  EXPECT_EQ(where(), "TOWN 4,0 up");
}

TEST_F(WalkingTest, AReplacedBlockCountsAtOnceAndInLaterGames) {
  enter("TOWN", {1, 1});
  // A block is two cells square, so this opens cells 0,0 and 0,1. The renderer is a table that
  // merely reports being asked to rebuild.
  lua("ow.map.renderer = {rebuild = function() tell('rebuilt') end} ow:replaceBlock(0, 0, ow.map:blockAt(3, 1))");
  EXPECT_EQ(told(), "rebuilt");
  walk("l");
  EXPECT_EQ(where(), "TOWN 0,1 left");
  enter("TOWN", {1, 1});
  EXPECT_TRUE(world.map().isWalkableCell({0, 0}));
}

}  // namespace
}  // namespace kirvane
