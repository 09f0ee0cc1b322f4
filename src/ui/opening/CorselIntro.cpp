/*
 * Plays the whole opening from one `timer`. `update` raises it by one, starts the sounds that
 * belong to certain steps and ends the page, while `draw` and `sgbPalettes` work out card, splash,
 * run or close-up from its value alone. The pictures therefore keep no position of their own, and
 * a change to one of the step constants moves picture, colours and sound together.
 */
#include "ui/opening/CorselIntro.h"

#include <algorithm>
#include <cmath>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "core/Game.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Sprites.h"
#include "render/color/PaletteFX.h"
#include "ui/opening/Stagecraft.h"

namespace kirvane {

namespace {

constexpr double MOVIE_GROUND = 100, MOVIE_BOTTOM = 112;
constexpr int BOUND_STEPS = 20, LEAP_START = 230;  // of the run

}  // namespace

const ObjectClass& CorselIntro::type() {
  static thread_local const ObjectClass shown({{"wantsFillScale"_n, method(&CorselIntro::wantsFillScale)}},
                                              &Page::type());
  return shown;
}

CorselIntro::CorselIntro(Game& game, const Value& onDone)
    : Page(game, onDone, type()),
      card_(Data(game.data()).field().table("title"_n)),
      splash_(Data(game.data()).field().table("intro"_n)),
      face_(MascotFace::load()),
      clouds_(Assets::optionalImage("assets/generated/intro/clouds.png")) {
  set("timer"_n, 0);
  if (const auto path = Sprites::path(game.data(), BramblitFollower::SPECIES, Side::front, "title").path)
    runner_ = Assets::optionalImage(*path);
}

void CorselIntro::exit() {
  card_ = {};
  splash_ = {};
  face_ = {};
  runner_ = clouds_ = {};
}

void CorselIntro::update(double) {
  const Table data = game().data();
  const int now = timer() + 1;
  set("timer"_n, now);
  // A press at step 180 itself is still ignored; from 181 on it ends the movie.
  const bool skipped = now > SPLASH_START && (pressed(Button::a) || pressed(Button::start));
  // This comes before the sounds, so none of them starts in the step that ends the page. The
  // dataset's `skip` ends it in the first step.
  if (skipped || now >= END || Data(data).field().table("intro"_n).get("skip"_n).truthy()) return finish();
  // These compare for equality: each cue sounds once because the timer never jumps over a step.
  if (now == SPLASH_START + Splash::STAR_START) Sound::play(data, "Opening_Star");
  if (now == RUN_START) Music::play(data, Music::special(data, "introBattle"), false);
  if (now == RUN_START + LEAP_START) Sound::play(data, "Opening_Hop");
  if (now == CALL) Sound::playCry(data, BramblitFollower::SPECIES);
}

// What is nearer goes by faster.
void CorselIntro::drawMeadow(int step) const {
  const Color light = drawColor(PaletteFX::GRAYS[1]), dark = drawColor(PaletteFX::GRAYS[2]);
  // Positions run from -36 to 163 and wrap there, so a cloud 32 wide vanishes and returns out of
  // sight. A cloud from 57 at 5 sixteenths has gone 31 pixels by step 100 and stands at 52.
  const auto drifting = [step](int from, int sixteenths) { return double((from + step * sixteenths / 16) % 200 - 36); };
  for (int cloud = 0; clouds_ && cloud < 4; cloud++)
    Graphics::draw(clouds_, {0, cloud % 2 * 8.0, 32, 8}, {drifting(cloud * 57, 5), 38.0 + cloud * 11 % 24});
  for (int x = 0; x < 160; x++) {
    // The hilltop swings between 78 and 90, above the ground at 100, so each column has a positive
    // height.
    const double top = std::round(84 + 6 * std::sin((x - step * 0.75) / 17));
    Graphics::fill({double(x), top, 1, MOVIE_GROUND - top}, light);
  }
  Graphics::fill({0, MOVIE_GROUND, 160, MOVIE_BOTTOM - MOVIE_GROUND}, dark);
  for (int tuft = 0; tuft < 6; tuft++)
    Graphics::fill({drifting(tuft * 37, 48), MOVIE_GROUND + 3 + tuft % 3 * 3, 9, 1}, light);
}

void CorselIntro::drawRunner(int step) const {
  if (!runner_) return;
  const double bound = double(step % BOUND_STEPS) / BOUND_STEPS, leap = std::max(0, step - LEAP_START);
  // The runner comes in from 160 by a pixel a step and stays at 60 from step 100, bounding up to 8
  // pixels high in the middle of each 20 steps. After step 230 it leaps off to the left: at 240
  // `leap` is 10, so x is 40 and the lift 30.
  const double x = std::max(60.0, 160.0 - step) - 2 * leap, lift = leap > 0 ? 3 * leap : 32 * bound * (1 - bound);
  show(runner_, {x, std::round(MOVIE_GROUND + 2 - runner_.height() - lift)});
}

void CorselIntro::draw() {
  whiten();
  const int now = timer();
  if (now < SPLASH_START) {
    card_.draw(Data(game().data()).field().table("intro"_n).table("studio"_n),
               [this](Point at) { card_.drawYears(at); });
  } else if (now < RUN_START) {
    splash_.draw(now - SPLASH_START);
  } else {
    // The step is capped, so the meadow stands still from the close-up on.
    drawMeadow(std::min(now, CLOSE_UP) - RUN_START);
    if (now < CLOSE_UP) drawRunner(now - RUN_START);
    // The face rises 4 pixels a step from the meadow's lower edge until its full height shows.
    const double risen = std::clamp(4.0 * (now - CLOSE_UP), 0.0, MascotFace::HEIGHT);
    face_.draw({(160 - MascotFace::WIDTH) / 2, MOVIE_BOTTOM - risen}, now - CLOSE_UP + 110);
    // Drawn last, so that the bars lie over meadow, runner and face.
    drawMovieBars();
  }
  Graphics::setColor(WHITE);
}

std::optional<PaletteZones> CorselIntro::sgbPalettes(Game& game) {
  // The limits are those of `draw`, so colours change in the same step as the picture.
  if (timer() < SPLASH_START) return std::nullopt;
  return timer() < RUN_START ? Splash::zones(game.data()) : speciesColors(game, BramblitFollower::SPECIES);
}

}  // namespace kirvane
