/*
 * Checks how an avatar is drawn along the paths a server sends, and how the player's own steps are
 * drawn ahead of its answers. Time is set by hand: renderTick places the avatar on a path, and a
 * cell is 16 pixels wide. PredictionTest plays both sides, with press for the player's input,
 * approve for the server's answer and step for the frames between. An input counts as unanswered
 * as long as ackSeq is below its seq.
 */
#include <gmock/gmock.h>

#include "online/client/movement/LocalPrediction.h"

namespace kirvane::online {
namespace {

using Forced = PlayerMovement::Forced;

// Each path lasts 4 ticks whatever its length, so tick 102 is halfway along one that starts at
// 100.
PlayerMovement path(Tick start, Cell from, Cell to, std::optional<Forced> forced = {}) {
  return {start, start + 4, 1.0 * from.x, 1.0 * from.y, 1.0 * to.x, 1.0 * to.y, forced};
}

TEST(Movement, APathHasProgressFramesAndPerhapsADirection) {
  const PlayerMovement step = path(100, {3, 4}, {3, 5});
  EXPECT_EQ(movementProgress(step, 99.5), 0);
  EXPECT_EQ(movementProgress(step, 102), 0.5);
  EXPECT_EQ(movementProgress(step, 200), 1);
  // 12 frames in 4 ticks make 3 frames a tick, the same pace that PredictionTest::step keeps.
  EXPECT_EQ(movementAnimationFrames(step), 12);
  EXPECT_EQ(movementDirection(step), Direction::down);
  // Two cells straight down have no direction, and neither has one cell aslant.
  EXPECT_EQ(movementDirection(path(0, {3, 4}, {3, 6})), std::nullopt);
  EXPECT_EQ(movementDirection(path(0, {3, 4}, {4, 5})), std::nullopt);
}

struct AvatarTest : testing::Test {
  Avatar avatar{makePlayer(Table::make(), {}, Direction::down)};
  PlayerState player{.playerId = 7, .x = 3, .y = 4, .playerName = "ANN"};

  // Syncs before it reads, so the clock is that of this very tick.
  int clockAt(double renderTick, int64_t lease = 1) {
    avatar.syncAvatar(player, renderTick, lease, "shard");
    return avatar.entity().get("animClock"_n).integer();
  }
};

TEST_F(AvatarTest, StandsWhereThePathHasLedAndKeepsStepFromPathToPath) {
  player.movement = path(100, {3, 4}, {4, 4});
  EXPECT_EQ(clockAt(99.5), 0);
  EXPECT_EQ(avatar.entity().px(), 48);
  EXPECT_TRUE(avatar.entity().ledByServer());
  // Halfway, 6 of 12 frames and 8 of 16 pixels are done, which gives 48 + 8 = 56, while cell() is
  // still the one being left.
  EXPECT_EQ(clockAt(102), 6);
  EXPECT_EQ(avatar.entity().px(), 56);
  EXPECT_EQ(avatar.entity().cell(), (Cell{3, 4}));
  EXPECT_EQ(avatar.entity().target(), (Cell{4, 4}));
  EXPECT_TRUE(avatar.entity().midStride());
  EXPECT_EQ(clockAt(104), 12);
  // The new path begins at the tick and cell where the last one ended, so the clock runs on: 12,
  // and 6 more at tick 106.
  player.movement = path(104, {4, 4}, {5, 4});
  EXPECT_EQ(clockAt(104), 12);
  EXPECT_EQ(clockAt(106), 18);
  EXPECT_TRUE(avatar.entity().stepFlip());
  // A path that is gone counts as walked to its end, 12 + 12, though only half of its time has
  // passed.
  player.movement.reset();
  EXPECT_EQ(clockAt(106), 24);
  EXPECT_FALSE(avatar.entity().moving() || avatar.entity().ledByServer());
  player.movement = path(106, {3, 4}, {4, 4});
  EXPECT_EQ(clockAt(106, 2), 0);  // another lease counts anew
}

TEST_F(AvatarTest, ALedgeIsHoppedOnceAndASpinnerTurns) {
  player.movement = path(100, {3, 4}, {3, 6}, Forced::ledge);
  clockAt(100);
  // The tick stays at 100, so the hop advances by countHop alone, and syncing the same path again
  // doesn't start the count anew.
  for (int step = 0; step < 6; step++) {
    avatar.countHop();
    clockAt(100);
  }
  EXPECT_EQ(avatar.entity().get("hopFrames"_n).integer(), 6);
  EXPECT_EQ(avatar.entity().hopHeight(), 12);
  player.movement = path(104, {3, 6}, {3, 7}, Forced::spinner);
  clockAt(104);
  EXPECT_TRUE(avatar.entity().get("spinning"_n).truthy());
  // These bring the calls to 15, by which the hop is over.
  for (int step = 0; step < 9; step++) avatar.countHop();
  EXPECT_EQ(avatar.entity().hopHeight(), std::nullopt);
  player.movement.reset();
  clockAt(108);
  EXPECT_FALSE(avatar.entity().get("spinning"_n).truthy());
}

// A client's steps, and a server that answers them late or not at all.
struct PredictionTest : AvatarTest {
  Snapshot snapshot{.zone = "TOWN", .shard = "shard", .routeEpoch = 1};
  LocalPrediction prediction;
  SentInput sent;
  std::optional<Direction> held;
  bool blocked = false;
  double renderTick = 0;
  // Reads blocked at each call, so a test can bar or clear the way at any time.
  const LocalPrediction::MayStep mayStep = [this](Cell, Direction) { return !blocked; };

