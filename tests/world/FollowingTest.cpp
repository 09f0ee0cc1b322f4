/*
 * Checks how the follower keeps its place near the player: frame by frame while walking, across
 * map seams, ledges and doors, and around scripted scenes. FollowedWorld sets the party that
 * brings the follower out, and behind() turns its state into one string for the tests to compare.
 * A test enters a map, drives buttons or Lua, lets frames pass, and then reads where() for the
 * player and behind() for the follower. The game version is shared by the whole process, so the
 * fixture sets it when it starts and puts it back when it ends. The last test drops the small maps
 * and lets a Lua explorer roam the practice world, checking the follower on each frame.
 */
#include <gtest/gtest.h>

#include "base/Random.h"
#include "core/GameVersion.h"
#include "kirvane/BramblitFollower.h"
#include "support/Practice.h"
#include "support/TestWorld.h"

namespace kirvane {
namespace {

struct FollowedWorld : TestWorld {
  // The starter carries the player's own name and id and stands second in the party, so the
  // follower has to be found behind another monster. It stays a Lua global so that tests can hurt
  // it, remove it and put the same table back.
  explicit FollowedWorld(const Table& data = {}) : TestWorld(data) {
    GameVersion::set("corsel");
    lua(R"(local save = game.save
           starter = {species = 'BRAMBLIT', hp = 9, ot = save.player.name, otId = save.player.id}
           save.party = {{species = 'PECKIT', hp = 9}, starter})");
  }
  ~FollowedWorld() override { GameVersion::set("oxa"); }

