/*
 * Runs the title screen from one frame counter: update moves it on, times the music and tells once
 * how the title ended, while the draw methods derive each position from it. A record with an
 * entrance shows the runner, the gem and a logo that slides together; one without shows clouds, a
 * trail and a bird. Pictures go through drawPicture and flat areas through backdrop, which both
 * choose between colour and grey.
 */
#include "ui/gen2/opening/TitleState.h"

#include <algorithm>

#include "audio/Music.h"
#include "base/Tables.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

namespace {

constexpr int TITLE_WAITS = 4416, TITLE_SONG_FADES = 70;

bool titleIsInColor() {
  return GbcPalette::showsTrueColor() && !GbcPalette::customRamp();
}

}  // namespace

// Small enough for any sum of them.
int TitleState::number(const Name& field, int otherwise) const {
  constexpr int LIMIT = 1 << 14;
  return std::clamp(record().get(field).integer(otherwise), -LIMIT, LIMIT);
}

// The time the logo takes to close up: a start of 112 with a step of 4 lasts 28 frames. A step
// below 1 counts as 1, so the division holds.
int TitleState::entranceFrames() const {
  const Table entrance = record().table("entrance"_n);
  return std::clamp(entrance.get("scx"_n).integer(), 0, 256) / std::max(1, entrance.get("step"_n).integer());
}

void TitleState::enter(const Values&) {
  Music::stop();
  if (hasEntrance()) play(record().get("entranceSfx"_n).text());
}

void TitleState::update(double) {
  if (over_) return;
  // The waiting time begins after the entrance.
  const int timeout = entranceFrames() + number("timeoutFrames"_n, TITLE_WAITS);
  // Compared before the counter moves, so a count of 0 starts the song on the first update.
  if (frame_ == entranceFrames()) Music::play(game().data(), hasEntrance() ? "Music_BelmireTitle" : "Music_NevraTitle");
  if (++frame_ == timeout - TITLE_SONG_FADES) Music::fadeOut();
  const bool goesOn = pressed(Button::a) || pressed(Button::start);
  // A button also counts during the entrance, and wins over a timeout in the same frame. Once set,
  // `over_` stops further updates, so the owner is told once.
  over_ = goesOn || frame_ >= timeout;
  if (over_) tell(goesOn ? "onContinue"_n : "onTimeout"_n);
}

void TitleState::drawPicture(const Value& colored, const Value& grey, Point at, std::optional<Rect> part) const {
  const TileSheet picture(titleIsInColor() ? colored : grey);
  if (!picture) return;
  // Cutting the part to the picture leaves an empty rectangle for a line beyond its edge, and in
  // colour that is not drawn.
  const Rect whole = Rect::of(picture.image().size()), shown = intersection(part.value_or(whole), whole);
  if (!titleIsInColor()) return drawObject(picture, shown, at, Chrome::DEFAULT_BOX_PALETTE);
  Graphics::setColor(WHITE);
  if (!shown.empty()) Graphics::draw(picture.image(), shown, {at.x, at.y});
}

// In greys the third edition's title stands on paper, and the others have a light sky.
Color TitleState::backdrop(const Name& field) const {
  const Table color = record().table(field);
  const auto channel = [&](int at) { return static_cast<float>(color.get(at).finite(1)); };
  if (titleIsInColor()) return {channel(1), channel(2), channel(3)};
  // Any field but the sky goes by its second channel: below 0.5 it takes the darkest shade,
  // otherwise the lightest.
  const int shade = hasEntrance() ? 0 : color.is(record().get("sky"_n)) ? 1 : channel(2) < 0.5 ? 3 : 0;
  return drawColor(GbcPalette::color(Chrome::DEFAULT_BOX_PALETTE, shade));
}

void TitleState::drawSurround(double width, double height, const Fit& picture) {
  // The lower colour begins 8 picture pixels under the top of the clouds. With y 20, scale 3 and
  // cloudY 100, that is 20 + 108 * 3 = 344 in the window.
  const double horizon = picture.y + (number("cloudY"_n) + 8) * picture.scale;
  if (!fillSurround(width, height, backdrop("sky"_n))) return;
  Graphics::fill({0, horizon, width, std::max(0., height - horizon)}, backdrop("below"_n));
  const Graphics::Scope scope;
  Graphics::translate(picture.x, picture.y);
  Graphics::scale(picture.scale, picture.scale);
  // Turns the window's edges into picture pixels, as the scale above is now in force: with x 240
  // and scale 3, the clouds begin at -80.
  drawClouds(-picture.x / picture.scale, (width - picture.x) / picture.scale);
}

void TitleState::draw() {
  Graphics::fill(Chrome::SCREEN.pixels(), backdrop("sky"_n));
  if (hasEntrance()) return drawRunnerAndGem();
  // Drawn from back to front: clouds, trail and bird each cover what came before.
  drawPicture(record().get("screen"_n), record().get("screenGray"_n), {});
  drawClouds(0, Fit::WIDTH);
  drawTrail();
  drawBird();
}

