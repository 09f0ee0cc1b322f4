// The verbs that move people and change the map or the view.
#include <gmock/gmock.h>

#include "base/Logger.h"
#include "map/Path.h"
#include "script/Commands.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// GIRL is object 1 and in sight; GUARD is object 2 and starts hidden.
struct SceneVerbsTest : testing::Test, TestWorld {
  SceneVerbsTest() {
    addObject("TOWN", "name = 'GIRL', x = 6, y = 1");
    addObject("TOWN", "name = 'GUARD', x = 1, y = 1, hidden = true");
    enter("TOWN", {4, 4}, Direction::up);
    lua("game.data.commands = {tell = function(_, what) tell(what) end}");
  }
  Entity girl() { return world.npcByIndex(1); }
  // -1 means that there is no veil, which differs from a veil with alpha 0.
  double veil() { return world.face().table("fadeOverlay"_n).get("alpha"_n).number(-1); }
};

TEST_F(SceneVerbsTest, MovesHoldTheScriptForAsLongAsTheyTake) {
  struct Case {
    const char* rows;
    int steps;
    Cell girl;
  };
  // A cell takes the girl 32 steps and the player 16, so the first case is 2 * 32 + 16. With `wait
  // = false` both walk at once and the longer walk, 64, counts. From (6,1) to (4,4) is 2 + 3 = 5
  // cells. Object 2 is hidden, so its move takes no time. The case without a path must stay last,
  // because its warning is looked for at the end of the log.
  for (const Case& c : {Case{"{'move_npc', 1, 'down', 2}, {'move_player', 'left'}", 64 + 16, {6, 3}},
                        Case{"{'walk_npc', 1, {'down', 'right'}}, {'walk_npc', 'player', {'down'}}", 64 + 16, {7, 2}},
                        Case{"{'walk_npc', 1, {'down', 'right'}, {wait = false}}, {'move_player', 'down'}", 64, {7, 2}},
                        Case{"{'move_npc_to', 1, 4, 4}", 5 * 32, {4, 4}}, Case{"{'move_npc_to', 1, 6, 1}", 1, {6, 1}},
                        Case{"{'move_npc', 2, 'up'}, {'walk_npc', 1, {}}, {'place_npc', 1, 8, 6}", 0, {8, 6}},
                        Case{"{'emote', 'player'}, {'emote', 1, 'happy', 5}, {'emote'}", 65, {6, 1}},
                        Case{"{'move_npc_to', 1, 0, 7}", 0, {6, 1}}}) {
    SCOPED_TRACE(c.rows);
    // Entering again puts the girl back at (6,1) after the case before has moved her.
    enter("TOWN", {4, 4});
    run(c.rows + std::string(", {'tell', 'over'}"));
    EXPECT_EQ(settle(), c.steps);
    EXPECT_EQ(girl().cell(), c.girl);
    EXPECT_EQ(told(), "over");
  }
  EXPECT_EQ(Logger::history().back(), "[warn] move_npc_to: no path to (0,7)");
}

TEST_F(SceneVerbsTest, APathGoesAroundPeopleAndLikesUpAndDownBest) {
  using enum Direction;
  world.player().place({6, 2});
  // The player on (6,2) blocks the straight way down, so the path goes around by one column.
  EXPECT_THAT(*findPath(world.map(), world.entities(), girl(), {6, 3}), ElementsAre(right, down, down, left));
  // Three moves are needed in any order; down comes before the two to the right.
  EXPECT_THAT(*findPath(world.map(), world.entities(), world.player(), {8, 3}), ElementsAre(down, right, right));
}

TEST_F(SceneVerbsTest, NumbersAtTheEndOfTheirRangeOverflowNothing) {
  // 2^31 - 1 is the largest 32-bit int, so one cell to the right of it has no number, and signed
  // overflow is undefined in C++. Taking a negative sum would add almost 2^31 to the money. It is
  // enough that the script gets to its end.
  run("{'place_npc', 1, 2^31 - 1, 1 - 2^31}, {'move_npc', 1, 'right'}, {'face_object', 1, 'up'},"
      "{'take_money', 0.5 - 2^31}, {'tell', 'end'}");
  settle();
  EXPECT_EQ(told(), "end");
}

