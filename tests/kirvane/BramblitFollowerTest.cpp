/*
 * Checks who counts as the following starter and how its happiness and mood change through events
 * and steps. Its state lives in the save, while the edition is a global setting that decides
 * whether any of it applies. Events name the monster they happened to, or none if they concern the
 * whole party.
 */
#include "kirvane/BramblitFollower.h"

#include <gtest/gtest.h>

#include "core/GameVersion.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

using Follower = BramblitFollower;
using Reason = Follower::Reason;

struct BramblitFollowerTest : testing::Test {
  BramblitFollowerTest() { GameVersion::set("corsel"); }
  // The edition outlives the test, so it is set back for whichever runs next.
  ~BramblitFollowerTest() override { GameVersion::set("oxa"); }
  // Gives -1 while the save has no happiness yet, which tells untouched from 0.
  int happiness() const { return save.get("bramblitHappiness"_n).integer(-1); }

  Table save{literal(R"({player = {name = 'ANN', id = 7}, party = {{species = 'PECKIT', ot = 'ANN', otId = 7, hp = 9},
                                                                 {species = 'BRAMBLIT', ot = 'ANN', otId = 7, hp = 9}}})")};
  // Both are read from save, which therefore has to be declared first.
  Monster other{save.table("party"_n).get(1)}, starter{save.table("party"_n).get(2)};
};

TEST_F(BramblitFollowerTest, IsOnlyThePlayersOwnAndOnlyInTheThirdEdition) {
  EXPECT_TRUE(Follower::isStarterBramblit(save, starter));
  EXPECT_FALSE(Follower::isStarterBramblit(save, other));
  // The name and the id must both match; a missing id is no match. Fainting, tested next, makes no
  // difference.
  for (const char* traded : {"{species = 'BRAMBLIT', ot = 'BEN', otId = 7}", "{species = 'BRAMBLIT', ot = 'ANN'}"})
    EXPECT_FALSE(Follower::isStarterBramblit(save, Monster(literal(traded)))) << traded;
  starter.hp(0);
  EXPECT_TRUE(Follower::starterInParty(save));

  starter.hp(9);
  GameVersion::set("oxa");
  EXPECT_FALSE(Follower::starterInParty(save));
  EXPECT_FALSE(Follower::isFollowingDisabled(Table(literal("{bramblitBrennockSleepScene = true}"))));
  Follower::modifyHappiness(save, Reason::levelUp, starter);
  Follower::countStep(save);
  // Only player and party are left in the save: in the other edition neither the event nor the
  // step may write anything.
  EXPECT_EQ(save.entries().size(), 2u);
}

TEST_F(BramblitFollowerTest, HappinessMovesByItsBandAndStaysAByte) {
  // The gain shrinks as happiness grows: 100 gains 3, and 254 stops at 255. The impossible 9000
  // counts as 255 before the trade takes 20.
  for (const auto& [before, reason, after] : {std::tuple{Value(), Reason::levelUp, 95},
                                              {100, Reason::levelUp, 103},
                                              {254, Reason::levelUp, 255},
                                              {9000, Reason::trade, 235},
                                              {2, Reason::carelessTrainer, 0}}) {
    save.set("bramblitHappiness"_n, before);
    Follower::modifyHappiness(save, reason, starter);
    EXPECT_EQ(happiness(), after) << before.shown();
  }
}

TEST_F(BramblitFollowerTest, MindsWhatBefallsItselfEvenOnceItHasLeftTheParty) {
  Follower::modifyHappiness(save, Reason::levelUp, other);
  EXPECT_EQ(happiness(), -1);
  Follower::modifyHappiness(save, Reason::gymLeader);
  EXPECT_EQ(happiness(), 93);
  save.table("party"_n).remove(2);
  // With the starter out of the party the badge adds nothing, but being deposited names the
  // starter itself and still costs 3.
  Follower::modifyHappiness(save, Reason::gymLeader);
  Follower::modifyHappiness(save, Reason::deposited, starter);
  EXPECT_EQ(happiness(), 90);
}

TEST_F(BramblitFollowerTest, ALongWalkEndsASulkAndMakesItFonder) {
  Follower::modifyHappiness(save, Reason::trade, starter);
  EXPECT_EQ(Follower::feeling(save, starter), Follower::Feeling::cross);
  // These 255 steps end the sulk but bring no happiness yet; the 256th adds 2 and sets the counter
  // back to 0.
  for (int step = 0; step < 255; step++) Follower::countStep(save);
  EXPECT_EQ(Follower::feeling(save, starter), Follower::Feeling::unsure);
  EXPECT_EQ(happiness(), 80);
  Follower::countStep(save);
  EXPECT_EQ(happiness(), 82);
  EXPECT_EQ(save.get("bramblitWalkSteps"_n).integer(-1), 0);
}

}  // namespace
}  // namespace kirvane
