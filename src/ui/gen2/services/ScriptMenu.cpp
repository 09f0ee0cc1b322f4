/*
 * The constructor turns a header into labels, a grid and a box that fits the screen; after that
 * only `index` changes. A plain list is a grid of one column, so moving and drawing need no
 * separate case. Choices count from 1 throughout, and rows and columns are worked out from them
 * when needed.
 */
#include "ui/gen2/services/ScriptMenu.h"

#include "render/font/Font.h"
#include "ui/gen2/Chrome.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

namespace {

constexpr int MENU_NO_CANCEL = 0x01, MENU_WRAPS = 0x20, MENU_NO_TOP_SPACING = 0x40;
constexpr int MOST_CHOICES = 32;

}  // namespace

ScriptMenu::ScriptMenu(Game& game, const Table& options) : Panel(game, options) {
  const Table header = options.table("header"_n);
  const bool grid = options.get("style"_n).is("2d");
  const Table texts = header.table(grid ? "gridItems"_n : "items"_n);
  set("items"_n, Table::make());
  int widest = 0;
  for (int at = 1; at <= std::min(texts.length(), MOST_CHOICES); at++) {
    items().append(MenuItem::make(TextBox::substitute(game, labelText(texts.get(at)))));
    widest = std::max<int>(widest, Font::split(items().at(at).label()).size());
  }
  const int count = items().length();
  if (grid) {
    // Never below 1, since the columns are divided by below, and never more than there are
    // choices. The inner max keeps the bounds in order for an empty header.
    columns_ = std::clamp(header.table("grid"_n).get("cols"_n).integer(1), 1, std::max(1, count));
    spacing_ = std::clamp(header.table("grid"_n).get("spacing"_n).integer(widest + 1), 1, TileBox::COLUMNS);
  }
  // Rounds up, so a last row that is not full still counts: 7 choices in 3 columns make 3 rows.
  rows_ = (count + columns_ - 1) / columns_;
  flags_ = header.get("dataFlags"_n).integer();
  set("index"_n, header.get("cursor"_n).integer(1));

  // The box is the header's, but never so small that a row would lie outside it.
  const auto edge = [&](const Name& side, int size) { return std::clamp(header.get(side).integer(), 0, size - 1); };
  // Rows stand two tiles apart unless they and the two borders would then be higher than the
  // screen.
  if (2 * rows_ + 2 > TileBox::ROWS) rowStep_ = 1;
  const int left = edge("left"_n, TileBox::COLUMNS), top = edge("top"_n, TileBox::ROWS);
  // `needed` is the rows and both borders without a blank line on top: 4 rows at step 2 take 2 * 3
  // + 3 = 9 tiles.
  const int height = edge("bottom"_n, TileBox::ROWS) - top + 1, needed = rowStep_ * (rows_ - 1) + 3;
  // In a box no higher than that, starting one tile lower would put the last row on the border.
  if (flags_ & MENU_NO_TOP_SPACING || height <= needed) firstRow_ = 1;
  box_.tw = std::clamp(std::max(edge("right"_n, TileBox::COLUMNS) - left + 1, spacing_ * (columns_ - 1) + widest + 3),
                       3, TileBox::COLUMNS);
  box_.th = std::clamp(std::max(height, needed), 3, TileBox::ROWS);
  // A box widened past the right edge is moved left to fit, and the next line does the same
  // upwards.
  box_.tx = std::min(left, TileBox::COLUMNS - box_.tw);
  box_.ty = std::min(top, TileBox::ROWS - box_.th);
}

int ScriptMenu::index() const {
  return std::clamp(get("index"_n).integer(1), 1, std::max(1, items().length()));
}

void ScriptMenu::move(int down, int right) {
  const auto step = [&](int from, int way, int count) {
    return flags_ & MENU_WRAPS ? wrapped(from + way, count) : std::clamp(from + way, 1, count);
  };
  // Row and column move separately, so wrapping stays within one of them. The result is capped at
  // the last choice: with 7 in 3 columns, down from 6 aims at 9 and lands on 7.
  const int row = step((index() - 1) / columns_ + 1, down, rows_),
            column = step((index() - 1) % columns_ + 1, right, columns_);
  set("index"_n, std::min((row - 1) * columns_ + column, items().length()));
}

void ScriptMenu::update(double) {
  if (rows_ == 0) return static_cast<void>(tell("onDone"_n, {0}));
  move(pressed(Button::down) - pressed(Button::up), pressed(Button::right) - pressed(Button::left));
  // With MENU_NO_CANCEL set, B is ignored and only A can end the menu.
  if (!pressed(Button::a) && (!pressed(Button::b) || flags_ & MENU_NO_CANCEL)) return;
  beep();
  tell("onDone"_n, {pressed(Button::a) ? index() : 0});
}

Point ScriptMenu::placeOf(int choice) const {
  // Both divisions are of whole numbers: in 3 columns choice 5 is one column right and one row
  // down from the first.
  return {box_.tx + 1.0 + (choice - 1) % columns_ * spacing_,
          box_.ty + firstRow_ + (choice - 1) / columns_ * 1.0 * rowStep_};
}

void ScriptMenu::draw() {
  if (rows_ == 0) return;
  Chrome::box(box_);
  for (int choice = 0; const MenuItem& item : items()) {
    const Point place = placeOf(++choice);
    Chrome::print(item.label(), place.x + 1, place.y);
    if (choice == index()) Chrome::cursor(place.x, place.y);
  }
}

}  // namespace kirvane::gen2
