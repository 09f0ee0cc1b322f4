/*
 * Checks how held buttons become steps and what the ground, the player's state, seams, mods and
 * boulders make of them. A test draws its map as rows of characters, one for each cell, starts the
 * player on it and walks or holds a button for an exact number of frames. It then compares the map
 * and cell from where, and in some cases the player's state or the messages gathered by told,
 * which hands them over and starts afresh.
 */
#include "world/gen2/Walking.h"

#include "support/Gen2WorldTest.h"
#include "systems/gen2/phone/PhoneState.h"
#include "world/gen2/Entry.h"
#include "world/gen2/Routines.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using Gen2Walking = Gen2WorldTest;

TEST_F(Gen2Walking, ATurnTakesFourFramesAndAStepSixteenOrEightOnTheBicycle) {
  addMap("YARD", {"........", "........"});
  begin("YARD", {0, 0});
  hold(Button::right, 4);
  EXPECT_EQ(world->player().facing(), Direction::right);
  EXPECT_FALSE(world->player().moving());
  // Of these 31 frames the first step takes 16 and the second has had 15, so the player still
  // counts as being at 1, 0 until one more frame is held.
  hold(Button::right, 31);
  EXPECT_EQ(where(), "YARD 1 0");
  hold(Button::right, 1);
  EXPECT_EQ(where(), "YARD 2 0");

  world->walking().setState(Walking::BIKE);
  // The player already faces right, so no frames go into a turn, and 16 frames make two steps of
  // 8.
  hold(Button::right, 16);
  EXPECT_EQ(where(), "YARD 4 0");
  EXPECT_EQ(world->player().spriteId(), "SPRITE_TOVAL_BIKE");
}

TEST_F(Gen2Walking, TheGroundDecidesWhereAStepEnds) {
  struct Case {
    const char* what;
    std::vector<std::string> plan;
    const char* ways;
    const char* end;
  };
  // The end is where the player comes to rest, which may be beyond the last button. On the moving
  // floors a single r leads over 1, 0 and 2, 0 to 3, 0, whose floor sends the player down to 3, 1.
  // For the rail from outside, drul goes round to 1, 0, where the l is refused. A ledge is jumped
  // to the row after it, so a wall there forbids the jump altogether.
  for (const auto& [what, plan, ways, end] :
       std::vector<Case>{{"a wall", {".#", ".."}, "r", "0 0"},
                         {"the edge", {"..", ".."}, "ul", "0 0"},
                         {"water, on foot", {".~", ".."}, "r", "0 0"},
                         {"a ledge, downwards", {"..", "_.", "..", ".."}, "d", "0 2"},
                         {"a ledge, upwards", {"..", "_.", "..", ".."}, "du", "0 2"},
                         {"a ledge with a wall below", {"..", "_.", "#.", ".."}, "d", "0 0"},
                         {"a rail, from inside", {"|.", ".."}, "r", "0 0"},
                         {"a rail, from outside", {"|.", ".."}, "drul", "1 0"},
                         {"ice, up to a wall", {".iii#.", "......"}, "r", "3 0"},
                         {"ice, up to the floor", {".ii...", "......"}, "r", "3 0"},
                         {"ice, and off it again", {".iii#.", "......"}, "rd", "3 1"},
                         {"moving floors", {".>>v", "...."}, "r", "3 1"},
                         {"a door that leads nowhere", {"..D.", "...."}, "rr", "2 1"},
                         {"a current", {"~~~~", "~ccc"}, "rrrd", "0 1"},
                         {"a whirlpool", {"~@~~", "~~~~"}, "r", "0 0"},
                         {"a waterfall, from above", {"~~", "W#", "W#", "~~"}, "d", "0 3"},
                         {"a waterfall, from below", {"~~", "W#", "W#", "~~"}, "du", "0 3"}}) {
    addMap("YARD", plan);
    begin("YARD", {0, 0});
    walk(ways);
    EXPECT_EQ(where(), std::string("YARD ") + end) << what;
  }
}

TEST_F(Gen2Walking, SurfingEndsAtTheShoreAndCyclingIndoors) {
  addMap("LAKE", {"~.D.", "~..."}, "warps = {{x = 2, y = 0, destMap = 'HUT', destWarp = 1}}");
  addMap("HUT", {"..", "m."}, "environment = 'INDOOR', warps = {{x = 0, y = 1, destMap = 'LAKE', destWarp = 1}}");
  // Starting on water puts the player into the surf state without any call to setState.
  begin("LAKE", {0, 0});
  EXPECT_EQ(world->playerState(), "surf");
  walk("r");
  EXPECT_EQ(world->playerState(), "normal");
  world->walking().setState(Walking::BIKE);
  // The door is taken on the bicycle, and the HUT's environment is what puts the player back on
  // foot.
  walk("r");
  EXPECT_EQ(where(), "HUT 0 1");
  EXPECT_EQ(world->playerState(), "normal");
}

