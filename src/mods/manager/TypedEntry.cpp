/*
 * Handles the buttons for the two things a player can type, a name and a number. Each press goes
 * through `take`, which returns true once the entry is over, and the result leaves through the
 * `done_` callback just before that.
 */
#include "mods/manager/TypedEntry.h"

#include "audio/Sound.h"
#include "base/text/Format.h"
#include "core/Game.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane {

bool TypedName::confirm() const {
  Sound::play(game_.data(), "Press_AB");
  done_(name_.glyphs.empty() ? standard_ : name_.text());
  return true;
}

bool TypedName::take(Button button) {
  LetterPage::Spot& cursor = name_.cursor;
  // The cursor moves first, so the tests below see where it stands after this press.
  cursor = page_.stepped(cursor, button);
  const bool onCase = cursor.row == page_.caseRow();
  if (button == Button::start || (button == Button::a && cursor == page_.end())) return confirm();
  if (button == Button::select || (button == Button::a && onCase)) {
    name_.lower = !name_.lower;
    // The page is kept between presses, so a change of case has to fetch it anew.
    page_ = name_.page(game_);
  } else if (button == Button::b && !name_.glyphs.empty()) {
    name_.glyphs.pop_back();
  } else if (const auto glyph = page_.text(cursor);
             button == Button::a && glyph && std::ssize(name_.glyphs) < name_.most) {
    Sound::play(game_.data(), "Press_AB");
    name_.glyphs.push_back(*glyph);
    // A full name sends the cursor to the end spot, where the next A confirms.
    if (std::ssize(name_.glyphs) == name_.most) cursor = page_.end();
  }
  return false;
}

bool TypedNumber::take(Button button) {
  if (button == Button::a) done_(number_);
  if (button == Button::up || button == Button::down)
    number_ = wrapped(number_ + (button == Button::up ? 1 : -1), most_);
  // B ends the entry too, but without calling `done_`.
  return button == Button::a || button == Button::b;
}

void TypedNumber::draw() const {
  QuantityBox::drawLine(game_, {15, 9, 5, 3}, formatText("×%02d", number_));
}

}  // namespace kirvane
