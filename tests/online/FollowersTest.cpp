/*
 * Checks where OnlineFollowers puts the monster that trails an owner, and when it asks for a
 * sprite. The fixture keeps one owner whose movement the tests edit by hand; sync passes it on at
 * a chosen render tick and reads the entities back as text. A lambda stands in for the sprite
 * lookup and notes each question in asked, which tells a remembered answer from a new question.
 * The last test calls spriteFromMods directly.
 */
#include <gmock/gmock.h>

#include "online/followers/OnlineFollowers.h"
#include "support/TestGame.h"

namespace kirvane::online {
namespace {

using testing::ElementsAre;

struct FollowersTest : testing::Test, TestGame {
  OnlineFollowers followers{[this](const Game&, PlayerId owner, const OnlineFollowers::Presentation& presentation) {
    asked.push_back(std::to_string(owner) + (presentation.shiny ? " shiny " : " ") +
                    std::to_string(presentation.speciesId));
    // Species 0 gets an absent table, and a follower without a sprite must not show up among the
    // entities.
    return presentation.speciesId == 0 ? Table() : Table::make();
  }};
  std::vector<std::string> asked;
  OnlineFollowers::Route route{"world", "TOWN", "shard", 1};
  OnlineFollowers::Followed owner{{42, 10, 10, Direction::up}, {25}};

  std::string sync(double renderTick = 0) {
    followers.sync(*this, route, {owner}, renderTick);
    return where();
  }
  // Pixels divided by 16 give cells, so 152 pixels read as 9.5. Without entities the text is
  // empty.
  std::string where() const {
    std::string all;
    for (const Entity& one : followers.entities())
      all += Value(one.px() / 16).shown() + "," + Value(one.py() / 16).shown() + " " + one.get("facing"_n).text();
    return all;
  }
  // The owner is on its way from where it stands.
  std::string sets(Direction way, Tick start, double renderTick) {
    // The step before has to be landed first, or the new one would set out from the cell that the
    // owner has already left.
    land();
    const Cell to = Cell{}.toward(way);
    owner.facing = way;
    owner.movement = {start, start + 4, owner.x, owner.y, owner.x + to.x, owner.y + to.y};
    return sync(renderTick);
  }
  void land() {
    if (!owner.movement) return;
    owner.x = owner.movement->toX;
    owner.y = owner.movement->toY;
    owner.movement.reset();
  }
};

TEST_F(FollowersTest, WalksEachStepOfItsOwnerDuringTheNextOne) {
  EXPECT_EQ(sync(), "10,11 up");
  EXPECT_EQ(sets(Direction::up, 100, 102), "10,10 up");  // to where the owner set out, and waits
  EXPECT_EQ(sets(Direction::left, 104, 104), "10,10 up");
  EXPECT_EQ(sync(106), "10,9.5 up");
  const Entity follower = followers.entities()[0];
  EXPECT_TRUE(follower.ledByServer());
  EXPECT_EQ(follower.get("animClock"_n).integer(), 6);
  EXPECT_EQ(follower.target(), (Cell{10, 9}));
  EXPECT_EQ(follower.call("walkPhase"_n, {})[0].integer(), 1);
  EXPECT_EQ(sync(108), "10,9 up");
  land();
  EXPECT_EQ(sync(120), "10,9 up");
  EXPECT_FALSE(follower.ledByServer());
  EXPECT_TRUE(follower.stepFlip());
}

TEST_F(FollowersTest, JumpsAreTakenWithoutAWalk) {
  sync();
  sets(Direction::up, 100, 102);
  land();
  owner.x = 3;
  owner.y = 4;
  owner.facing = Direction::right;
  EXPECT_EQ(sync(110), "2,4 right");  // warped
  sets(Direction::right, 120, 120);
  // The step before ended in column 4 and this one sets out from column 20, so there is no path to
  // walk and the follower is put down at once.
  owner.movement->toX = owner.x = 20;
  owner.movement->startTick = 130;
  owner.movement->fromX = 20;
  EXPECT_EQ(sync(130), "20,4 right");  // its steps don't meet
  // Fifteen steps of four ticks each start two ticks apart. The first sets out from row 4 and the
  // last from row 18, which is where the follower has to stand.
  for (Tick start = 200; start < 230; start += 2) sets(Direction::down, start, 0);
  EXPECT_EQ(where(), "20,18 down");  // steps that overlap, and more of them than are kept
}

TEST_F(FollowersTest, AsksForASpriteOncePerMonsterAndRoute) {
  sync();
  sync();
  owner.follower.shiny = true;
  sync();
  owner.follower = {0};
  EXPECT_EQ(sync(), "");  // nobody has one
  sync();
  // A new epoch makes it ask again, and so does a sync without the owner. With the first question
  // for species 0 that makes three times "42 0".
  route.epoch = 2;
  sync();
  followers.sync(*this, route, {}, 0);
  sync();
  EXPECT_THAT(asked, ElementsAre("42 25", "42 shiny 25", "42 0", "42 0", "42 0"));
}

TEST_F(FollowersTest, ModsAreToldNoMoreThanTheSpeciesAndTheirAnswerIsChecked) {
  const OnlineFollowers::Presentation shiny{25, true};
  EXPECT_TRUE(OnlineFollowers::spriteFromMods(*this, 42, shiny).absent());
  hooks->wrap("online.follower_sprite",
              lua("return function(next, request, context) local n = 0 for _ in pairs(request) do n = n + 1 end "
                  "seen = n .. request.player_id .. request.variant .. context.role return answer end"));
  EXPECT_TRUE(OnlineFollowers::spriteFromMods(*this, 42, shiny).absent());
  // Three fields in the request, then player 42, the variant and the role, run together. The
  // global answer was still nil in this call, which counts as no sprite.
  EXPECT_EQ(globals.get("seen"_n).text(), "342shinyremote");
  for (const char* answer : {"7", "{image = '', frames = 1}", "{image = 'x', frames = 33}",
                             "{image = 'x', frames = 1.5}", "{image = 'x', frames = 1, frameWidth = 0}",
                             "{image = 'x', frames = 1, anchorX = 513}", "{image = 'x', frames = 1, walker = 1}"}) {
    lua("answer = " + std::string(answer));
    EXPECT_THROW(OnlineFollowers::spriteFromMods(*this, 42, shiny), Error) << answer;
  }
}

}  // namespace
}  // namespace kirvane::online
