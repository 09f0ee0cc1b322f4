/*
 * Checks how many steps of fixed length FixedStep runs for the time it is given. Clock counts the
 * steps of one update, and accum, read through the table that mods see, is the time not yet spent.
 * Some tests install their own step function, after which Clock's count stands still.
 */
#include "core/FixedStep.h"

#include <gmock/gmock.h>

namespace kirvane {
namespace {

constexpr double STEP = FixedStep::STEP;

struct Clock : FixedStep {
  Clock() {
    init([this](double seconds) {
      EXPECT_EQ(seconds, STEP);
      steps++;
    });
  }
  int after(double seconds) {
    steps = 0;
    update(seconds);
    return steps;
  }
  double accum() const { return face().get("accum"_n).number(); }
  int steps = 0;
};

TEST(FixedStep, RunsOneStepAFrameOnADisplayThatJitters) {
  Clock steady, jittery;
  for (int frame = 0; frame < 600; frame++) ASSERT_EQ(steady.after(STEP), 1) << frame;
  // The two frame lengths add up to 0.03333 s. The first frame is too short for a step, and what
  // it leaves over lets each later frame, short or long, run exactly one.
  for (int frame = 0; frame < 600; frame++)
    ASSERT_EQ(jittery.after(frame % 2 ? 0.01833 : 0.015), frame == 0 ? 0 : 1) << frame;
}

TEST(FixedStep, CatchesUpAfterAStallOnlyAsFarAsItMay) {
  Clock clock;
  EXPECT_EQ(clock.after(1), 15);
  EXPECT_NEAR(clock.accum(), 0, 1e-9);
  clock.allow(200 * STEP * 1.5);
  EXPECT_EQ(clock.after(200 * STEP), 200);
  EXPECT_EQ(clock.after(10), 300);
  clock.init([](double) {});
  EXPECT_EQ(clock.face().get("maxAccum"_n).number(), 200 * STEP * 1.5);
}

TEST(FixedStep, TimeThatRunsBackIsPaidBackFirst) {
  Clock clock;
  EXPECT_EQ(clock.after(-STEP), 0);
  EXPECT_EQ(clock.after(STEP), 0);
  EXPECT_EQ(clock.after(STEP), 1);
}

TEST(FixedStep, GoesOnAfterATimeThatIsNoNumberAndHeedsWhatModsWrite) {
  Clock clock;
  EXPECT_EQ(clock.after(std::nan("")), 0);
  clock.face().set("accum"_n, STEP);
  EXPECT_EQ(clock.after(STEP), 2);
}

TEST(FixedStep, RunsOneStepAfterALongJobHoweverLongTheFrameWas) {
  Clock clock;
  int steps = 0;
  clock.init([&](double) {
    if (++steps == 3) clock.discardCatchup();
  });
  clock.update(10 * STEP);
  EXPECT_EQ(steps, 3) << "the job ends the burst it ran in";
  clock.update(0.2);
  EXPECT_EQ(steps, 4);
  EXPECT_DOUBLE_EQ(clock.accum(), STEP / 2);
}

TEST(FixedStep, AFailedStepCountsAsTaken) {
  Clock clock;
  int steps = 0;
  clock.init([&](double) {
    if (++steps == 2) throw Error("broken");
  });
  EXPECT_THROW(clock.update(3 * STEP), Error);
  // The step that threw was already paid for, so with no new time only the third of the three
  // remains.
  clock.update(0);
  EXPECT_EQ(steps, 3);
}

}  // namespace
}  // namespace kirvane
