/*
 * Tests the gym leaders' badge and machine and the guides' reaction to a win. Leaders are driven
 * through real conversations with a full and then an emptied bag, while the guides and the last
 * test start from flags written straight into the save. Progress is read back from the text, the
 * bag and the list of battles.
 */
#include "story/StoryTest.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct GymsTest : StoryTest {
  GymsTest() { addMonster("RIPPLIN", 12); }
};

TEST_F(GymsTest, ALeaderKeepsTheMachineUntilTheBagHasRoom) {
  enter("BRACKWELL_GYM", {10, 1});
  EXPECT_THAT(talkTo("BRACKWELL_GYM_GUIDE", "n"), testing::ContainsRegex("think aloud.*Rock shrugs"));
  fillBag();
  EXPECT_THAT(talkTo("BRACKWELL_GYM_ROWDEN"), HasSubstr("as tight as"));
  // Asking twice with a full bag shows that the leader neither fights again nor hands over a
  // second badge; the machine alone is held back.
  EXPECT_THAT(talkTo("BRACKWELL_GYM_ROWDEN"), HasSubstr("as tight as"));
  EXPECT_EQ(held("BOULDERBADGE"), 1);
  emptyBag();
  EXPECT_THAT(talkTo("BRACKWELL_GYM_ROWDEN"), HasSubstr("TM01"));
  EXPECT_THAT(talkTo("BRACKWELL_GYM_ROWDEN"), HasSubstr("Go east"));
  EXPECT_THAT(battles, ElementsAre("OPP_ROWDEN 1"));
  EXPECT_EQ(held("TM_BIDE"), 1);
  EXPECT_THAT(talkTo("BRACKWELL_GYM_GUIDE"), HasSubstr("One down"));
}

TEST_F(GymsTest, EveryGuideNoticesTheWin) {
  for (const auto& [map, guide, leader] : {std::tuple{"MERROW_GYM", "MERROW_GYM_GUIDE", "MARISSE"},
                                           {"DUNHAVEN_GYM", "DUNHAVEN_GYM_GUIDE", "VOLLEN"},
                                           {"TESSOCH_GAME_HALL", "GAME_HALL_GUIDE", "IVERNE"},
                                           {"FENMARK_GYM", "FENMARK_GYM_GUIDE", "NOXLEY"},
                                           {"OSTMERE_GYM", "OSTMERE_GYM_GUIDE", "SEREVA"},
                                           {"EMBERHOLM_GYM", "EMBERHOLM_GYM_GUIDE", "ASHGAR"},
                                           {"SORVALE_GYM", "SORVALE_GYM_GUIDE", "MORDECK"}}) {
    enter(map, {8, 8});
    const std::string before = talkTo(guide);
    // The map is not entered again, so the guide has to look at the flag when spoken to. For
    // MARISSE the flag written is EVENT_MARISSE_BEATEN.
    lua(std::string("game.save.flags.EVENT_") + leader + "_BEATEN = true");
    EXPECT_NE(talkTo(guide), before) << guide;
  }
}

TEST_F(GymsTest, AMachineThatIsInTheBagAlreadyIsNotGivenAgain) {
  // The leader is beaten but his gift is not marked as given. Finding the machine in the bag must
  // set that mark without adding a second one.
  setFlags({"EVENT_ROWDEN_BEATEN"});
  hand("TM_BIDE");
  enter("BRACKWELL_GYM", {10, 1});
  EXPECT_THAT(talkTo("BRACKWELL_GYM_ROWDEN"), HasSubstr("Go east"));
  EXPECT_TRUE(flag("EVENT_ROWDENS_GIFT_GIVEN"));
  EXPECT_EQ(held("TM_BIDE"), 1);
}

}  // namespace
}  // namespace kirvane
