#include "online/gen2/client/MovementPresentation.h"

#include <gtest/gtest.h>

namespace kirvane::gen2::wire {
namespace {

constexpr double FRAME = 1.0 / 60;
constexpr int STEP_TICKS = 16;

// A player who walks to the right from 1 1, a step in 16 ticks.
struct Walk : testing::Test {
  Walk() {
    snapshot.zone = snapshot.field.mapId = "Z";
    snapshot.field.epoch = "e";
    player.zoneId = "Z";
    player.ackSeq = 1;
    step({1, 1}, 100);
  }
  void step(Cell from, Tick start) {
    player.cell = from;
    player.movement = PlayerMovement{"Z",
                                     "Z",
                                     from,
                                     from.toward(Direction::right),
                                     Direction::right,
                                     PlayerMovement::Transition::step,
                                     start,
                                     start + STEP_TICKS};
    snapshot.serverTick = start;
  }
  // So many frames on; gives where the player is seen, or -1.
  double go(int frames = 1) {
    for (int i = 0; i < frames; i++)
      walk.update({snapshot, player, renderTick++, held}, FRAME, [&](Cell, Direction) { return isOpen; });
    return walk.position() ? walk.position()->x : -1;
  }

  Snapshot snapshot;
  Player player;
  MovementPresentation walk;
  std::optional<Direction> held = Direction::right;
  double renderTick = 100;
  bool isOpen = true;
};

TEST_F(Walk, AHeldDirectionLeadsOnByOneStepAtMost) {
  EXPECT_EQ(go(), 1);
  EXPECT_DOUBLE_EQ(go(8), 1.5);
  EXPECT_FALSE(walk.hint());
  EXPECT_GT(go(10), 2);
  ASSERT_TRUE(walk.hint());
  EXPECT_EQ(walk.hint()->from, (Cell{2, 1}));
  EXPECT_EQ(walk.hint()->predecessorEndTick, 100 + STEP_TICKS);
  EXPECT_EQ(go(60), 3);

  // Confirmed late, it never goes back, and then leads on again.
  step({2, 1}, 120);
  EXPECT_GE(go(), 3);
  EXPECT_GT(go(2), 3);
}

TEST_F(Walk, NothingLeadsWhereNobodyMayGoOrWhenTheButtonIsLetGo) {
  isOpen = false;
  EXPECT_EQ(go(60), 2);
  EXPECT_FALSE(walk.position()->moving);
  isOpen = true;
  held.reset();
  EXPECT_EQ(go(5), 2);
}

TEST_F(Walk, TheServerHasTheLastWord) {
  ASSERT_GT(go(20), 2);
  walk.sent(5, true);  // the button was let go, and the server told of the step
  player.movement.reset();
  player.cell = {2, 1};
  snapshot.serverTick = 117;
  EXPECT_GT(go(), 2);
  player.ackSeq = 5;
  EXPECT_EQ(go(), -1);

  step({2, 1}, 130);
  renderTick = 130;
  ASSERT_GT(go(20), 3);
  snapshot.serverTick++;
  isOpen = false;  // somebody else stands there now
  EXPECT_LE(go(), 3);
  snapshot.field.forcedMovement = ForcedMovement{};
  EXPECT_EQ(go(), -1);
}

}  // namespace
}  // namespace kirvane::gen2::wire