void TitleState::drawClouds(double from, double to) const {
  const int moved = frame_ / std::max(1, number("cloudScrollEvery"_n)) % Fit::WIDTH;
  // Starts with the last copy at or left of `from`, so no gap opens there. With a width of 160 and
  // 30 moved, copies for 0 onward stand at -130 and 30.
  for (double x = moved + Fit::WIDTH * std::floor((from - moved) / Fit::WIDTH); x < to; x += Fit::WIDTH)
    drawPicture(record().get("clouds"_n), record().get("cloudsGray"_n), {x, 1. * number("cloudY"_n)});
}

void TitleState::drawBird() const {
  const std::vector<Table> steps = recordsOf(record().table("pyrrowSequence"_n));
  const auto framesOf = [](const Table& step) { return std::clamp(step.get(2).integer(), 1, 256); };
  int round = 0, pose = 1;
  for (const Table& step : steps) round += framesOf(step);
  // The frame's place within one round of all steps. For steps of 8, 4 and 8 frames, frame 30
  // leaves 10, which falls in the second step. Without steps the pose stays 1.
  int left = frame_ % std::max(1, round);
  for (const Table& step : steps) {
    if (left >= 0) pose = step.get(1).integer();
    left -= framesOf(step);
  }
  // Starting again after 64 frames keeps the product small and makes no jump, since 64 steps are a
  // full turn.
  const int bob = swing(frame_ % 64 * number("pyrrowBobStep"_n), number("pyrrowBobAmplitude"_n));
  drawPicture(record().table("pyrrowFrames"_n).get(pose), record().table("pyrrowFramesGray"_n).get(pose),
              {1. * number("pyrrowX"_n), 1. * number("pyrrowY"_n) + bob});
}

// Sparkles set out from each of their places in turn, and drift off the screen. Without a phase each has its own.
void TitleState::drawTrail() const {
  const std::vector<Table> places = recordsOf(record().table("trailSpawns"_n));
  const int every = std::max(1, number("trailSpawnEvery"_n)), step = std::max(1, number("trailStepX"_n));
  // Visits the sparkles from youngest to oldest without storing them. With one every 8 frames,
  // frame 20 has ages 4, 12 and 20, which are sparkles 2, 1 and 0. The loop ends at the first
  // frame or once a sparkle has crossed the screen's width.
  for (int age = frame_ % every; !places.empty() && age <= frame_ && age * step < Fit::WIDTH; age += every) {
    const int sparkle = (frame_ - age) / every;
    const Table& from = places[sparkle % places.size()];
    const int phase = number("trailPhase"_n, sparkle % 4 * 16) + age * number("trailPhaseStep"_n);
    drawPicture(record().get("trail"_n), record().get("trailGray"_n),
                {from.get(1).finite() + age * step,
                 from.get(2).finite() + age * number("trailStepY"_n) + swing(phase, number("trailBobAmplitude"_n))});
  }
}

// The gem falls behind the logo, whose lines come in from both sides.
void TitleState::drawRunnerAndGem() const {
  const Table entrance = record().table("entrance"_n);
  // The cap on frames bounds the product on a title left waiting; the minimum below stops the gem
  // at gemY.
  const int fallen = number("gemFromY"_n) + std::min(frame_, 256) * number("gemStep"_n);
  drawPicture(record().get("gem"_n), record().get("gemGray"_n),
              {1. * number("gemX"_n), 1. * std::min(fallen, number("gemY"_n))});

  const int pose =
      1 + frame_ / std::max(1, number("nymbrelEvery"_n)) % std::max(1, record().table("nymbrelFrames"_n).length());
  drawPicture(record().table("nymbrelFrames"_n).get(pose), record().table("nymbrelFramesGray"_n).get(pose),
              {1. * number("nymbrelX"_n), 1. * number("nymbrelY"_n)});

  const Value screen = record().get("screen"_n), grey = record().get("screenGray"_n);
  if (frame_ >= entranceFrames()) return drawPicture(screen, grey, {});
  const double offset = entrance.get("scx"_n).finite() - frame_ * entrance.get("step"_n).finite();
  const int lines = entrance.get("lines"_n).integer();
  // Until the entrance ends, odd lines stand to the right by `offset` and even ones to the left by
  // as much; those from `lines` on stay in place, and those from hideBelow on are left out. The
  // plus turns the height into a plain value for std::min.
  for (int line = 0; line < std::min(entrance.get("hideBelow"_n).integer(), +Fit::HEIGHT); line++)
    drawPicture(screen, grey,
                {line >= lines ? 0
                 : line % 2    ? offset
                               : -offset,
                 1. * line},
                Rect{0, 1. * line, Fit::WIDTH, 1});
}

}  // namespace kirvane::gen2
