/*
 * Lists the boxes and previews the one under the cursor, opening on the box in use. It changes
 * nothing itself: a chosen row goes to `onChoose` by its number, and any other press that ends the
 * choice calls `onClose`.
 */
#include "ui/gen2/pc/BoxPicker.h"

#include "core/Strings.h"
#include "kirvane/gen2/Boxes.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/talk/Backdrop.h"

namespace kirvane::gen2 {

BoxPicker::BoxPicker(Game& game, const Table& options) : Page(game, options) {
  list_.moveTo(Boxes::current(save()), Boxes::NUM_BOXES);
}

void BoxPicker::update(double) {
  const ScrollList::Press press = list_.steer(game().input(), Boxes::NUM_BOXES);
  if (press == ScrollList::Press::none) return;
  beep();
  press == ScrollList::Press::row ? tell("onChoose"_n, {list_.index()}) : tell("onClose"_n);
}

void BoxPicker::draw() {
  constexpr int ICONS_ACROSS = 4;
  std::vector<ListRow> rows;
  for (int box = 1; box <= Boxes::NUM_BOXES; box++) rows.push_back({Boxes::name(save(), box)});
  Backdrop::draw(Backdrop::PC);
  Backdrop::drawWindow({3, 3, 80, 118});
  list_.draw(rows, {0.75, 1.5, 9.25, isOnTop(), 1.875});

  // The cursor can also stand behind the last box, where there is nothing to preview.
  if (list_.index() <= Boxes::NUM_BOXES) {
    const Boxes::Box box = Boxes::box(save(), list_.index());
    Backdrop::drawWindow({87, 3, 70, 118});
    Chrome::printCentered(formatText("%d/%d", box.length(), Boxes::MONS_PER_BOX), 15.25, 1.5);
    // Four icons to a row, 17 pixels apart across and 18 down: `at` 5 is column 1 of row 1, at
    // 106, 45. Free places get a dot of two by two pixels instead.
    for (int at = 0; at < Boxes::MONS_PER_BOX; at++) {
      const Point place{89.0 + 17 * (at % ICONS_ACROSS), 27.0 + 18 * (at / ICONS_ACROSS)};
      if (at < box.length())
        MonIcon::draw(game().data(), box.at(at + 1), place);
      else
        Chrome::fill({place.x + 7, place.y + 8, 2, 2}, Backdrop::PC, 1);
    }
  }
  Backdrop::drawWindow({3, 125, 154, 16});
  Chrome::print(Strings::get("IN USE: %s", Boxes::name(save(), Boxes::current(save()))), 1, 16.125);
}

}  // namespace kirvane::gen2
