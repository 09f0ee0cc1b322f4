/*
 * Checks who stands on a map and how they move: by flag, hour and variable sprite, by strolling,
 * by scripted movement, as trainers and as followers. Most tests lay out a small map in Lua, start
 * the world on it, and then either run script rows or let frames pass before comparing cells,
 * facings and texts. Time comes from the test itself, through step for frames and HostTime for
 * hours, so the results hang on the exact counts given there.
 */
#include "world/gen2/People.h"

#include "support/Gen2WorldTest.h"
#include "support/Logged.h"
#include "world/gen2/Follower.h"
#include "world/gen2/MapEffects.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;

// Script rows number an object one higher than object() does and use 0 for the player, so move(2,
// ...) moves object(1).
class Gen2People : public Gen2WorldTest {
 protected:
  void yard(const std::string& objects, Cell player = {0, 0}) {
    addMap("YARD", std::vector<std::string>(8, "........"), "objects = {" + objects + "}");
    begin("YARD", player);
  }
  // An object still has a cell while its person is away, so presence means that the person found
  // at that cell is this very object.
  bool present(int index) const { return world->npcAt(object(index).cell()).is(object(index)); }
};

TEST_F(Gen2People, AreThereByTheirFlagTheirHoursAndTheirVariableSprite) {
  EventFlags(save()).set(100);
  yard(R"({x = 1, y = 1, sprite = 'SPRITE_BOY', eventFlag = 100},
          {x = 2, y = 1, sprite = 'SPRITE_BOY', hours = {18, 3}},
          {x = 3, y = 1, sprite = 'SPRITE_BOY', hours = {-1, 2}},
          {x = 4, y = 1, sprite = 250})");
  const auto who = [&] { return std::array{present(1), present(2), present(3), present(4)}; };
  EXPECT_EQ(who(), (std::array{false, false, true, false}));

  // Clearing flag 100 brings the first boy, and filling variable sprite 10 with 12 gives the
  // fourth, whose sprite is 250, something to show. Thirteen hours later the clock is inside 18 to
  // 3, a range that runs over midnight, so the second comes as the third leaves.
  run("{op = 'clearevent', event = 100, args = {100, 0}}, row('variablesprite', 10, 12)");
  HostTime::pass(13 * HostTime::HOUR);
  step(2);
  EXPECT_EQ(who(), (std::array{true, true, false, true}));
  EXPECT_EQ(object(4).spriteId(), world->data().constants().table("spriteOrder"_n).get(12).text());
}

TEST_F(Gen2People, OfAModsMapUseTheVerbsOfBothGenerations) {
  // The warp to NOWHERE, a map that is not added, must not end the script: the row after it still
  // runs and takes the player to COPY.
  const MapDef yard = addMap("YARD", {"....", "...."}, R"(objects = {{x = 1, y = 0, sprite = 'SPRITE_BOY',
    scriptKey = {{'show_text', 'Hello'}, {'set_flag', 700}, {'warp', 'NOWHERE', 0, 0}, {'warp', 'COPY', 2, 1}}}})");
  // COPY shares YARD's group and number, so ending up there shows that the warp went by the map's
  // id.
  addMap("COPY", {"....", "...."}, formatText("group = %d, map = %d", yard.group(), yard.number()));
  begin("YARD", {0, 0});
  EXPECT_EQ(talk(Direction::right), "Hello");
  EXPECT_EQ(where(), "COPY 2 1");
  EXPECT_TRUE(EventFlags(save()).get(700));
}

TEST_F(Gen2People, OneWithoutAFlagStaysAwayOnlyUntilTheMapIsEnteredAnew) {
  yard("{x = 1, y = 1, sprite = 'SPRITE_BOY'}, {x = 2, y = 1, sprite = 'SPRITE_BOY', eventFlag = 100}");
  // Neither boy may come back with a mere reload, whether or not a flag stands behind his absence.
  run("row('disappear', 2), row('disappear', 3), row('reloadmap')");
  EXPECT_EQ(world->npcs().length(), 0);
  // Entering anew forgets an absence without a flag, whereas disappear has set flag 100 for the
  // second boy, which outlasts the entry.
  run("row('warp', 0, 0, 0, 0)");
  EXPECT_TRUE(present(1));
  EXPECT_FALSE(present(2));

  // The rows up to the pause run within startScript itself, so the boy is found at 5, 5 before a
  // single frame has passed.
  world->startScript(record("row('moveobject', 3, 5, 5), row('appear', 3), row('pause', 9)"));
  EXPECT_TRUE(world->npcAt({5, 5}).is(object(2)));
}

