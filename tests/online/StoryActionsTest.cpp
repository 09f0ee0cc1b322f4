/*
 * Checks which story actions claim a talk, and what text they give for it. A talk is looked up by
 * map and text id together, and the text for a projected state also depends on the flags and the
 * bag in the save. An empty string there means that there is nothing to say in place of the offer.
 */
#include <gmock/gmock.h>

#include "core/Flags.h"
#include "inventory/Bag.h"
#include "online/client/StoryActions.h"
#include "support/Practice.h"
#include "support/TestGame.h"

namespace kirvane::online {
namespace {

struct StoryActionsTest : testing::Test {
  std::string held(const char* map, const char* text) {
    return QuenvikStoryKirvaneActions::textForProjectedState(data, game.save(), map, text);
  }
  // Declared before game, which is built from it; members are initialised in this order.
  Table data = practice::dataset();
  TestGame game{data};
};

TEST_F(StoryActionsTest, ATalkBelongsToOneKindOfAction) {
  EXPECT_TRUE(QuenvikStoryActions::supports("BRACKWELL_MUSEUM", "TEXT_MUSEUM_CLERK"));
  EXPECT_FALSE(QuenvikStoryItemActions::supports("BRACKWELL_MUSEUM", "TEXT_MUSEUM_CLERK"));
  // The text id alone is not enough: the same clerk on another map is not supported.
  EXPECT_FALSE(QuenvikStoryActions::supports("DAY_CARE", "TEXT_MUSEUM_CLERK"));
  EXPECT_TRUE(QuenvikStoryKirvaneActions::supports("OSTMERE_DOJO", "TEXT_DOJO_MITTOCK_BALL"));
}

TEST_F(StoryActionsTest, ACommittedActionIsToldInTheStorysOwnWords) {
  EXPECT_THAT(QuenvikStoryActions::textFor(data, "guards_drink"), testing::HasSubstr("\f"));
  EXPECT_THAT(QuenvikStoryItemActions::textFor(data, "parcel_pickup"), testing::HasSubstr("PARCEL"));
  // Each kind knows only its own keys, and an unknown one gives an empty string, not an error.
  EXPECT_EQ(QuenvikStoryActions::textFor(data, "parcel_pickup"), "");
  EXPECT_THAT(QuenvikStoryKirvaneActions::offerText(data, "choose_kindlet"), testing::HasSubstr("KINDLET"));
  EXPECT_EQ(QuenvikStoryKirvaneActions::offerText(data, "buy_fish"), "");
}

TEST_F(StoryActionsTest, WhoeverHasNothingToOfferSaysSo) {
  // Evaluated again at each call, so that it follows the flags set in between.
  const auto ball = [&] { return held("TOBRINS_LAB", "TEXT_LAB_KINDLET_BALL"); };
  EXPECT_NE(ball(), "");
  Flags::set(game.save(), "EVENT_ESCORTED_TO_LAB");
  // The ball has its own words before the escort and again once a partner is chosen; only between
  // the two is it silent, leaving room for the offer.
  EXPECT_EQ(ball(), "");
  Flags::set(game.save(), "EVENT_HAS_PARTNER");
  EXPECT_THAT(ball(), testing::HasSubstr("stays with me"));

  const auto scientist = [&] { return held("EMBERHOLM_LAB_FOSSIL_ROOM", "TEXT_EMBERHOLM_LAB_REVIVER"); };
  EXPECT_NE(scientist(), "");
  Bag(game.save(), data).add("AMBER_LUMP");
  EXPECT_EQ(scientist(), "");

  const auto prize = [&] { return held("OSTMERE_DOJO", "TEXT_DOJO_MITTOCK_BALL"); };
  EXPECT_NE(prize(), "");
  Flags::set(game.save(), "EVENT_DOJO_MASTER_BEATEN");
  EXPECT_EQ(prize(), "");
  Flags::set(game.save(), "EVENT_GOT_CLOGGAN");
  // Taking the other prize closes this one too, though its own was never taken.
  EXPECT_NE(prize(), "");
  EXPECT_EQ(held("TESSOCH_ROOF_HOUSE", "TEXT_ROOF_HOUSE_NUBBET"), "");
}

}  // namespace
}  // namespace kirvane::online