  Entity follower() const { return Entity(BramblitFollower::current(world.face())); }
  // Keeps apart two ways of not being seen: "away" means there is no follower entity at all, while
  // "unseen" means that one exists but has no sprite at the moment. Otherwise the result is its
  // cell, such as "2,4".
  std::string behind() const {
    const Entity walker = follower();
    if (walker.absent()) return "away";
    if (walker.spriteId().empty()) return "unseen";
    return std::to_string(walker.cell().x) + "," + std::to_string(walker.cell().y);
  }
  // Adds the horizontal and vertical pixel distances, so a follower one cell behind gives exactly
  // Cell::PIXELS, also halfway through a step. It needs a follower that is present.
  double gap() const {
    return std::abs(follower().px() - world.player().px()) + std::abs(follower().py() - world.player().py());
  }
};

struct FollowingTest : testing::Test, FollowedWorld {};

TEST_F(FollowingTest, KeepsOneCellBehindInEveryFrameAlsoOverASeamAndInAScene) {
  enter("TOWN", {5, 1}, Direction::left);
  const auto keepsUp = [&](Button button, int steps) {
    hold(button);
    for (int i = 0; i < steps; i++) {
      step();
      ASSERT_EQ(gap(), Cell::PIXELS) << where();
    }
    release(button);
  };
  // Sixteen frames make one step, from 5,1 to 4,1. The next 32 make two: to 4,0 and then over the
  // seam to ROUTE 2,3.
  keepsUp(Button::left, 16);
  keepsUp(Button::up, 32);
  ASSERT_EQ(where(), "ROUTE 2,3 up");
  // The cell is counted in ROUTE's coordinates although the follower has yet to cross, so row 4
  // lies one past the player's row 3.
  EXPECT_EQ(behind(), "2,4") << "still in the town";
  run("{'move_player', 'up', 2}");
  // The 40 frames outlast the scripted walk of two cells, so the gap is also checked while the
  // player comes to rest at 2,1.
  keepsUp(Button::b, 40);
  EXPECT_EQ(behind(), "2,2");
  // The follower is itself one of the map's npcs, so a count of one means that crossing the seam
  // left no second copy behind.
  EXPECT_EQ(world.npcs().length(), 1);
}

TEST_F(FollowingTest, ChangesPlacesWithAPlayerWhoTurnsBackInADeadEnd) {
  enter("ROUTE", {2, 2}, Direction::down);
  walk("dd");
  ASSERT_EQ(where(), "TOWN 4,0 down");
  // The follower stands on ROUTE 2,3, the very cell the player steps back onto. The two swap, and
  // it ends on 2,4, which is the player's old TOWN 4,0 seen from ROUTE.
  walk("u");
  EXPECT_EQ(where(), "ROUTE 2,3 up");
  EXPECT_EQ(behind(), "2,4");
  step();
  EXPECT_EQ(follower().facing(), Direction::up);
}

TEST_F(FollowingTest, WaitsAboveALedgeAndHopsWhenTheLandingIsFree) {
  enter("TOWN", {3, 3}, Direction::left);
  // The ledge carries the player two cells, from 3,3 to 3,5. The follower moves up to 3,3 and must
  // wait there, because its landing cell is the one the player stands on.
  walk("d");
  ASSERT_EQ(where(), "TOWN 3,5 down");
  EXPECT_EQ(behind(), "3,3");
  hold(Button::right);
  ASSERT_TRUE(stepUntil([&] { return follower().hopHeight() > 8; }, 20));
  release(Button::right);
  settle();
  EXPECT_EQ(behind(), "3,5");
  EXPECT_FALSE(follower().moving());
}

TEST_F(FollowingTest, IsBesideThePlayerAfterAWarpAndComesOutOfADoorAfterThem) {
  enter("TOWN", {4, 3}, Direction::up);
  EXPECT_EQ(behind(), "4,4");
  walk("u");
  ASSERT_EQ(where(), "HOUSE 2,5 up");
  EXPECT_EQ(behind(), "3,5");
  hold(Button::down);
  ASSERT_TRUE(stepUntil([&] { return world.map().id() == "TOWN"; }));
  release(Button::down);
  // Just after the map changes the follower exists but isn't drawn. It shows once the player has
  // cleared the door at 4,2, and that is the cell it comes out on.
  EXPECT_EQ(behind(), "unseen");
  settle();
  EXPECT_EQ(behind(), "4,2");
  // Writing the cells directly skips any walking. The follower is then put behind the player again
  // instead of walking the distance: the player faces down at 8,6, so it gets 8,5.
  lua("ow.player.cellX, ow.player.cellY = 8, 6");
  step();
  EXPECT_EQ(behind(), "8,5") << "after a mod's leap";
}

TEST_F(FollowingTest, IsAwayForAsLongAsItCannotWalkAlong) {
  lua("game.data.field.bikeRiding = {tilesets = {'OVERWORLD'}}");
  enter("TOWN", {5, 3}, Direction::right);
  // Each pair holds a change and its undoing, and the loop doesn't enter the map again. A follower
  // that is away must therefore leave the npc list within one frame and be back at 4,3 one frame
  // after the undoing.
  for (const auto& [away, back] : {std::pair{"game.save.onBike = true", "game.save.onBike = false"},
                                   {"starter.hp = 0", "starter.hp = 1"},
                                   {"game.save.party[2] = nil", "game.save.party[2] = starter"},
                                   {"game.save.bramblitInBall = true", "game.save.bramblitInBall = false"}}) {
    lua(away);
    step();
    EXPECT_EQ(behind(), "away") << away;
    EXPECT_EQ(world.npcs().length(), 0) << away;
    EXPECT_FALSE(BramblitFollower::isFollowingDisabled(world.face())) << "menus would refuse it";
    lua(back);
    step();
    EXPECT_EQ(behind(), "4,3") << back;
  }
  enter("TOWN", {6, 4}, Direction::up);
  EXPECT_EQ(behind(), "away") << "surfing";
  // The player steps ashore from 6,4 to 6,3. The cell behind is water, so the follower appears
  // beside them at 7,3.
  walk("u");
  EXPECT_EQ(behind(), "7,3") << "not on the water";
  GameVersion::set("oxa");
  enter("TOWN", {5, 3});
  walk("r");
  EXPECT_EQ(behind(), "away");
}

TEST_F(FollowingTest, TakesAFaintFromPoisonToHeart) {
  // With the poison counter at 3, the next step is the one that hurts, and it takes the starter's
  // last hit point. That step still counts as walked.
  lua("starter.hp, starter.status = 1, 'PSN' game.save.poisonSteps = 3");
  enter("TOWN", {5, 3}, Direction::right);
  press(Button::right);
  read();
  step();
  EXPECT_EQ(behind(), "away");
  EXPECT_EQ(save().get("bramblitHappiness"_n).integer(), 85);
  EXPECT_EQ(save().get("bramblitWalkSteps"_n).integer(), 1);
}

TEST_F(FollowingTest, AnswersWithTheBubbleOfItsMoodOrThePlainOneNearestToIt) {
  enter("TOWN", {5, 3}, Direction::right);
  // The player looks at the follower on 4,3. It is turned up first, so that its facing right
  // afterwards proves that it turned to the player.
  lua("ow.player.facing, ow.follower.facing = 'left', 'up'");
  // The changes add up from case to case. The fourth leaves only a skull and a heart to choose
  // from, so the high happiness of the third case gives the heart, number 5, and the paralysis
  // then gives the skull, number 4.
  for (const auto& [change, bubble] :
       {std::pair{"", 2},
        {"game.save.bramblitMood = 60", 1},
        {"game.save.bramblitMood, game.save.bramblitHappiness = 128, 255", 3},
        {"game.data.field.emotionBubbles = {bubbles = {{}, {}, {}, {name = 'SKULL_BUBBLE'}, {name = 'HEART_BUBBLE'}}}",
         5},
        {"starter.status = 'PAR'", 4}}) {
    lua(change);
    press(Button::a);
    EXPECT_EQ(lua("return ow.emote.npc == ow.follower and ow.emote.bubble").integer(), bubble) << change;
    EXPECT_EQ(follower().facing(), Direction::right);
    EXPECT_LT(settle(), 60);
  }
}

TEST_F(FollowingTest, ComesOutAndMakesWayWhenASceneSaysSoAndCatchesUpAfterIt) {
  lua("game.save.bramblitInBall = true");
  enter("HOUSE", {5, 3}, Direction::right);
  // Clearing the field doesn't bring the follower out while the scene runs: it is still away after
  // 3 frames and present after 7, once the spawn row has run. The madeWay field is set by the last
  // row and so marks the end of the move aside.
  run("{'set_field', 'bramblitInBall', false}, {'wait', 5}, {'spawn_bramblit_follower'}, {'wait', 5},"
      "{'bramblit_make_way'}, {'set_field', 'madeWay', true}");
  step(3);
  EXPECT_EQ(behind(), "away");
  step(4);
  EXPECT_EQ(behind(), "4,3");
  ASSERT_TRUE(stepUntil([&] { return save().get("madeWay"_n).truthy(); }));
  EXPECT_EQ(behind(), "5,4");
  EXPECT_FALSE(world.followerMakeWay({}));

  // The script leads it from 5,4 over 3,4 to 3,5, away from the player. Once the player walks on
  // to 3,2, it has to find its way back to the cell behind them.
  lua("ow.runner:run({{'walk_npc', ow.follower.def.index, {'left', 'left', 'down'}}})");
  settle();
  EXPECT_EQ(behind(), "3,5");
  walk("ull");
  step(16);
  EXPECT_EQ(behind(), "4,2");
}

TEST_F(FollowingTest, StaysWhereItSleepsUntilThePlayerLeaves) {
  enter("HOUSE", {2, 4});
  lua("ow.bramblitBrennockSleepScene = true");
  walk("d");
  EXPECT_EQ(behind(), "2,3");
  // Here following counts as disabled, unlike in the cases where the follower is merely away.
  EXPECT_TRUE(BramblitFollower::isFollowingDisabled(world.face()));
  lua("ow:startWarpTo('TOWN', 5, 3, 'right')");
  settle();
  walk("r");
  EXPECT_EQ(behind(), "5,3");
}

TEST(FollowingInThePracticeWorld, StaysCloseAllTheWayAndIsTroddenOnByNobody) {
  // The random generator is shared by the whole process, so it is seeded here to make the
  // explorer's walk repeatable.
  gameRandom() = Random(1);
  FollowedWorld game(practice::dataset());
  game.lua("game.save.lastOutdoor = {id = 'WISKET_TOWN', x = 5, y = 6}");
  game.lua("game.data.encounters, game.data.trainer_headers = {}, {}");  // the explorer doesn't fight
  game.enter("OXAS_ATTIC", {3, 6});
  const Function explorer(
      game.lua("return coroutine.wrap(function() return dofile('tests/app/drivers/lib/explorer.lua')(game) end)"));
  // Each call resumes the explorer's coroutine for one frame, and the first value it gives back
  // that isn't absent ends the walk. The limit turns an explorer that is stuck into a failure
  // instead of an endless loop.
  for (int steps = 0; explorer({})[0].absent(); steps++) {
    ASSERT_LT(steps, 100'000);
    game.step();
    ASSERT_FALSE(game.follower().absent()) << game.where();
    // Up to two cells are allowed here, since the follower may lag at ledges and doors. Looking up
    // its cell must also find the follower itself, which fails if another character is found
    // there.
    ASSERT_LE(game.gap(), 2 * Cell::PIXELS) << game.where();
    ASSERT_TRUE(game.world.npcAtCell(game.follower().cell()).is(game.follower())) << game.where();
  }
}

}  // namespace
}  // namespace kirvane