TEST_F(Gen2Walking, ABicycleRollsDownhillUnlessItIsBraked) {
  addMap("SLOPE", {"/.", "/.", "/.", ".."});
  begin("SLOPE", {0, 0});
  step(30);
  world->walking().setState(Walking::BIKE);
  // Neither the 30 frames on foot nor the 30 with b held move the player; once b is let go the
  // bicycle rolls to the flat row without a direction being pressed.
  hold(Button::b, 30);
  EXPECT_EQ(where(), "SLOPE 0 0");
  step(40);
  EXPECT_EQ(where(), "SLOPE 0 3");
}

TEST_F(Gen2Walking, ASeamIsCrossedWithoutAPauseAndItsPeopleBlockFromBeyond) {
  // The offset of 1 puts EAST two cells lower, so its rows 0 and 1 lie beside WEST's rows 2 and 3.
  addMap("WEST", {"....", "....", "....", "...."}, "connections = {east = {mapId = 'EAST', offset = 1}}");
  addMap("EAST", {"....", "...."},
         "connections = {west = {mapId = 'WEST', offset = -1}}, objects = {{x = 0, y = 1, sprite = 'SPRITE_BOY'}}");
  game.events->on("map.entered", game.lua("return function(e) tell(e.mapId, e.fromMapId, e.via) end"));
  begin("WEST", {3, 3});
  EXPECT_EQ(game.lua("return #world.ghosts").integer(), 1);
  // At 3, 3 the boy beyond the seam is in the way, and at 3, 1 there is no EAST beside the player,
  // so neither r leads anywhere.
  walk("ruur");
  EXPECT_EQ(where(), "WEST 3 1");
  walk("d");
  // This discards the entry reported by begin, so that only the crossing is left to compare below.
  told();
  PhoneState phone(save());
  phone.set("delayMins"_n, 3);
  hold(Button::right, 32);
  EXPECT_EQ(where(), "EAST 1 0");
  EXPECT_EQ(told(), "EAST WEST connection");
  EXPECT_EQ(phone.delayMins(), 3) << "somebody was about to ring";
  // Coming in by a door sets the phone's delay back to 20, which walking over a seam must not do.
  world->entry().setMap({"WEST", {0, 0}}, EntryMethod::door);
  EXPECT_EQ(phone.delayMins(), 20);
}

TEST_F(Gen2Walking, ModsHaveTheLastWordOnThePlayerAndOnWanderers) {
  addMap("YARD", {".#..", "...."},
         "objects = {{x = 3, y = 1, sprite = 'SPRITE_BOY', movement = 2, radius = {x = 1, y = 1}}}");
  // The hook turns the rule round for the player, who may enter only what the map calls
  // unwalkable, and refuses wanderers altogether. The r thus leads into the wall at 1, 0, while
  // the u that follows points off the map and changes nothing.
  wrap("movement.collision", R"(function(next, allowed, step)
    if step.mover ~= world.player then tell('wanderer') return false end
    return not step.map:isWalkableCell(step.toX, step.toY) and step.mover:facingCell() == step.toX end)");
  begin("YARD", {0, 0});  // in whose first step a stroll may begin
  walk("ru");
  EXPECT_EQ(where(), "YARD 1 0");
  // The boy needs time to try a stroll; that he did is seen from the message, and that he was
  // refused from his unchanged cell.
  step(1500);
  EXPECT_EQ(object(1).cell(), (Cell{3, 1}));
  EXPECT_THAT(told(), HasSubstr("wanderer"));
}

TEST_F(Gen2Walking, StrengthPushesABoulderIntoAHoleWhoseScriptRunsOnce) {
  // The map's callback ties warp 1, the hole at 3, 0, to script object 2, which is object(1), the
  // boulder.
  addMap("CAVE", {"...O", "...."}, R"(environment = 'CAVE', warps = {{x = 3, y = 0}},
    objects = {{x = 1, y = 0, sprite = 'SPRITE_BOULDER', movement = 0x19}},
    callbacks = {{callback = 'MAPCALLBACK_CMDQUEUE', scriptKey = {
      {op = 'writecmdqueue', queue = {type = 2, rows = {{warp = 1, object = 2, scriptKey = {say 'It fell.'}}}}}}}})");
  begin("CAVE", {0, 0});
  walk("r");
  EXPECT_EQ(object(1).cell(), (Cell{1, 0}));
  world->routines().strengthActive = true;
  // A push moves the boulder but not the player. The first r sends it to 2, 0, the second brings
  // the player to 1, 0, and the third drops it into the hole at 3, 0.
  EXPECT_EQ(walk("rrr"), "It fell.");
  EXPECT_EQ(where(), "CAVE 1 0");
  EXPECT_EQ(object(1).cell(), (Cell{3, 0}));
  EXPECT_THAT(told(), HasSubstr("Boulder"));
  // The boulder is still in the hole's cell, so further steps would repeat the text if the queue
  // did not remember that it had run.
  EXPECT_EQ(walk("dd"), "");
}

}  // namespace
}  // namespace kirvane::gen2