TEST_F(SceneVerbsTest, PeopleAndThePlayerTurn) {
  girl().place({6, 6});
  lua("ow.runner:run({{'face_npc'}, {'face_player'}}, {npc = ow:npcByIndex(1)})");
  // The two stand two cells apart both across and down. Such a tie goes to up and down, not to
  // left and right.
  EXPECT_EQ(where(), "TOWN 4,4 down");
  EXPECT_EQ(girl().facing(), Direction::up);
  run("{'face', 'down'}, {'face_object', 1, 'left'}, {'face_player_dir', 'right'}");
  EXPECT_EQ(where(), "TOWN 4,4 right");
  EXPECT_EQ(girl().facing(), Direction::left);
}

TEST_F(SceneVerbsTest, TheForegroundTakesSomeoneAwayFromAParallelScript) {
  lua("ow:startParallel({{'move_player', 'up'}})");
  EXPECT_THAT(Logger::history().back(), HasSubstr("parallel scripts cannot move the player"));
  lua("ow:startParallel({{'walk_npc', 1, {'down', 'down', 'left'}}, {'tell', 'patrol'}})");
  // Ten steps leave the girl in the middle of her first cell, which takes 32.
  step(10);
  run("{'move_npc', 1, 'right'}, {'tell', 'scene'}");
  settle();
  EXPECT_EQ(told(), "scene");
  // She finishes the cell she had begun, to (6,2), and then goes right to (7,2). The rest of the
  // patrol is dropped, so 'patrol' is never told.
  EXPECT_EQ(girl().cell(), (Cell{7, 2}));
  EXPECT_TRUE(lua("return #ow.parallelRunners == 0 and next(ow.npcMoveLocks) == nil").isTrue());
}

TEST_F(SceneVerbsTest, WhatTakesTheScreenIsRefusedToAParallelScript) {
  for (const std::string verb : {"warp", "fade", "pan_camera", "ss_corvelle_departs", "show_text", "ask", "choice",
                                 "push_screen", "open_mart", "give_item", "give_kirvane"}) {
    lua("ow:startParallel({{'" + verb + "', 'HOUSE', 1, 1}})");
    EXPECT_THAT(Logger::history().back(), HasSubstr("'" + verb + "' is a foreground command"));
    step();
  }
}

TEST_F(SceneVerbsTest, TwoBubblesAtOnceTakeTurns) {
  lua("ow:startParallel({{'emote', 1, 'question', 5}, {'tell', 'first'}})");
  run("{'emote', 'player', 3, 5}, {'tell', 'second'}");
  settle();
  EXPECT_EQ(told(), "first second");
}

TEST_F(SceneVerbsTest, ObjectsComeAndGoInPlaceAndStaySo) {
  girl().place({8, 6});
  run("{'show_object', 'TOWN', 'GUARD'}, {'show_object', 'TOWN', 'GUARD'}, {'hide_object', 'HOUSE', 'GIRL'}");
  // The player, the girl and the guard: showing the guard twice adds him once. The girl stays
  // where she was put, so the people of the map are not built anew, and hiding GIRL in HOUSE does
  // not touch the one in TOWN.
  EXPECT_EQ(world.entities().length(), 3);
  EXPECT_EQ(girl().cell(), (Cell{8, 6}));
  Function(Commands::table().get("hide_object"_n))({lua("return {save = game.save, overworld = ow}"), "TOWN", "GIRL"});
  // The checks run once right after the hiding and once after entering the map again, so the
  // hiding has to outlast the visit. The guard keeps his number 2 though object 1 is gone.
  for (int visit = 0; visit < 2; visit++, enter("TOWN", {4, 4})) {
    EXPECT_TRUE(girl().absent());
    EXPECT_TRUE(lua("return #ow.entities == 2 and ow.npcPool.TOWN_obj_2 and not ow.npcPool.TOWN_obj_1").isTrue());
  }
}