TEST_F(Gen2People, StrollersKeepToTheirRadiusAndTheirAxis) {
  yard(R"({x = 4, y = 2, sprite = 'SPRITE_BOY', movement = 2, radius = {x = 1, y = 1}},
          {x = 1, y = 5, sprite = 'SPRITE_BOY', movement = 4, radius = {x = 1, y = 1}},
          {x = 5, y = 6, sprite = 'SPRITE_BOY', movement = 3})");
  std::set<std::pair<int, int>> cells[3];
  std::set<Direction> looks;
  // The watch lasts 600 times 30 frames, 18000 in all, so that every cell in reach and all four
  // facings have time to turn up.
  for (int round = 0; round < 600; round++) {
    step(30);
    for (const int index : {1, 2, 3}) cells[index - 1].emplace(object(index).cell().x, object(index).cell().y);
    looks.insert(object(3).facing());
  }
  // A radius of 1 on both axes leaves 3 by 3 cells around the start.
  EXPECT_EQ(cells[0].size(), 9u);
  // The radius allows a step sideways too, but this movement keeps to its column, which leaves
  // rows 4 to 6.
  EXPECT_EQ(cells[1], (std::set<std::pair<int, int>>{{1, 4}, {1, 5}, {1, 6}}));
  EXPECT_EQ(cells[2].size(), 1u);
  EXPECT_EQ(looks.size(), 4u);
}

TEST_F(Gen2People, AStreamTakesItsTimeAndLeavesItsObjectWhereItSays) {
  struct Case {
    const char* bytes;
    Cell end;
    Direction facing;
    int frames;
  };
  for (const auto& [bytes, end, facing, frames] :
       std::vector<Case>{{"0x0f, 0x0c, 0x47", {4, 4}, Direction::down, 32},
                         {"0x0b, 0x13", {5, 3}, Direction::right, 40},  // slow, fast, and no end byte
                         {"0x02, 0x3f, 0x47, 0x0c", {3, 3}, Direction::left, 36},
                         {"0x33, 0x47", {5, 3}, Direction::right, 32},
                         {"0x3b, 0x0d, 0x3a, 0x47", {3, 2}, Direction::down, 16},
                         {"0x39, 0x0e, 0x47", {2, 3}, Direction::down, 16},
                         {"0x4f, 0x0c, 0x47", {3, 3}, Direction::down, 12},  // the length of a dig is no step
                         {"0x4c, 0x4d, 0x56, 0x47", {3, 3}, Direction::down, 104}}) {
    // The boy starts from 3, 3 in every case, so the ends in the table are to be read against that
    // cell.
    yard("{x = 3, y = 3, sprite = 'SPRITE_BOY'}");
    world->startScript(record(std::string("move(2, ") + bytes + ")"));
    int took = 0;
    // The count is of frames after which the world was still busy. The frame that ends the stream
    // is left out, so a stream of 32 takes 33 calls of step.
    for (step(); world->isBusy(); step()) took++;
    EXPECT_EQ(took, frames) << bytes;
    EXPECT_EQ(object(1).cell(), end) << bytes;
    EXPECT_EQ(object(1).facing(), facing) << bytes;
    // A spin, a raised sprite or a slide left over from the stream would carry on into whatever
    // the object does next.
    EXPECT_FALSE(object(1).spinTimer() || object(1).spriteYOffset() || object(1).sliding()) << bytes;
  }
}

