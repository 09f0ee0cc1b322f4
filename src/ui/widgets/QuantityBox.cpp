/*
 * Keeps a count between 1 and a maximum while the buttons change it, and closes with it or with
 * nothing. The count lies in the face, and draw works out the total from it each time.
 */
#include "ui/widgets/QuantityBox.h"

#include <algorithm>

#include "base/Tables.h"
#include "base/text/Format.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/Lettering.h"

namespace kirvane {

const ObjectClass& QuantityBox::type() {
  static thread_local const ObjectClass shown({}, &Screen::type());
  return shown;
}

QuantityBox::QuantityBox(Game& game, const Table& options) : Widget(game, type()) {
  // The maximum is settled first because it caps the start: 120 with a maximum of 50 begins at 50.
  const int most = std::max(1, options.get("max"_n).integer(MOST));
  copy(options, {"unitPrice"_n, "onDone"_n});
  with(face(), {{"isOpaque"_n, false}, {"max"_n, most}, {"qty"_n, std::min(most, options.get("start"_n).integer(1))}});
}

void QuantityBox::update(double) {
  // Up from the maximum goes to 1, and down from 1 to the maximum. A count beyond either end is
  // caught by the same comparisons.
  if (pressed(Button::up))
    set("qty"_n, quantity() >= max() ? 1 : quantity() + 1);
  else if (pressed(Button::down))
    set("qty"_n, quantity() <= 1 ? max() : quantity() - 1);
  else if (pressed(Button::a))
    close(quantity());
  else if (pressed(Button::b))
    close({});
}

void QuantityBox::close(const Value& count) {
  leave();
  call(get("onDone"_n), {count});
}

void QuantityBox::draw() {
  const bool priced = is("unitPrice"_n);
  std::string line = formatText("×%02d", quantity());
  if (priced) line += " " + moneyText(quantity() * get("unitPrice"_n).number());
  // Both boxes end at column 20 before they are fitted to the line.
  const TileBox box = (priced ? TileBox{7, 9, 13, 3} : TileBox{15, 9, 5, 3}).withRoomFor(line);
  const BoxPen pen(game());
  pen.box(box);
  Font::draw(line, box.x(1), box.y(1));
}

}  // namespace kirvane
