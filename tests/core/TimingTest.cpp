/*
 * Checks the width of the HP bar and the frames its drain takes, both in one sum and point by
 * point.
 */
#include "core/Timing.h"

#include <gmock/gmock.h>

namespace kirvane {
namespace {

TEST(Timing, TheBarShowsAtLeastOnePixelOfWhoeverStands) {
  EXPECT_EQ(Timing::hpBarPixels(1, 150), 1);
  EXPECT_EQ(Timing::hpBarPixels(150, 150), 48);
  // Values over the maximum are not capped: 200 * 48 / 150 = 64.
  EXPECT_EQ(Timing::hpBarPixels(200, 150), 64);
  EXPECT_EQ(Timing::hpBarPixels(0, 150), 0);
  EXPECT_EQ(Timing::hpBarPixels(10, 0), 0);
}

TEST(Timing, ADrainCostsItsPointsItsPixelsAndItsEnd) {
  struct Case {
    int from, to;
    bool playerSide;
    int steps;
  };
  // On the player's side 150 points, 48 pixels at two frames each and 6 closing frames make 252;
  // the other side skips the points and closes in 5, so 96 + 5 = 101.
  for (const Case& c : {Case{150, 0, true, 252}, Case{150, 0, false, 101}, Case{10, 0, true, 22}, Case{0, 10, true, 22},
                        Case{7, 7, true, 6}, Case{7, 7, false, 5}}) {
    SCOPED_TRACE(testing::Message() << c.from << " to " << c.to);
    EXPECT_EQ(Timing::hpDrainFrames(c.from, c.to, 150, c.playerSide), c.steps);
    int walked = Timing::hpDrainClosingFrames(c.playerSide);
    for (int hp = c.from; hp != c.to; hp += c.to < c.from ? -1 : 1)
      walked += Timing::hpDrainStepFrames(hp, hp + (c.to < c.from ? -1 : 1), 150, c.playerSide);
    EXPECT_EQ(walked, c.steps);
  }
}

}  // namespace
}  // namespace kirvane
