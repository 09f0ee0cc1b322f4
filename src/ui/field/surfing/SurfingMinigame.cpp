/*
 * Runs the surfing game as three phases: a title, the ride and its result. During the ride,
 * update() passes the buttons to SurfRide, which does all the reckoning, and stepRide() adds the
 * sounds and compares the score with the best when the ride ends. The drawing reads the same
 * SurfRide and turns its heights, which count upwards, into rows of the screen. The ride isn't
 * touched after its end, so the sea stands still behind the result.
 */
#include "ui/field/surfing/SurfingMinigame.h"

#include <cmath>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/text/Format.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/BramblitFollower.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/opening/Stagecraft.h"
#include "ui/widgets/Sheet.h"

namespace kirvane {

namespace {

constexpr Name HIGH_SCORE = "surfingHighScore"_n;
constexpr double RIDER_X = 48, SEA_LEVEL = 108;
constexpr int RESULT_STANDS = 45;  // so that a late hop doesn't close it

Sheet surfPicture(const std::string& name, Size cell = {8, 8}) {
  return Sheet("assets/generated/minigame/" + name + ".png", cell);
}

Sheet riderFrame(int step) {
  return surfPicture(formatText("intro_bram_%d", step / 8 % 4));
}

}  // namespace

SurfingMinigame::SurfingMinigame(Game& game, const Value& onDone) : Page(game, onDone) {
  set("isMinigame"_n, true);
}

void SurfingMinigame::enter(const Values&) {
  Music::play(game().data(), Music::special(game().data(), "surf"));
}

void SurfingMinigame::update(double) {
  stepsInPhase_++;
  if (phase_ == Phase::ride) return stepRide();
  if (!pressedAOrB()) return;
  if (phase_ == Phase::title) {
    // stepRide() first runs in the next update, so the A that starts the ride doesn't also hop.
    phase_ = Phase::ride;
    Sound::playCry(game().data(), BramblitFollower::SPECIES);
  } else if (stepsInPhase_ > RESULT_STANDS) {
    finish();
  }
}

void SurfingMinigame::stepRide() {
  using enum SurfRide::State;
  const SurfRide::State before = ride_.state();
  // Left gives 1, right gives -1, and both together cancel out.
  ride_.step({pressed(Button::a), held(Button::left) - held(Button::right)});
  // Compares the states before and after the step. Getting back on the board after a swim is
  // silent, so the last sound is for a landing on the board.
  if (ride_.state() != before && before != swimming)
    Sound::play(game().data(), ride_.state() == flying ? "Ledge_Hop" : ride_.state() == swimming ? "Water" : "Tink");
  if (!ride_.isOver() && !pressed(Button::b)) return;
  phase_ = Phase::result;
  stepsInPhase_ = 0;
  // A tie is no new best. The answer is kept for drawResult(), which couldn't find it out any more
  // once the save holds the new score.
  isBest_ = ride_.score() > game().save().get(HIGH_SCORE).integer();
  if (!isBest_) return;
  game().save().set(HIGH_SCORE, ride_.score());
  Sound::play(game().data(), "Get_Item1");
}

void SurfingMinigame::drawSky() const {
  constexpr Point SUN{128, 34};
  constexpr int SUN_RADIUS = 10, SKY_WIDTH = 200;
  for (int row = -SUN_RADIUS; row < SUN_RADIUS; row++) {
    // Half the sun's width at the middle of this row: 3 pixels in the topmost row, 10 beside the
    // center.
    const double half = std::round(std::sqrt(SUN_RADIUS * SUN_RADIUS - (row + 0.5) * (row + 0.5)));
    Graphics::fill({SUN.x - half, SUN.y + row, 2 * half, 1}, drawColor(PaletteFX::GRAYS[2]));
  }
  const Sheet clouds("assets/generated/intro/clouds.png", {32, 8});
  // The clouds move one pixel for six of the ride. They wrap after 200, more than the screen's 160
  // and a cloud's 32 together, so each is out of sight on the left before it comes back on the
  // right.
  const int drifted = static_cast<int>(ride_.x() / 6);
  for (int cloud = 0; cloud < 3; cloud++)
    clouds.drawCell(cloud % 2, {160.0 - (drifted + cloud * 71) % SKY_WIDTH, 48.0 + cloud * 9});
}

void SurfingMinigame::drawSea() const {
  const Image water = surfPicture("surf_1a").image();
  // The 160 keeps the remainder below from going negative: at the start of a ride this is 0 - 48 +
  // 160 = 112.
  const int left = static_cast<int>(ride_.x() - RIDER_X) + 160;
  for (int x = 0; x < 160; x++) {
    // Column 48 gets the surface at the ride's own x, which is where drawRider() puts the board.
    const double top = std::round(SEA_LEVEL - SurfRide::surface(ride_.x() - RIDER_X + x));
    Graphics::setColor(WHITE);
    if (water) Graphics::draw(water, {double((left + x) % water.width()), 0, 1, 144 - top}, {double(x), top});
    Graphics::fill({double(x), top, 1, 1}, BLACK);
  }
  Graphics::setColor(WHITE);
}

void SurfingMinigame::drawRider() const {
  const double y = std::round(SEA_LEVEL - ride_.height());
  if (ride_.state() == SurfRide::State::swimming)
    return surfPicture("surf_1b", {16, 16}).drawCell(ride_.stepsInState() / 10 % 2, {RIDER_X - 8, y - 14});
  // It turns about its middle.
  if (const Sheet rider = riderFrame(stepsInPhase_))
    Graphics::draw(rider.image(), {RIDER_X, y - 10, 1, 1, -ride_.angle(), 16, 12});
  // The points of a good landing float up for 40 steps, one pixel in four. A bad landing sets them
  // to 0, so nothing shows after a swim.
  if (ride_.state() != SurfRide::State::riding || ride_.lastPoints() == 0 || ride_.stepsInState() > 40) return;
  Graphics::setColor(BLACK);
  Font::draw(formatText("+%d", ride_.lastPoints()), RIDER_X + 20, y - 28 - ride_.stepsInState() / 4);
}

void SurfingMinigame::drawResult() const {
  constexpr TileBox BOX{2, 3, 16, 7};
  BOX.draw();
  Font::draw(Strings::get("SCORE %8d", ride_.score()), BOX.x(1), BOX.y(1));
  Font::draw(Strings::get("BEST  %8d", game().save().get(HIGH_SCORE).integer()), BOX.x(1), BOX.y(3));
  Font::draw(isBest_ ? Strings::get("A new best!") : Strings::get("Nice and wet."), BOX.x(1), BOX.y(5));
}

void SurfingMinigame::draw() {
  whiten();
  if (phase_ == Phase::title) {
    surfPicture("title_bg").draw({0, 0});
    return riderFrame(stepsInPhase_).draw({64, 84});
  }
  drawSky();
  drawSea();
  drawRider();
  Graphics::setColor(BLACK);
  Font::draw(Strings::get("TIME %2d", ride_.secondsLeft()), 8, 4);
  Font::draw(formatText("%6d", ride_.score()), 104, 4);
  if (phase_ == Phase::result) drawResult();
  Graphics::setColor(WHITE);
}

std::optional<PaletteZones> SurfingMinigame::sgbPalettes(Game& game) {
  auto zones = PaletteFX::wholeNamed(game.data(), "BLUEMON");
  // The light shade is the water's; the dark one is left for the rider, the sand and the sun.
  const auto fur = PaletteFX::monPal(game.data(), BramblitFollower::SPECIES);
  if (zones && fur) (*zones->front().colors)[2] = (*fur)[1];
  return zones;
}

}  // namespace kirvane