TEST_F(SceneVerbsTest, AScriptWalksWaitsAndWarpsUnderItsVeil) {
  run("{'fade', 'out', 'white'}, {'move_player', 'down'}, {'wait', 30}, {'warp', 'HOUSE', 3, 3, 'left'},"
      "{'tell', 'there'}, {'fade', 'in', 4}");
  step(12);
  EXPECT_EQ(veil(), 0.5);
  // The rest of the fade, one cell of walking, the wait, and 31 steps of the warp: the map changes
  // on the step after these. The veil must still be full then, or the change would be seen.
  step(12 + 16 + 30 + 31);
  EXPECT_EQ(where(), "TOWN 4,5 down");
  step();
  EXPECT_EQ(told(), "there");
  EXPECT_EQ(veil(), 1);
  EXPECT_EQ(settle(), 4);
  EXPECT_EQ(where(), "HOUSE 3,3 left");
  EXPECT_EQ(veil(), -1);
}

TEST_F(SceneVerbsTest, AVeilThatItsScriptLeavesBehindClears) {
  // A script can end by running out of rows or by failing, here on a jump to a label that does not
  // exist. Both ways have to take the veil down, or it would cover the map for good.
  for (const char* rest : {"", "{'jump', 'nowhere'}"}) {
    run(std::string("{'fade', 'in'}, {'fade', 'out'}, ") + rest);
    EXPECT_EQ(settle(), 12 + 12);
    EXPECT_EQ(stack().count(), 1);
  }
}

TEST_F(SceneVerbsTest, PansAddUpUntilTheyAreReset) {
  run("{'pan_camera', 2, 0}, {'pan_camera', 2, -1, 0}");
  EXPECT_EQ(settle(), 31);
  // A cell is 16 pixels: 2 + 2 cells across make 64, and one up makes -16. The second pan starts
  // from where the first ended.
  EXPECT_TRUE(lua("return ow.cameraPan.ox == 64 and ow.cameraPan.oy == -16").isTrue());
  run("{'pan_camera', 'reset'}");
  EXPECT_TRUE(isIdle());
  EXPECT_TRUE(world.face().get("cameraPan"_n).absent());
}

TEST_F(SceneVerbsTest, AChangedTileAnimationEndsWithItsMap) {
  // Taken before the warp, since world.map() is HOUSE afterwards.
  const Table tileset = world.map().tileset();
  run("{'set_tile_anim', 'OTHER'}, {'set_tile_anim', false}, {'warp', 'HOUSE', 3, 3}");
  EXPECT_TRUE(tileset.get("animation"_n).absent());
  settle();
  // The animation was changed twice, so what comes back must be the value from before the first
  // change, not 'OTHER'.
  EXPECT_EQ(tileset.get("animation"_n).text(), "TILEANIM_WATER");
}

TEST_F(SceneVerbsTest, TheShipAndTheFollowerAreWaitedForOnlyWhereThereAreSuch) {
  const std::string strictRun =
      "ow.runner:run({{'spawn_bramblit_follower'}, {'bramblit_make_way'}, {'ss_corvelle_departs'}, {'tell', 'end'}},"
      "{source = {strict = true}})";
  // `false` stands for a world that has no departure to start; the script must then run through
  // without waiting.
  lua("ow.startSsCorvelleDeparture = false");
  lua(strictRun);
  EXPECT_EQ(told(), "end");
  // The callback is stored in `goOn`, but inTheWay is still nil here. That answer says that no one
  // has to move, so the script must not wait for a call that never comes.
  lua(R"(function ow:placeFollower() tell('placed') end
         function ow:followerMakeWay(done) goOn = done return inTheWay end)");
  lua(strictRun);
  EXPECT_EQ(told(), "placed end");
  lua("inTheWay = true function ow:startSsCorvelleDeparture(done) tell('ship') goOn = done end");
  lua(strictRun);
  // The follower and then the ship each hold the script through five steps, until goOn() calls
  // back; only then may the next row run.
  for (const char* expected : {"placed", "ship"}) {
    step(5);
    EXPECT_EQ(told(), expected);
    lua("goOn()");
  }
  EXPECT_EQ(told(), "end");
}

}  // namespace
}  // namespace kirvane
