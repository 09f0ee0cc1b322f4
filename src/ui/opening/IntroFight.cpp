/*
 * Plays a fight from the table `BEATS`. Each call of `step` carries the current beat one step
 * further: `beat_` says which it is and `counter_` how many of its steps are done. Sounds, poses,
 * walks, hops and the fade all follow from these two, and `draw` just shows the positions, poses
 * and fade that `step` has left.
 */
#include "ui/opening/IntroFight.h"

#include <span>

#include "audio/Sound.h"
#include "core/Strings.h"
#include "render/font/Font.h"
#include "ui/opening/Stagecraft.h"

namespace kirvane {

namespace {

constexpr int STEPS_PER_HOP = 5, STRIDE = 2;

// Each offset is added to the place reached before it. These sum to 8 right and 0 down, so the hop
// ends at the height it began. The zero in front holds the monster still for the first five steps.
constexpr Point FORTH[] = {{0, 0}, {2, -2}, {2, -1}, {2, 1}, {2, 2}};
constexpr Point BACK[] = {{0, 0}, {-2, -2}, {-2, -1}, {-2, 1}, {-2, 2}};
constexpr Point DODGE[] = {{0, 0}, {6, -12}, {6, -8}, {6, 8}, {6, 12}};
constexpr Point CLOSE_IN[] = {{0, 0}, {-4, -8}, {-4, -4}, {-4, 4}, {-4, 8}};
constexpr Point BACK_OFF[] = {{0, 0}, {4, -8}, {4, -4}, {4, 4}, {4, 8}};
// This one ends 4 pixels lower than it began, and the lunge starts from there.
constexpr Point CROUCH[] = {{0, 0}, {0, 2}, {0, 2}, {0, 0}};
constexpr Point LUNGE[] = {{-16, -8}, {-14, -7}, {-12, -6}, {-10, -4}};

// What takes time. Whoever walks goes a stride on every other step, left (-1) or right (1).
struct Action {
  int steps = 0;
  int ghostWalks = 0, hornedWalks = 0;
  std::span<const Point> hops = {};
  bool fades = false;
};
constexpr Action wait(int steps) {
  return {steps};
}
// Strides of 2 on every other step make a pixel a step, so the distance is also the duration: -8
// takes 8 steps, with strides at 0, 2, 4 and 6. It has to be even, as 7 would still make four
// strides and go 8.
constexpr Action ghostBy(int pixels) {
  return pixels < 0 ? Action{-pixels, -1} : Action{pixels, 1};
}
constexpr Action hop(std::span<const Point> hops) {
  return {.steps = STEPS_PER_HOP * static_cast<int>(hops.size()), .hops = hops};
}

struct Beat {
  Action action;
  const char* sound = nullptr;
  int ghostPose = 0, hornedPose = 0;  // 0 keeps it
};
constexpr const char *HIP = "Opening_Hip", *HOP = "Opening_Hop";
// The first beat takes the ghost from x 104 to 24 and the monster from -8 to 72. The ghost's later
// walks, -8, 16 and -8, bring it back to 24.
constexpr Beat BEATS[] = {
    {{.steps = 80, .ghostWalks = -1, .hornedWalks = 1}},
    {hop(FORTH), HIP},
    {hop(BACK), HOP},
    {wait(10)},
    {hop(FORTH), HIP},
    {hop(BACK), HOP},
    {wait(30)},
    {.action = ghostBy(-8), .sound = "Opening_Raise", .ghostPose = 2},
    {wait(30)},
    {.action = ghostBy(16), .sound = "Opening_Crash", .ghostPose = 3},
    {.action = hop(DODGE), .sound = HIP, .hornedPose = 2},
    {wait(30)},
    {ghostBy(-8)},
    {.action = wait(60), .ghostPose = 1},
    {.action = hop(CLOSE_IN), .sound = HIP, .hornedPose = 1},
    {hop(BACK_OFF), HOP},
    {wait(20)},
    {.action = hop(CROUCH), .hornedPose = 2},
    {wait(30)},
    {.action = hop(LUNGE), .sound = "Opening_Lunge", .hornedPose = 3},
    {{.steps = 24, .fades = true}},
};

std::array<Image, 3> posesOf(const Table& fighter) {
  return {moviePicture(fighter.table("frame1"_n)), moviePicture(fighter.table("frame2"_n)),
          moviePicture(fighter.table("frame3"_n))};
}

}  // namespace

IntroFight::IntroFight(const Table& intro)
    : ghostPoses_(posesOf(intro.table("shadrel"_n))), hornedPoses_(posesOf(intro.table("brannik"_n))) {}

bool IntroFight::over() const {
  return beat_ == std::size(BEATS);
}

void IntroFight::step(const Table& data) {
  // After the last beat `beat_` is the table's size, and must not be used as an index.
  if (over()) return;
  const Beat& beat = BEATS[beat_];
  const Action& action = beat.action;
  if (counter_ == 0) {
    if (beat.sound) Sound::play(data, beat.sound);
    if (beat.ghostPose) ghost_.pose = beat.ghostPose;
    if (beat.hornedPose) horned_.pose = beat.hornedPose;
  }
  if (counter_ % STRIDE == 0) {
    ghost_.at.x += STRIDE * action.ghostWalks;
    horned_.at.x += STRIDE * action.hornedWalks;
  }
  if (!action.hops.empty() && counter_ % STEPS_PER_HOP == 0) {
    // The index stays in range because `hop` allows five steps for each offset: five offsets end
    // with step 24, which gives 4.
    const Point by = action.hops[counter_ / STEPS_PER_HOP];
    horned_.at = {horned_.at.x + by.x, horned_.at.y + by.y};
  }
  counter_++;
  // Taken after the count, so the last of 24 steps gives a full 1. Nothing resets it, and the
  // picture stays white.
  if (action.fades) fade_ = static_cast<float>(counter_) / action.steps;
  if (counter_ < action.steps) return;
  beat_++;
  counter_ = 0;
}

void IntroFight::draw() const {
  // Poses count from 1, the pictures from 0.
  const Image &horned = hornedPoses_[horned_.pose - 1], &ghost = ghostPoses_[ghost_.pose - 1];
  show(horned, horned_.at);
  show(ghost, ghost_.at);
  if (!horned && !ghost) {
    Graphics::setColor(BLACK);
    Font::draw(Strings::get("SHADREL VS BRANNIK"), 8, 64);
  }
  drawMovieBars();
  // The white goes on last, and so covers the bars too.
  whiten(fade_);
}

}  // namespace kirvane
