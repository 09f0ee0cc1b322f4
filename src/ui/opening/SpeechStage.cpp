/*
 * Holds one picture and moves it through two timed effects: a reveal, and the closing shrink. Each
 * is begun once and then advanced by its step method until that returns true; the optional counter
 * is both the clock and the sign that the effect is running. draw() only reads this state,
 * painting from the back: white, picture, walking sprite, held lines, and the white fade over them
 * all.
 */
#include "ui/opening/SpeechStage.h"

#include <cmath>

#include "audio/Music.h"
#include "base/Record.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/opening/Stagecraft.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

// The steps of the shrinking.
constexpr int SHRUNK = 5, SMALLEST = 9, WALKER = 29, FADING = 79, GONE = 103;
constexpr int FADE_LEVELS = 3, STEPS_PER_LEVEL = 8, MUSIC_FADE = 10;

}  // namespace

void SpeechStage::beginReveal(const std::string& kind) {
  reveal_ = {kind, kind == "fade" ? FADE_STEPS : WIPE_STEPS};
}

bool SpeechStage::stepReveal() {
  // Needs a reveal in progress. Clearing it at the last step makes drawPicture() show the picture
  // whole and in place.
  if (++reveal_->elapsed < reveal_->duration) return false;
  reveal_.reset();
  return true;
}

void SpeechStage::beginShrink(const Table& lines) {
  shrinkStep_ = 0;
  heldLines_ = lines;
}

bool SpeechStage::stepShrink(const SpeechPictures& pictures) {
  const int step = ++*shrinkStep_;
  // A missing smaller picture leaves the one before it in view.
  if (step == SHRUNK && pictures.shrunk.image) picture = pictures.shrunk;
  if (step == SMALLEST && pictures.smallest.image) picture = pictures.smallest;
  if (step == SMALLEST) Music::fadeOut(MUSIC_FADE);
  if (step == WALKER) {
    picture = {};
    walker_ = pictures.walker;
  }
  // The level rises to 1, 2 and 3 at steps 79, 87 and 95, so the screen is fully white for the
  // last eight steps before 103.
  if (step >= FADING && step < GONE) fadeLevel_ = (step - FADING) / STEPS_PER_LEVEL + 1;
  if (step >= GONE) shrinkStep_.reset();
  return step >= GONE;
}

// It stands on the bottom of an area of 7 by 7 tiles.
void SpeechStage::drawPicture() const {
  const double width = picture.image.width(), height = picture.image.height();
  // Centres by whole tiles, with an odd spare tile going to the left: widths of 40 and 48 both
  // start at 56, a width of 56 at 48.
  double x = 48 + std::floor((8 - width / 8) / 2) * 8 + offset;
  const double y = 88 - height;
  if (reveal_) {
    const double shown = static_cast<double>(reveal_->elapsed) / reveal_->duration;
    if (reveal_->kind == "fade") Graphics::setColor({1, 1, 1, static_cast<float>(shown)});
    // Slides in from the right edge of the screen: x is 160 at first and closes in on the resting
    // place.
    if (reveal_->kind == "wipe") x += std::floor((160 - x) * (1 - shown));
  }
  // A scale of -1 draws leftwards, so a mirrored picture is placed by its right edge.
  Graphics::draw(picture.image, picture.mirrored ? Placement{x + width, y, -1} : Placement{x, y});
  Graphics::setColor(WHITE);
  if (picture.trueColor) PaletteFX::markTrueColor(x, y, width, height);
}

void SpeechStage::drawHeldLines() const {
  constexpr TileBox BOX = TextBoxGeometry{}.box;
  BOX.draw();
  for (const int line : {1, 2}) {
    double x = BOX.x(1);
    for (const Value& code : ListOf<Value>(heldLines_.get(line))) {
      Font::drawCode(code.integer(), x, BOX.y(2 * line));
      x += Font::advanceOf(code.integer());
    }
  }
}

void SpeechStage::draw() const {
  whiten();
  if (picture.image) drawPicture();
  if (walker_) Graphics::draw(walker_, {0, 0, 16, 16}, {64, 60});
  if (holdsLines()) drawHeldLines();
  whiten(static_cast<float>(fadeLevel_) / FADE_LEVELS);
}

}  // namespace kirvane
