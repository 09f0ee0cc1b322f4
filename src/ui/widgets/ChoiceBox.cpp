/*
 * Runs a two-row question in two phases, with all state kept in the face. While `pending` is
 * absent, presses move the cursor or answer; once it is set, input is ignored and holdAnswer
 * counts the frames down. Then the box leaves the stack and reports the answer.
 */
#include "ui/widgets/ChoiceBox.h"

#include "base/Tables.h"
#include "core/Strings.h"
#include "core/Timing.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/UIVisibility.h"

namespace kirvane {

const ObjectClass& ChoiceBox::type() {
  static thread_local const ObjectClass shown({{"onVRPointer"_n, method(&ChoiceBox::onVRPointer)}}, &Screen::type());
  return shown;
}

ChoiceBox::ChoiceBox(Game& game, const Value& onChoose, const Table& options) : Widget(game, type()) {
  TwoOptionBoxGeometry place = Theme::choiceBox;
  // A geometry of the caller's own keeps the theme's box as its base but not the theme's
  // firstItem. Single options are laid over either one.
  if (const Table own = options.table("box"_n); !own.absent()) place = TwoOptionBoxGeometry{place.box}.changedBy(own);
  place = place.changedBy(options);
  place.box.writeTo(face());

  const Table labels = options.table("labels"_n);
  copy(options, {"noSound"_n, "anchor"_n});
  with(face(), {{"onChoose"_n, onChoose},
                {"index"_n, options.get("defaultNo"_n).truthy() ? NO : YES},
                {"firstItem"_n, place.firstItem},
                {"labels"_n, labels.absent() ? Table::list({Strings::source("YES"), Strings::source("NO")}) : labels}});
}

void ChoiceBox::update(double) {
  // False is an answer too, so the test is for absence and not for truth.
  if (!get("pending"_n).absent()) return holdAnswer();
  if (pressed(Button::up) || pressed(Button::down))
    set("index"_n, index() == YES ? NO : YES);
  else if (pressed(Button::a))
    answer(index());
  else if (pressed(Button::b))
    answer(NO);
}

void ChoiceBox::answer(int row) {
  beep();
  with(face(), {{"index"_n, row}, {"pending"_n, row == YES}, {"holdFrames"_n, Timing::YES_NO_ANSWER}});
}

void ChoiceBox::holdAnswer() {
  const double left = get("holdFrames"_n).number() - 1;
  set("holdFrames"_n, left);
  if (left > 0) return;
  const bool yes = is("pending"_n);
  set("pending"_n, {});
  // The box leaves before the callback runs, so whatever that pushes isn't put on top of it.
  leave();
  call(get("onChoose"_n), {yes});
}

double ChoiceBox::rowY(const TileBox& box, int row) const {
  // Rows lie two tiles apart, and firstItem is counted in tiles from the box's top.
  return box.y(2 * (row - 1)) + get("firstItem"_n).number(1) * TileBox::SIDE;
}

bool ChoiceBox::onVRPointer(double x, double y) {
  // During the hold the pointer is taken but can't change the answer on show.
  if (!get("pending"_n).absent()) return true;
  const TileBox box = TileBox{}.changedBy(face());
  if (x < box.x(0) || x > box.x(box.tw)) return false;
  // Each row reaches one tile up and down, so the two meet halfway; there YES wins because it is
  // set last.
  for (const int row : {NO, YES})
    if (std::abs(y - rowY(box, row)) <= TileBox::SIDE) set("index"_n, row);
  return true;
}

void ChoiceBox::draw() {
  if (!UIVisibility::bottomVisible(face(), false)) return;
  const TileBox box = TileBox{}.changedBy(face());
  dock(box, get("anchor"_n).text());
  const BoxPen pen(game());
  pen.box(box);
  for (const int row : {YES, NO}) {
    const double y = rowY(box, row);
    Font::draw(Strings::get(labelText(Table(get("labels"_n)).get(row))), box.x(2), y);
    if (row == index()) Font::drawCode(Theme::cursor, box.x(1), y);
  }
}

}  // namespace kirvane
