/*
 * Runs a bordered menu whose state, such as the cursor's row, the scroll offset and the box, lies
 * in the fields of its face, where mods can change it too. The getters therefore read it anew each
 * time, and update ends by bringing the offset back in line with the cursor. Buttons and a
 * headset's pointer meet in choose, which acts on the row in `index`. Drawing and pointer hits
 * both go by rowY, so a row is hit where it is drawn.
 */
#include "ui/widgets/Menu.h"

#include <algorithm>

#include "base/Tables.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

constexpr int ROW_STEP = 2;
constexpr int BESIDE_LABEL = 3;  // two borders and the cursor's column

int glyphsOf(std::string_view text) {
  return static_cast<int>(Font::split(text).size());
}

}  // namespace

MenuItem MenuItem::make(const std::string& label, const Value& onSelect, bool keepOpen) {
  // An item that closes the menu gets an empty Value for `keepOpen`, not false.
  return MenuItem(
      Table::make({{"label"_n, label}, {"onSelect"_n, onSelect}, {"keepOpen"_n, keepOpen ? true : Value()}}));
}

std::string MenuItem::label() const {
  return labelText(get("label"_n));
}

const ObjectClass& Menu::type() {
  static thread_local const ObjectClass shown({{"clampScroll"_n, method(&Menu::clampScroll)},
                                               {"onVRPointer"_n, method(&Menu::onVRPointer)},
                                               {"onVRPointerClick"_n, method(&Menu::onVRPointerClick)}},
                                              &scrolledByPointer<Menu>());
  return shown;
}

Menu::Menu(Game& game, const Table& items, const Table& options, const ObjectClass& type) : Widget(game, type) {
  const double rowStep = options.get("rowStep"_n).number(ROW_STEP);
  copy(options, {"title"_n, "itemY"_n, "maxVisible"_n, "anchor"_n, "onCancel"_n});
  with(face(), {{"items"_n, items},
                {"index"_n, 1},
                {"scroll"_n, 0},
                {"rowStep"_n, rowStep},
                {"cancelable"_n, !options.get("cancelable"_n).isFalse()},
                {"startCloses"_n, options.get("startCloses"_n).truthy()},
                {"noSound"_n, options.get("noSound"_n).truthy()}});

  // visibleRows reads `items` and `maxVisible` from the face, so both must be set by now. Three
  // rows at a step of 2 make a height of 8, borders included, unless the options give another.
  TileBox box = TileBox{10, 0, 10, Value(visibleRows() * rowStep + 2).integer()}.changedBy(options);
  // A label of 9 glyphs needs 12 tiles. A box that then passes the right edge moves left, but not
  // beyond column 0.
  for (const MenuItem& item : this->items()) box.tw = std::max(box.tw, glyphsOf(item.label()) + BESIDE_LABEL);
  if (box.tx + box.tw > TileBox::COLUMNS) box.tx = std::max(0, TileBox::COLUMNS - box.tw);
  box.writeTo(face());
}

int Menu::visibleRows() const {
  const int count = items().length();
  // Without `maxVisible` all rows show. A limit of 0 or less still shows one, and an empty list
  // gives 0.
  return std::min(count, std::max(1, get("maxVisible"_n).integer(count)));
}

void Menu::index(int row) {
  set("index"_n, row);
  clampScroll();
}

void Menu::clampScroll() {
  if (byMod("clampScroll"_n)) return;
  // Once every row fits, an old offset is dropped. Otherwise it moves just far enough: with 4
  // visible, an offset of 0 and the cursor on row 6, it becomes 2.
  const int visible = visibleRows();
  set("scroll"_n, visible == items().length() ? 0 : scrolledTo(index(), scroll(), visible));
}

void Menu::update(double) {
  // One button counts per update, in this order. Up from row 1 of 5 asks for row 0, which wraps to
  // 5.
  if (pressed(Button::up))
    set("index"_n, wrapped(index() - 1, items().length()));
  else if (pressed(Button::down))
    set("index"_n, wrapped(index() + 1, items().length()));
  else if (pressed(Button::a))
    choose();
  else if (is("cancelable"_n) && (pressed(Button::b) || (is("startCloses"_n) && pressed(Button::start))))
    cancel();
  clampScroll();
}

void Menu::choose() {
  const MenuItem item = items().at(index());
  beep();
  if (!item.keepOpen()) leave();
  call(item.onSelect());
}

void Menu::cancel() {
  // Start can get here too, and then it closes the menu without a beep.
  if (pressed(Button::b)) beep();
  leave();
  call(get("onCancel"_n));
}

double Menu::rowY(int row) const {
  const TileBox place = box();
  const double step = get("rowStep"_n).number(ROW_STEP);
  // Counted in tiles from the top of the box, so that the last visible row lands just above the
  // bottom border. With a height of 8 and 3 rows at a step of 2, the first is at 2, the last at 6
  // and the border at 7.
  const double first = get("itemY"_n).number(place.th - 2 - (visibleRows() - 1) * step);
  return place.y(0) + (first + (row - 1) * step) * TileBox::SIDE;
}

void Menu::drawTitle(const BoxPen& pen, const std::string& title) const {
  const TileBox strip{box().tx + 3, box().ty, glyphsOf(title), 1};
  // The strip lies on the top border, which must be blanked before the title is written over it.
  pen.blank(strip);
  Font::draw(title, strip.x(0), strip.y(0));
}

void Menu::draw() {
  const TileBox place = box();
  dock(place, get("anchor"_n).text());
  const BoxPen pen(game());
  pen.box(place);
  if (is("title"_n)) drawTitle(pen, labelText(get("title"_n)));

  const int visible = visibleRows();
  for (int row = 1; row <= visible; row++) {
    const MenuItem item = items().at(scroll() + row);
    // The list is the caller's and the offset a field, so the offset may point past the last item.
    if (item.absent()) break;
    Font::draw(item.label(), place.x(2), rowY(row));
  }
  Font::drawCode(Theme::cursor, place.x(1), rowY(index() - scroll()));
  if (scroll() + visible < items().length())
    Font::drawCode(Theme::moreArrow, place.x(place.tw - 2), place.y(place.th - 1));
  VRScrollbar::draw(scrollMetrics());
}

ScrollMetrics Menu::scrollMetrics() const {
  return {scroll(), items().length(), visibleRows()};
}

void Menu::scrollTo(int offset) {
  // The cursor has to come along, or the next clampScroll would pull the offset back to it.
  with(face(), {{"scroll"_n, offset}, {"index"_n, pulledIntoView(index(), offset, visibleRows())}});
}

bool Menu::onVRPointer(double x, double y) {
  const TileBox place = box();
  // The spacing comes from two calls of rowY, which is plain arithmetic and so works for a menu of
  // one row too. The row found is already in view, so the offset needs no change.
  const int row = rowUnderPointer(y, rowY(1), rowY(2) - rowY(1));
  if (x < place.x(0) || x > place.x(place.tw) || row < 1 || row > visibleRows()) return false;
  if (items().at(scroll() + row).absent()) return false;
  set("index"_n, scroll() + row);
  return true;
}

bool Menu::onVRPointerClick(double x, double y) {
  if (!onVRPointer(x, y)) return false;
  choose();
  return true;
}

}  // namespace kirvane