TEST_F(Gen2People, ThePlayerFollowsALeaderWithoutAStepBeingCounted) {
  yard("{x = 1, y = 0, sprite = 'SPRITE_BOY'}");
  // The player enters the cell the leader has just left. While the boy goes from 1, 0 over 2, 0
  // and 2, 1 to 2, 2, the player ends at 2, 1; after stopfollow the boy goes on to 2, 3 alone.
  run("row('follow', 2, 0), move(2, 0x0f, 0x0c, 0x0c, 0x47), row('stopfollow'), move(2, 0x0c, 0x47)");
  EXPECT_EQ(where(), "YARD 2 1");
  EXPECT_EQ(object(1).cell(), (Cell{2, 3}));
  EXPECT_EQ(save().stepCount(), 0);
}

TEST_F(Gen2People, ATrainerSeesAlongAFreeLineComesOverAndIsFoughtOnce) {
  game.data().table("gen2Text"_n).set("seen"_n, "You there!");
  yard(R"({x = 2, y = 4, sprite = 'SPRITE_BOY', movement = 7, sight = 3,
           trainer = {event = 200, seenText = 'seen', scriptKey = {row 'endifjustbattled', say 'Well fought.'}}},
          {x = 5, y = 4, sprite = 'SPRITE_BOY', movement = 7, sight = 3, trainer = {event = 201}},
          {x = 5, y = 3, sprite = 'SPRITE_ROCK'})",
       {1, 0});
  game.lua("world.vm.startBattleFn = function(_, _, done) tell('battle') done('win') end");
  // At 2, 0 the player is four cells from the trainer at 2, 4, one beyond his sight of 3. The step
  // down to 2, 1 makes it three, and he comes up to 2, 2.
  EXPECT_EQ(walk("r"), "");
  EXPECT_EQ(walk("d"), "You there!");
  EXPECT_EQ(object(1).cell(), (Cell{2, 2}));
  EXPECT_TRUE(world->events().get(200));
  EXPECT_THAT(told(), HasSubstr("battle"));
  EXPECT_EQ(talk(Direction::down), "Well fought.");
  // This ends at 5, 2, only two cells from the second trainer, but the rock at 5, 3 stands in his
  // line.
  EXPECT_EQ(walk("rrrd"), "");
}

TEST_F(Gen2People, AFollowerComesOnlyAtAModsWishAndKeepsUpOverLedgesAndSeams) {
  addMap("NORTH", {"..", "_.", "..", ".."}, "connections = {south = {mapId = 'SOUTH', offset = 0}}");
  addMap("SOUTH", {"..", ".."}, "connections = {north = {mapId = 'NORTH', offset = 0}}");
  begin("NORTH", {1, 0});
  EXPECT_TRUE(world->follower().current().absent());

  Follower::setShouldSpawn(Function(game.lua("return function(_, world) return world.map.id ~= 'NOWHERE' end")));
  // The way is left to 0, 0, over the ledge to 0, 2, down to 0, 3 and across the seam. Row -1 of
  // SOUTH is thus NORTH's last row, where the follower should be one cell behind.
  walk("lddd");
  step(20);
  EXPECT_EQ(where(), "SOUTH 0 0");
  EXPECT_FALSE(world->follower().at({0, -1}).absent());
  // The follower stands in the very cell the player now enters, so it must not block the way.
  walk("u");
  EXPECT_EQ(where(), "NORTH 0 3");

  const LogWatch log;
  // A hook that raises counts as a refusal: the follower goes, and three frames still log only one
  // line.
  Follower::setShouldSpawn(Function(game.lua("return function() error('no') end")));
  step(3);
  EXPECT_EQ(world->npcs().length(), 0);
  EXPECT_EQ(log.lines().size(), 1u);
}

TEST_F(Gen2People, ABubbleAfterAWalkIsGoneBeforeTheTextThatFollows) {
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  game.lua("world.vm:start({move(0, 0x0C), row('showemote', 0, 0, 15), say 'Oh!'})");
  // No button is pressed in these frames, so the text is still open when the bubble is checked,
  // and the bubble has to end by its own 15 frames.
  step(200);
  EXPECT_EQ(world->effects().emote().frames, 0);
  EXPECT_EQ(settle(), "Oh!");
}

}  // namespace
}  // namespace kirvane::gen2
