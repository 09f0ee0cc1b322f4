/*
 * Runs the title screen from a single step counter. step() advances it and fires the sounds, the
 * music and the change of monster at exact counts, while every position is worked out from the
 * counter at drawing time. After the entrance, time divides into turns of 260 steps, and
 * turnStep() gives the place within the current one. With the mascot layout, one face stands in
 * for both the hero and the parade of monsters, but its calls keep to the same turns.
 */
#include "ui/opening/TitleScene.h"

#include <algorithm>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Sprites.h"
#include "render/color/PaletteFX.h"
#include "render/color/Shades.h"
#include "ui/opening/Stagecraft.h"

namespace kirvane {

namespace {

// The entrance, in steps.
constexpr int LOGO_LANDS = 24, LOGO_RESTS = 40, RIBBON_OPEN = 58, HERO_ARRIVES = 44, SETTLED = 64;
// Each monster's turn: it hops in from the left, stays, and runs off again.
constexpr int ARRIVAL = 36, HOPS = 3, DEPARTURE = 16, TURN = 260;
// Step 28: the first monster starts hopping in during the entrance and comes to rest just as that
// ends at step 64.
constexpr int FIRST_TURN = SETTLED - ARRIVAL;
// The mascot calls once in each such turn.
constexpr int CALL_START = 70, CALL_END = 150;

// The bands of the picture, each of which has its colours.
constexpr double RIBBON_TOP = 57, STAGE_TOP = 72, MEADOW_TOP = 128, HERO_LEFT = 92;
constexpr Point LOGO{16, 1}, HERO{100, STAGE_TOP};
constexpr double MONSTER_MIDDLE = 54, RIBBON_WIDTH = 96;

constexpr Color LIGHT = drawColor(PaletteFX::GRAYS[1]), DARK = drawColor(PaletteFX::GRAYS[2]);

// How much of the time between two steps has passed, from 0 to 1.
double progress(int step, int from, int to) {
  // Clamping lets callers ask about a movement at any time: 0 before it starts, 1 once it is over.
  return std::clamp(static_cast<double>(step - from) / (to - from), 0.0, 1.0);
}
// Fast at first, then easing to a stop: half the time covers three quarters of the way.
double slowingDown(double part) {
  return 1 - (1 - part) * (1 - part);
}
// A parabola that is 0 at both ends and 1 in the middle, used for bounces and hops.
double arc(double part) {
  return 4 * part * (1 - part);
}

Image titlePicture(const Table& data, const Name& key, const std::string& file) {
  const Value entry = Data(data).field().table("title"_n).get(key);
  // The entry may be a record with a `path` or the path itself as text; failing both, the default
  // file is used.
  return Assets::optionalImage(Table(entry).get("path"_n).text(entry.text("assets/generated/title/" + file)));
}

// Counts the rows under the lowest visible pixel, where transparent pixels and those of shade 0
// both count as free. A picture with nothing visible gives 0.
int freeRowsBelow(const PixelData& picture) {
  for (int y = picture.height() - 1; y >= 0; y--)
    for (int x = 0; x < picture.width(); x++)
      if (picture.at(x, y).alpha > 0 && shadeOf(picture.at(x, y)) > 0) return picture.height() - 1 - y;
  return 0;
}

double logoLift(int step) {
  const double fallen = progress(step, 0, LOGO_LANDS);
  // The fall speeds up: the lift is 60 at step 0, 45 at step 12 and 0 at step 24. A single bounce
  // follows, 5 pixels high at step 32 and over by step 40.
  return std::round(60 * (1 - fallen * fallen) + 5 * arc(progress(step, LOGO_LANDS, LOGO_RESTS)));
}

// A forked end of the ribbon, which points left (-1) or right (1) from where it begins.
void drawRibbonEnd(double x, int way) {
  constexpr int HEIGHT = 11, LENGTH = 14;
  for (int row = 0; row < HEIGHT; row++) {
    // Rows run from 14 pixels at the top and bottom to 9 in the middle, which cuts the notch of
    // the fork.
    const double length = LENGTH - std::min(row, HEIGHT - 1 - row), y = RIBBON_TOP + 4 + row;
    const double left = way < 0 ? x - length : x;
    Graphics::fill({left, y, length, 1}, BLACK);
    if (row > 0 && row < HEIGHT - 1) Graphics::fill({left + (way < 0 ? 2 : 0), y, length - 2, 1}, DARK);
  }
}

void drawMeadow() {
  Graphics::fill({0, MEADOW_TOP, 160, 144 - MEADOW_TOP}, LIGHT);
  Graphics::fill({0, MEADOW_TOP, 160, 1}, DARK);
  for (const Point tuft : {Point{5, 133}, {21, 139}, {135, 134}, {149, 139}}) {
    Graphics::fill({tuft.x, tuft.y, 1, 2}, DARK);
    Graphics::fill({tuft.x + 2, tuft.y - 1, 1, 4}, DARK);
    Graphics::fill({tuft.x + 4, tuft.y, 1, 2}, DARK);
    Graphics::fill({tuft.x + 1, tuft.y + 2, 3, 1}, DARK);
  }
}

}  // namespace

TitleScene::TitleScene(const Table& data)
    : data_(data),
      logo_(titlePicture(data, "logo"_n, "kirvane_logo.png")),
      edition_(titlePicture(data, "version"_n, "oxa_version.png")),
      hero_(titlePicture(data, "player"_n, "player.png")) {
  // Has to come before bringOn(), which leaves the species alone once there is a mascot.
  if (Data(data).field().table("title"_n).get("layout"_n).text() == "corsel_bramblit") {
    mascot_ = MascotFace::load();
    species_ = BramblitFollower::SPECIES;
  }
  bringOn(0);
}

void TitleScene::bringOn(int turn) {
  const Table cast = Data(data_).field().table("title"_n).table("cycleSpecies"_n);
  if (cast.length() == 0 || mascot_) return;
  // Lists count from 1 and the cast repeats: with three species, turn 3 gives 3 % 3 + 1 = 1, the
  // first again.
  species_ = cast.get(turn % cast.length() + 1).text();
  const auto picture = Sprites::path(data_, species_, Side::front, "title");
  monster_ = picture.path ? Assets::optionalImage(*picture.path) : Image();
  // The path may be absent, but a loaded monster proves that there is one, so it can be
  // dereferenced here.
  belowItsFeet_ = monster_ ? freeRowsBelow(Assets::imageData(*picture.path)) : 0;
  monsterTrueColor_ = picture.trueColor;
}

int TitleScene::turnStep() const {
  // Stays 0 until step 28, which keeps the first monster waiting off screen.
  return std::max(steps_ - FIRST_TURN, 0) % TURN;
}

void TitleScene::step() {
  steps_++;
  if (steps_ == LOGO_LANDS) Sound::play(data_, "Opening_Crash");
  if (steps_ == LOGO_RESTS) Sound::play(data_, "Title_Ball");
  if (steps_ == SETTLED) settle();
  if (mascot_ && settled() && turnStep() == CALL_START) Sound::playCry(data_, species_);
  // The first change is at step 288, with turn 1. Turn 0 begins before the scene has settled, and
  // its monster was already loaded by the constructor.
  if (settled() && turnStep() == 0) bringOn((steps_ - FIRST_TURN) / TURN);
}

bool TitleScene::settled() const {
  return steps_ >= SETTLED;
}

void TitleScene::settle() {
  // Called ahead of time, this jumps to the end of the entrance, passing over the sounds in
  // between; called later, it leaves the counter alone.
  steps_ = std::max(steps_, SETTLED);
  Music::play(data_, Music::special(data_, "title"));
}

std::string TitleScene::holdMonster() {
  // Moves the counter, back or forward, to where the monster has just arrived and stands still:
  // 250 steps into a turn, it goes back by 214. The turn stays the same, so the returned species
  // is the one on show.
  steps_ += ARRIVAL - turnStep();
  return species_;
}

Point TitleScene::monsterPlace() const {
  const double home = MONSTER_MIDDLE - monster_.width() / 2;
  const double arrived = progress(turnStep(), 0, ARRIVAL), gone = progress(turnStep(), TURN - DEPARTURE, TURN);
  // The share of the way off screen: it falls from 1 to 0 on arrival and rises to 1 on departure,
  // slowly at first.
  const double away = 1 - slowingDown(arrived) + gone * gone;
  // Three hops of 12 steps each, 6 pixels high; once arrived, the remainder is 0 and so is the
  // height.
  const double height = 6 * arc(std::fmod(arrived * HOPS, 1));
  // Fully away puts x at minus the picture's width, just past the left edge.
  return {std::round(home - away * (home + monster_.width())),
          std::round(MEADOW_TOP - monster_.height() + belowItsFeet_ - height)};
}

void TitleScene::drawRibbon() const {
  const double half = std::round(RIBBON_WIDTH / 2 * slowingDown(progress(steps_, LOGO_RESTS, RIBBON_OPEN)));
  if (half == 0) return;
  // The ends start two pixels inside the band, which is painted over them afterwards and hides the
  // joint.
  drawRibbonEnd(80 - half + 2, -1);
  drawRibbonEnd(80 + half - 2, 1);
  Graphics::fill({80 - half, RIBBON_TOP + 1, 2 * half, 12}, BLACK);
  Graphics::fill({81 - half, RIBBON_TOP + 2, 2 * half - 2, 10}, LIGHT);
  if (!edition_) return;
  // The lettering comes on white paper, which this leaves out.
  const Graphics::Scope scope;
  Graphics::setBlend(Blend::multiply);
  // Cuts an equal strip to either side of the lettering's middle, so that it is uncovered as the
  // ribbon opens and never spills past the border.
  const double middle = edition_.width() / 2, shown = std::min(half - 1, middle);
  Graphics::draw(edition_, {middle - shown, 0, 2 * shown, 8}, {80 - shown, RIBBON_TOP + 3});
}

void TitleScene::drawFigures(Stage stage) const {
  show(hero_, {HERO.x + std::round(60 * (1 - slowingDown(progress(steps_, LOGO_LANDS, HERO_ARRIVES)))), HERO.y});
  if (!monster_ || stage == Stage::behindMenu) return;
  const Point at = monsterPlace();
  // Its picture looks left, which is right only for running off.
  const bool leaving = turnStep() >= TURN - DEPARTURE;
  // The mirrored picture is placed by its right edge, since it is drawn leftwards from there.
  Graphics::draw(monster_, leaving ? Placement{at.x, at.y} : Placement{at.x + monster_.width(), at.y, -1});
  if (monsterTrueColor_) PaletteFX::markTrueColor(at.x, at.y, monster_.width(), monster_.height());
}

void TitleScene::drawMascot(Stage stage) const {
  const double hidden = 1 - slowingDown(progress(steps_, LOGO_LANDS, HERO_ARRIVES));
  // Rises from y = 145, just below the screen, to 73. The meadow is painted later and keeps
  // covering its lowest rows.
  mascot_->draw({stage == Stage::behindMenu ? HERO_LEFT : 60, STAGE_TOP + 1 + std::round(hidden * MascotFace::HEIGHT)},
                steps_);
  const bool calls = stage == Stage::inviting && turnStep() >= CALL_START && turnStep() < CALL_END;
  if (calls || stage == Stage::answered) mascot_->drawCall({5, STAGE_TOP + 6});
}

void TitleScene::draw(Stage stage) const {
  whiten();
  show(logo_, {LOGO.x, LOGO.y - logoLift(steps_)});
  mascot_ ? drawMascot(stage) : drawFigures(stage);
  drawRibbon();
  // Comes after the figures so that it hides whatever reaches below its top edge, but before the
  // prompt, which is written on it.
  drawMeadow();
  constexpr int BLINK = 64, LIT = 46;
  // Counted from the end of the entrance, so the prompt shows at once: 46 steps on, then 18 off.
  if (stage == Stage::inviting && settled() && (steps_ - SETTLED) % BLINK < LIT)
    writeCentred(Strings::get("PRESS START"), 133);
}

std::optional<PaletteZones> TitleScene::zones() const {
  auto zones = PaletteFX::wholeNamed(data_, "ZEZADIR");
  if (!zones) return zones;
  const auto add = [&](std::optional<ShadePalette> colors, const Rect& area) {
    if (!colors) return;
    // The first colour of each band is replaced by that of the whole-screen palette.
    colors->front() = zones->front().colors->front();  // on another paper the band would show
    zones->push_back({colors, area.x, area.y, area.width, area.height});
  };
  add(PaletteFX::pal(data_, "LOGO1"), {0, 0, 160, RIBBON_TOP});
  add(PaletteFX::pal(data_, "LOGO2"), {0, RIBBON_TOP, 160, STAGE_TOP - RIBBON_TOP});
  // Without the mascot this band stops at x = 92, so the hero to the right keeps the base palette
  // and not the monster's.
  add(PaletteFX::monPal(data_, species_), {0, STAGE_TOP, mascot_ ? 160 : HERO_LEFT, MEADOW_TOP - STAGE_TOP});
  add(PaletteFX::pal(data_, "ROUTE"), {0, MEADOW_TOP, 160, 144 - MEADOW_TOP});
  return zones;
}

}  // namespace kirvane
