/*
 * Plays the ending credits as a chain of timed phases. The phase, its timer, the screen's index
 * and the shade live in the face; update counts the timer down, and endPhase chooses what follows.
 * nextScreen walks through the dataset's screens until there is none left, after which the end
 * phases show the closing card and wait for a button. draw works from that state and from the
 * silhouette, which is loaded just before it slides in.
 */
#include "ui/ending/Credits.h"

#include "audio/Music.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Assets.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/Sprites.h"
#include "render/font/Font.h"
#include "ui/opening/Stagecraft.h"
#include "ui/widgets/Phases.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Sheet.h"

namespace kirvane {

namespace {

// The face holds a phase by its name in this list. draw also compares phases by their order, so
// moving one changes what is drawn.
constexpr Phases<Credits::Phase, 10> CREDITS_PHASES{
    {"white", "intro", "fade", "hold", "mon_prep", "wipe", "end_blank", "end_fade", "end_hold", "end_wait"}};
constexpr int LEAD_IN = 100, EMPTY_BAND = 128, END_BLANK = 16, END_FADE = 20, END_HOLD = 600;
constexpr int WIPE_SPEED = 8, SHADOW_BOX = 56, BAND_TOP = 48;

// All but the white around it turns black. None when there is no picture.
Image silhouetteOf(const Table& data, const std::string& species) {
  constexpr int NEARLY_WHITE = 740;  // red, green and blue together
  const std::optional<std::string> path = Sprites::path(data, species, Side::front, "credits").path;
  if (!path) return {};
  try {
    PixelData picture = Assets::imageData(*path);
    // A pixel of 250, 250, 250 sums to 750 and stays, while 240, 240, 240 sums to 720 and turns
    // black. Fully transparent pixels are left as they are.
    for (Pixel& pixel : picture.pixels())
      if (pixel.alpha > 0 && pixel.red + pixel.green + pixel.blue < NEARLY_WHITE) pixel = {0, 0, 0};
    return Image(picture);
  } catch (const std::exception& error) {
    // A picture that cannot be read costs only the silhouette, and the credits run on without it.
    Logger::warn("credits: %s", error.what());
    return {};
  }
}

}  // namespace

Credits::Credits(Game& game, const Value& onDone, const Value& onTheEnd)
    : Widget(game),
      rights_(Data(game.data()).field().table("title"_n),
              Data(game.data()).field().table("intro"_n).table("harbekText"_n)) {
  with(face(), {{"isOpaque"_n, true}, {"onDone"_n, onDone}, {"onTheEnd"_n, onTheEnd}, {"index"_n, 0}, {"shade"_n, 0}});
  begin(Phase::white, LEAD_IN);
}

void Credits::enter(const Values&) {
  // Silence lasts through the white phase, at whose end the credits' music starts.
  Music::stop();
}

Table Credits::record() const {
  return Data(game().data()).field().table("credits"_n);
}

Credits::Phase Credits::phase() const {
  // An unknown name in the face counts as the last phase, which the player can leave with a
  // button.
  return CREDITS_PHASES.named(get("phase"_n), Phase::endWait);
}

int Credits::timer() const {
  return rowNumber(get("timer"_n), 0);
}

void Credits::begin(Phase phase, int steps) {
  with(face(), {{"phase"_n, CREDITS_PHASES.nameOf(phase)}, {"timer"_n, steps}});
}

void Credits::update(double) {
  if (phase() == Phase::endWait) {
    if (!pressedAOrB()) return;
    // onDone is called only after leaving, so what it opens does not come on top of the credits.
    leave();
    call(get("onDone"_n));
    return;
  }
  set("timer"_n, timer() - 1);
  // A phase begun with 16 steps ends in its 16th update, and the next one begins within that same
  // update.
  if (timer() <= 0) return endPhase();
  // The integer division makes the text darken in steps: the shade goes from 0 over 1/3 and 2/3 to
  // 1, where min holds it.
  if (phase() == Phase::fade) set("shade"_n, std::min(3, (FADE_FRAMES - timer()) / FADE_STEP_FRAMES) / 3.0);
}

void Credits::endPhase() {
  const Table data = game().data();
  switch (phase()) {
    case Phase::white:
      Music::play(data, record().get("music"_n).text(Music::special(data, "credits")));
      return begin(Phase::intro, EMPTY_BAND);
    case Phase::fade:
      set("shade"_n, 1);
      return begin(Phase::hold, screen().species() ? HOLD_FADE_MON : HOLD_FADE);
    case Phase::hold:
      return screen().species() ? begin(Phase::monPrep, MON_PREP_FRAMES) : nextScreen();
    case Phase::monPrep:
      // Loaded as mon_prep ends, so the picture is there for the first frame of the wipe.
      silhouette_ = silhouetteOf(data, screen().species().value_or(""));
      return begin(Phase::wipe, WIPE_FRAMES);
    case Phase::intro:
    case Phase::wipe:
      silhouette_ = {};
      return nextScreen();
    case Phase::endBlank:
      return begin(Phase::endFade, END_FADE);
    case Phase::endFade:
      // The phase is set before the call, so onTheEnd finds the credits already in end_hold and
      // nothing here overwrites what it changes.
      begin(Phase::endHold, END_HOLD);
      call(get("onTheEnd"_n));
      return;
    case Phase::endHold:
    case Phase::endWait:
      return begin(Phase::endWait);
  }
}

void Credits::nextScreen() {
  // The index starts at 0, so the first call takes screen 1. The number after the last screen
  // finds no record, and that is what ends the list.
  const int index = rowNumber(get("index"_n), 0) + 1;
  with(face(), {{"index"_n, index}, {"screen"_n, record().table("screens"_n).table(index)}});
  if (screen().absent()) return begin(Phase::endBlank, END_BLANK);
  set("shade"_n, screen().fades() ? 0 : 1);
  if (screen().fades()) return begin(Phase::fade, FADE_FRAMES);
  begin(Phase::hold, screen().species() ? HOLD_MON : HOLD_TEXT);
}

void Credits::draw() {
  const Phase now = phase();
  whiten();
  if (now == Phase::white) return;
  drawMovieBars();
  if (now == Phase::wipe) {
    // The page leaves to the left at the pace at which the silhouette comes in. After 5 steps
    // `way` is 40, so the page is at -40 and the silhouette's box at 120.
    const double way = WIPE_SPEED * (WIPE_FRAMES - timer());
    drawPage(-way, 1);
    drawMon(160 - way);
  } else if (now >= Phase::fade && now <= Phase::monPrep) {
    drawPage(0, get("shade"_n).finite(1));
  } else if (now >= Phase::endFade) {
    drawTheEnd();
  }
  Graphics::setColor(WHITE);
}

void Credits::drawPage(double offset, double shade) const {
  const Graphics::Scope scope;
  Graphics::translate(offset, 0);
  Graphics::setColor({0, 0, 0, static_cast<float>(shade)});
  double y = BAND_TOP;
  for (const CreditsScreen::Line& line : screen().lines()) {
    Font::draw(line.text(), line.column() * TileBox::SIDE, y);
    y += 2 * TileBox::SIDE;
  }
  Graphics::setColor(WHITE);
  if (screen().showsRights()) rights_.drawNotice([this](Point at) { rights_.drawYears(at); });
}

void Credits::drawMon(double x) const {
  if (!silhouette_) return;
  // Centred in a box 56 pixels wide, with its foot at y 104 whatever its height. floor keeps it on
  // whole pixels: a picture 41 wide is moved in by 7, not 7.5.
  show(silhouette_, {x + std::floor((SHADOW_BOX - silhouette_.width()) / 2.0),
                     static_cast<double>(BAND_TOP + SHADOW_BOX - silhouette_.height())});
}

void Credits::drawTheEnd() const {
  const Table card = record().table("theEnd"_n);
  const ListOf<Value> pattern(card.get("pattern"_n));
  const Sheet letters(card.get("path"_n).text(), {8, 16});
  Point at{32, 64};
  // The card is put together from cells of a sheet. Without the picture or the pattern its words
  // are drawn as plain text at the same place.
  if (!letters || pattern.absent()) {
    Graphics::setColor(BLACK);
    Font::draw(card.get("display"_n).text(Strings::get("T H E  E N D")), at.x, at.y);
    return;
  }
  for (const Value& letter : pattern) {
    // An entry that is no number is passed as -1. The place moves on all the same, so the letters
    // after it keep their positions.
    letters.drawCell(letter.integer(-1), at);
    at.x += TileBox::SIDE;
  }
}

}  // namespace kirvane
