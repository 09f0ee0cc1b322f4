/*
 * Steps the ride without a screen to check landings, points and its end, then plays the whole
 * minigame with one button to check the stored score and the closing callback.
 */
#include <gtest/gtest.h>

#include "core/StateStack.h"
#include "support/Practice.h"
#include "support/TestGame.h"
#include "ui/field/surfing/SurfingMinigame.h"

namespace kirvane {
namespace {

using enum SurfRide::State;

// At full speed and from a rising wave.
SurfRide afterAJump(int stepsOfSpin) {
  SurfRide ride;
  while (ride.x() < 600 || SurfRide::slope(ride.x()) < 0.25) ride.step({});
  ride.step({.hop = true});
  // Spin is held for the first `stepsOfSpin` steps of the flight, and the loop ends on the step
  // that lands.
  for (int step = 0; ride.state() == flying; step++) ride.step({.spin = step < stepsOfSpin});
  return ride;
}

TEST(SurfRide, PaysForUprightLandingsAndMoreForASpin) {
  // 34 steps of spin come round to a landing that counts as upright, while 18 end in the water and
  // earn nothing.
  const SurfRide plain = afterAJump(0), half = afterAJump(18), whole = afterAJump(34);
  EXPECT_EQ(plain.state(), riding);
  EXPECT_GT(plain.score(), 0);
  EXPECT_EQ(whole.score(), plain.score() + SurfRide::SPIN_POINTS);
  EXPECT_EQ(half.state(), swimming);
  EXPECT_EQ(half.score(), 0);
}

TEST(SurfRide, LastsAMinuteAndLetsTheLastJumpLand) {
  SurfRide ride;
  // Leaves exactly one step, which is spent on the hop: the time is then up, but the ride isn't
  // over until it lands.
  for (int step = 1; step < SurfRide::STEPS; step++) ride.step({});
  EXPECT_EQ(ride.score(), 0);
  ride.step({.hop = true});
  EXPECT_FALSE(ride.isOver());
  while (ride.state() == flying) ride.step({});
  EXPECT_TRUE(ride.isOver());
}

TEST(SurfingMinigame, KeepsOnlyABetterScoreAndTellsOnceThatItIsOver) {
  for (const auto& [before, improves] : {std::pair{0, true}, {5000, false}}) {
    TestGame game(practice::dataset("corsel"));
    game.save().set("surfingHighScore"_n, before);
    int ends = 0;
    game.stack().push(Held<SurfingMinigame>::make(game, action([&] { ends++; })));
    // Twice as many presses as the ride has steps, so many still arrive after the end and must not
    // call back again.
    for (int presses = 0; presses < 2 * SurfRide::STEPS; presses++) game.press(Button::a);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(game.save().get("surfingHighScore"_n).integer() > before, improves);
  }
}

}  // namespace
}  // namespace kirvane
