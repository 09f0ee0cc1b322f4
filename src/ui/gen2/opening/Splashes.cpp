/*
 * Plays the short movies before the title: a notice, then a maker's logo with its name, in two
 * versions. Each draw works out its picture from the frame number alone, and so keeps no state
 * between frames. The two makers' splashes share the logo, the name and their fades through
 * MakersSplash, and add what happens before the logo appears.
 */
#include "ui/gen2/opening/Splashes.h"

#include <algorithm>

#include "audio/Music.h"

namespace kirvane::gen2 {

namespace {

// These count frames from the start of each splash.
constexpr int NOTICE_FRAMES = 120;
constexpr int STAR_SETS_OUT = 30, STAR_ARRIVES = 94, STAR_SPLASH_FRAMES = 300;
constexpr int MIMIC_LANDS = 50, MIMIC_CHANGES = 150, MIMIC_IS_LOGO = 198, MIMIC_SPLASH_FRAMES = 360;

}  // namespace

CopyrightSplash::CopyrightSplash(Game& game, const Table& options)
    : Movie(game, options, NOTICE_FRAMES),
      card_(options.table("title"_n).get("copyrightSplash"_n)),
      onBlack_(options.table("title"_n).table("copyrightBackdrop"_n).get(1).number(1) < 0.5) {}

void CopyrightSplash::enter(const Values&) {
  Music::stop();
}

void CopyrightSplash::draw() {
  Chrome::fill(Chrome::SCREEN.pixels(), Chrome::DEFAULT_BOX_PALETTE, onBlack_ ? 3 : 0);
  // On the dark ground, shade 3, the fade runs with its sign reversed.
  const Faded faded(Faded::atEnds(frame(), length(), 4) * (onBlack_ ? -1 : 1));
  drawObject(card_, {}, Chrome::DEFAULT_BOX_PALETTE);
}

MakersSplash::MakersSplash(Game& game, const Table& options, int length)
    : Movie(game, options, length), sky_(Chrome::palette(art().get("bgPalette"_n))) {}

int MakersSplash::lightness(int since) const {
  // Taking `since` from both numbers moves the fade-in but leaves the end in place: for 94 of 300,
  // frame 100 counts as 6 of 206.
  return Faded::atEnds(frame() - since, length() - since, 8);
}

void MakersSplash::drawLogo(int since) const {
  if (frame() < since) return;
  const Faded faded(lightness(since));
  drawObject(TileSheet(art().get("logo"_n)), LOGO, sky_);
}

void MakersSplash::drawName(int since) const {
  constexpr double WIDTH = 104;
  // The name is uncovered by its growing width, so its fade counts from frame 0 and not from
  // `since`.
  const Faded faded(lightness(0));
  drawObject(TileSheet(art().get("presents"_n)), {0, 0, std::floor(WIDTH * progress(frame(), since, since + 40)), 8},
             {(Fit::WIDTH - WIDTH) / 2, 90}, sky_);
}

HarbekPresents::HarbekPresents(Game& game, const Table& options) : MakersSplash(game, options, STAR_SPLASH_FRAMES) {}

void HarbekPresents::sound(int frame) {
  if (frame == STAR_SETS_OUT) play("Sfx_SplashStar");
}

void HarbekPresents::draw() {
  constexpr Point LAMP{80, 49};
  constexpr int SPARKLES = 8, SPARKLE_FRAMES = 48;
  Chrome::clear(sky_);
  drawLogo(STAR_ARRIVES);
  drawName(STAR_ARRIVES + 50);

  const ShadePalette gold = Chrome::palette(art().get("obPalette"_n));
  const TileSheet star(art().get("star"_n)), sparkle(art().get("sparkle"_n));
  const auto starAt = [&](int frame) {
    // `left` falls from 1 to 0, and its square bends the path: the star comes from (180, -15)
    // through (130, 33) at one half to the lamp.
    const double left = 1 - progress(frame, STAR_SETS_OUT, STAR_ARRIVES);
    return Point{LAMP.x + 100 * left, LAMP.y - 64 * left * left};
  };
  if (frame() < STAR_ARRIVES) {
    for (int behind = 1; behind <= 3; behind++) {
      const Point at = starAt(frame() - 6 * behind);
      drawObject(sparkle, cellOf((behind + frame() / 4) % 3, 0, 8, 8), {at.x - 4, at.y - 4}, gold);
    }
    const Point at = starAt(frame());
    // The sheet holds half a star; the second pass mirrors it to the right of the centre.
    for (bool right : {false, true}) drawObject(star, {0, 0, 8, 16}, {at.x - 8 * !right, at.y - 8}, gold, right);
  } else if (const int age = frame() - STAR_ARRIVES; age < SPARKLE_FRAMES) {
    for (int one = 0; one < SPARKLES; one++) {
      // A full turn has 64 steps, so the eight sparkles stand 8 apart, and 16 more is the quarter
      // turn between height and width. The radius is `age`, one pixel more each frame.
      const int angle = one * 64 / SPARKLES + age / 3;
      drawObject(sparkle, cellOf(age / 4 % 3, 0, 8, 8),
                 {LAMP.x - 4 + swing(angle + 16, age), LAMP.y - 4 + swing(angle, age)}, gold);
    }
  }
}

BelmireSplash::BelmireSplash(Game& game, const Table& options) : MakersSplash(game, options, MIMIC_SPLASH_FRAMES) {}

void BelmireSplash::sound(int frame) {
  if (frame == MIMIC_LANDS) play("Sfx_LedgeHop");
  if (frame == MIMIC_CHANGES) play("Sfx_SplashStar");
}

// The sheet has two rows of four poses.
void BelmireSplash::draw() {
  enum Pose { STANDS, DUCKS, SWAPS_MASKS, STRETCHES, FIRST_CHANGE };
  constexpr int CHANGES = 4, FADE_STEPS = 16;
  Chrome::clear(sky_);
  drawName(MIMIC_IS_LOGO + 20);
  // Counting from 0 shows the logo at full strength at once, as its fade-in is long over.
  if (frame() >= MIMIC_IS_LOGO) return drawLogo(0);

  int pose = frame() / 16 % 2 ? SWAPS_MASKS : STANDS;
  if (frame() < MIMIC_LANDS || frame() >= MIMIC_CHANGES - 12) pose = STRETCHES;
  // Comes after the line above so that the landing, frames 50 to 63, wins over the other poses.
  if (frame() >= MIMIC_LANDS && frame() < MIMIC_LANDS + 14) pose = DUCKS;
  ShadePalette colors = Chrome::palette(art().get("mimzelPalette"_n));
  if (frame() >= MIMIC_CHANGES) {
    const double changed = progress(frame(), MIMIC_CHANGES, MIMIC_IS_LOGO);
    // Halfway, 0.5 gives pose 6, the third of the lower row, and fade entry 9. The logo takes over
    // before progress reaches 1, so pose 7 and entry 16 are the last.
    pose = FIRST_CHANGE + static_cast<int>(changed * CHANGES);
    colors[2] =
        readRgb(art().table("mimzelFade"_n).get(1 + static_cast<int>(changed * FADE_STEPS))).value_or(colors[2]);
  }
  // The square makes the fall gather speed. It starts at y -52, where a picture 48 high is still
  // above the screen, and ends at 32.
  const double fallen = progress(frame(), MIMIC_LANDS - 30, MIMIC_LANDS);
  drawObject(TileSheet(art().get("mimzel"_n)), cellOf(pose % 4, pose / 4, 32, 48),
             {LOGO.x - 4, LOGO.y - 8 - 84 * (1 - fallen * fallen)}, colors);
}

}  // namespace kirvane::gen2
