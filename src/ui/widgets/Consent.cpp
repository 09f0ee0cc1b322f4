/*
 * Puts a question on the screen in pages of two lines and hands the answer to a callback. Each
 * update either counts down the pause that follows an answer or reads one press and acts on it,
 * then copies the state into the face. That copying goes one way: paging, the cursor and the
 * drawing all work from the private members, so writing to the face's fields changes neither the
 * answer nor the picture.
 */
#include "ui/widgets/Consent.h"

#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "core/Timing.h"
#include "input/Input.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

void Consent::ask(Game& game, const std::string& text, const Function& answer) {
  game.stack().push(Held<Consent>::make(game, text, answer));
}

Consent::Consent(Game& game, const std::string& text, const Function& answer) : Widget(game), answer_(answer) {
  constexpr size_t ROWS = 2;
  const auto pages = TextBox::paginate(text, TextBoxGeometry{}.maxCols);
  for (const TextPage& page : pages)
    for (size_t line = 0; line < page.size(); line++) {
      // A page of three lines becomes one of two and one of one, and the next text page begins
      // afresh.
      if (line % ROWS == 0) pages_.emplace_back();
      pages_.back().push_back(page[line].text);
    }
  with(face(), {{"isTextBox"_n, true}, {"pages"_n, Typewriter::pagesRecord(pages)}});
  tell();
}

void Consent::tell() {
  if (asks()) set("labels"_n, Table::list({"YES", "NO"}));
  set("index"_n, yes_ ? 1 : 2);
}

void Consent::update(double) {
  if (holdFrames_ > 0) {
    if (--holdFrames_ == 0) close();
  } else if (const auto button = game().input().playersPress(face())) {
    take(*button);
  }
  tell();
}

void Consent::take(Button button) {
  const bool isAnswer = button == Button::a || button == Button::b;
  if (isAnswer) beep();
  if (!asks()) {
    if (isAnswer) pages_.erase(pages_.begin());
  } else if (isAnswer) {
    // A keeps the choice under the cursor, while B turns YES into NO; neither can turn NO into
    // YES.
    yes_ &= button == Button::a;
    // While this runs, update reads no button, so the choice stands still in view until close.
    holdFrames_ = Timing::YES_NO_ANSWER;
  } else if (button == Button::up || button == Button::down) {
    yes_ = !yes_;
  }
}

void Consent::close() {
  // The box leaves the stack before the callback runs, and the callback is moved out of the member
  // first, so it cannot be called from here twice.
  game().stack().remove(face());
  call(std::exchange(answer_, {}), {yes_});
}

void Consent::draw() {
  constexpr TileBox TEXT = TextBoxGeometry{}.box, ANSWERS{14, 7, 6, 5};
  game().input().hand.show(face());
  dock(TEXT, "bottom");
  const BoxPen pen(game());
  pen.box(TEXT);
  int row = 0;
  for (const std::string& line : pages_.front()) Font::draw(line, TEXT.x(1), TEXT.y(2 * ++row));
  if (!asks()) return Font::drawCode(Theme::moreArrow, TEXT.x(TEXT.tw - 2), TEXT.y(TEXT.th - 1) - TileBox::SIDE / 2);

  dock(ANSWERS, "bottom");
  pen.box(ANSWERS);
  for (const bool yes : {true, false}) {
    const double y = ANSWERS.y(yes ? 1 : 3);
    Font::draw(Strings::get(yes ? "YES" : "NO"), ANSWERS.x(2), y);
    if (yes == yes_) Font::drawCode(Theme::cursor, ANSWERS.x(1), y);
  }
}

}  // namespace kirvane