  PredictionTest() { player.ackSeq = 0; }

  void press(std::optional<Direction> direction) {
    held = direction;
    sent = {direction, false, sent.seq + 1};
    prediction.start(snapshot, player, sent, mayStep);
  }
  // The order matters: the prediction is first squared with what the server has said, then
  // syncAvatar puts the avatar on the server's path, and applyLocalPrediction draws the player's
  // own step over that. If syncAvatar came last, it would wipe out the step drawn ahead.
  void sync() {
    prediction.reconcilePrediction(snapshot, player);
    prediction.adoptHeldAuthorityMovement(snapshot, player, sent, renderTick);
    avatar.syncAvatar(player, renderTick, 1, "shard");
    prediction.applyLocalPrediction(avatar, player, renderTick);
  }
  // Gives where the avatar is drawn, in pixels from the cell at which the test begins.
  double step(int times = 1) {
    for (; times > 0; times--) {
      prediction.elapse(PRESENTATION_STEP_SECONDS);
      // A third of a tick a frame makes 12 frames of a cell's 4 ticks, each 16 / 12 pixels.
      renderTick += 1.0 / 3;
      sync();
      // When a further cell has just been begun, the second sync shows it within the same frame.
      if (prediction.continueLocalPrediction(player, held, false, sent.seq, mayStep)) sync();
    }
    return avatar.entity().px() - 48;
  }
  // The server has taken the last input, and sends the player into this cell of the row.
  void approve(int toX) {
    player.ackSeq = sent.seq;
    player.x = toX - 1;
    // The path starts at the whole tick below renderTick: after 4 steps, at 1.33, it starts at 1.
    player.movement = path(static_cast<Tick>(renderTick), {toX - 1, 4}, {toX, 4});
  }
};

TEST_F(PredictionTest, SetsOutAtOnceAndWaitsOneCellAheadForTheAnswer) {
  press(Direction::right);
  EXPECT_NEAR(step(), 16 / 12.0, 0.001);
  // With the input unanswered, the drawing halts a full cell ahead, while cell() stays where the
  // server has the player.
  EXPECT_EQ(step(30), 16);
  EXPECT_EQ(avatar.entity().cell(), (Cell{3, 4}));
  approve(4);
  EXPECT_NEAR(step(), 16, 2);  // confirmed, and on without a leap
  EXPECT_EQ(step(60), 32);     // but no further than a cell beyond what is approved
  player.movement.reset();     // it came no further
  player.x = 4;
  // Back to the server's cell, 64 - 48 = 16, and no new step follows though right is still held.
  EXPECT_EQ(step(), 16);
  EXPECT_EQ(step(20), 16);
}

TEST_F(PredictionTest, ReturnsWhenRefused) {
  press(Direction::right);
  step(10);
  // An input that is acknowledged without a path has been refused.
  player.ackSeq = sent.seq;
  EXPECT_EQ(step(), 0);
  EXPECT_FALSE(prediction.exists());
}

TEST_F(PredictionTest, AHeldDirectionRunsEvenlyThoughAnswersAreLate) {
  constexpr int LATE = 5;
  press(Direction::right);
  double before = 0;
  for (int at = 1; at < 12 * 8; at++) {
    // Answers come at frames 5, 17, 29 and so on, for the cells 4, 5, 6: each while its cell is
    // still being walked, so the next may be begun without a halt.
    if (at % 12 == LATE) approve(4 + at / 12);
    const double now = step();
    EXPECT_NEAR(now - before, 16 / 12.0, 0.001) << at;
    before = now;
  }
  EXPECT_TRUE(prediction.presentedStep() || prediction.exists());
}

TEST_F(PredictionTest, TheFeetDontStumbleWhereTheLeadEnds) {
  press(Direction::right);
  step(4);
  approve(4);
  step(3);
  const int clock = avatar.entity().get("animClock"_n).integer();
  // Seven frames of the player's own step. The approved path started at tick 1 and, at 2.33, is
  // itself only 4 frames along, so a clock taken from it would jump back.
  EXPECT_EQ(clock, 7);
  prediction.drop();
  sent.direction.reset();  // so that the path isn't adopted again
  held.reset();
  // Ends at tick 5.33, past the path's end at 5, with the clock at the 12 frames of a single step.
  step(9);
  EXPECT_EQ(avatar.entity().get("animClock"_n).integer(), 12);
}

TEST_F(PredictionTest, OnlyAFreeWalkIsDrawnAhead) {
  struct Case {
    const char* what;
    std::function<void()> arrange;
  };
  const PlayerState standing = player;
  for (const Case& c :
       {Case{"barred", [&] { blocked = true; }}, Case{"fighting", [&] { player.mode = PlayerState::Mode::encounter; }},
        Case{"under way", [&] {
               player.movement = path(0, {3, 4}, {3, 5});
             }}}) {
    // These cases stand before the press, so nothing is begun. Those in the next loop come after
    // it and end what has begun.
    c.arrange();
    press(Direction::right);
    EXPECT_FALSE(prediction.exists()) << c.what;
    player = standing;
    blocked = false;
  }
  for (const Case& c :
       {Case{"forced",
             [&] {
               player.movement = path(0, {3, 4}, {4, 4}, Forced::wavrelCurrent);
             }},
        Case{"another map", [&] { snapshot.zone = "ROUTE"; }}, Case{"another lease", [&] { snapshot.routeEpoch++; }}}) {
    // The zone and the epoch aren't put back between cases, but each press starts from the
    // snapshot as it then is.
    press(Direction::right);
    EXPECT_TRUE(prediction.exists()) << c.what;
    c.arrange();
    step();
    EXPECT_FALSE(prediction.exists()) << c.what;
    player = standing;
  }
}

TEST_F(PredictionTest, ATurnGoesOnFromTheConfirmedCellAndIsPresentedToTheServer) {
  press(Direction::right);
  approve(4);
  step(6);
  held = Direction::up;
  // The first cell is full at frame 12, and the next step takes held as it is by then. No press is
  // made for the turn, so sent stays as it was.
  step(8);
  const auto presented = prediction.presentedStep();
  ASSERT_TRUE(presented);
  EXPECT_EQ(presented->from, (Cell{4, 4}));
  EXPECT_EQ(presented->direction, Direction::up);
  EXPECT_EQ(prediction.continuesFrom({4, 4}, "TOWN", "shard"), Direction::up);
  EXPECT_EQ(prediction.continuesFrom({5, 4}, "TOWN", "shard"), std::nullopt);
}

TEST_F(PredictionTest, RidingTakesHalfTheTime) {
  player.onBike = true;
  press(Direction::right);
  // 6 frames to a cell in place of 12.
  EXPECT_NEAR(step(), 16 / 6.0, 0.001);
}

}  // namespace
}  // namespace kirvane::online
