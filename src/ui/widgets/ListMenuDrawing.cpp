#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "render/font/Characters.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/BoxPlace.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/ListPage.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

constexpr int PAGE_CURSOR = 8, PAGE_LABEL = 16;
constexpr Color MUTED{0.55f, 0.55f, 0.55f};
constexpr TileBox ITEM_BOX{4, 2, 16, 11};
constexpr int COUNT_COLUMNS = 3;

void fillDisc(Point centre, double radius) {
  constexpr int CORNERS = 16;
  std::vector<Point> corners;
  for (int i = 0; i < CORNERS; i++) {
    const double angle = 2 * std::numbers::pi * i / CORNERS;
    corners.push_back({centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)});
  }
  Graphics::fill(corners);
}

void drawOwnedMark(Point centre) {
  const Color ink = Graphics::color();
  fillDisc(centre, 3.5);
  Graphics::setColor(WHITE);
  Graphics::fill(Rect{centre.x - 3.5, centre.y - 0.5, 7, 1});
  fillDisc(centre, 1.2);
  Graphics::setColor(ink);
}

// The sign stands in one column, the digits end in another.
void drawCount(std::string_view count, int right, int y) {
  if (count.empty()) return;
  const size_t sign = characterLength(count);
  Font::draw(count.substr(0, sign), right - COUNT_COLUMNS * TileBox::SIDE, y);
  drawEndingAt(count.substr(sign), right, y);
}

// It grows to the left until the longest name has room beside its count.
TileBox itemBoxFor(const ListOf<ListMenuItem>& items) {
  constexpr int BORDERS_AND_CURSOR = 3;
  double needed = ITEM_BOX.tw;
  for (const ListMenuItem& item : items)
    needed = std::max(needed, std::ceil(Font::width(item.label()) / TileBox::SIDE) + BORDERS_AND_CURSOR +
                                  (item.right() ? 1 + COUNT_COLUMNS : 0));
  const int width = static_cast<int>(std::min<double>(needed, TileBox::COLUMNS));
  return {TileBox::COLUMNS - width, ITEM_BOX.ty, width, ITEM_BOX.th};
}

}  // namespace

void ListMenu::draw() {
  if (is("itemBox"_n)) {
    drawItemBox();
    VRScrollbar::draw(scrollMetrics());
  } else {
    drawPage();
  }
  Graphics::setColor(WHITE);
}

void ListMenu::drawCursor(int position, int x, int y) const {
  if (position == index())
    Font::drawCode(get("hollowIndex"_n).is(position) ? Theme::cursorHollow : Theme::cursor, x, y);
  else if (get("swapIndex"_n).is(position))
    Font::drawCode(Theme::cursorHollow, x, y);
}

void ListMenu::drawPage() const {
  ListPage::drawFrame(Strings::get(labelText(get("title"_n))));
  if (items().length() == 0) Font::draw(Strings::get("Nothing here."), PAGE_LABEL, 64);
  for (int row = 0; row < rows(); row++) {
    const ListMenuItem item = items().at(scroll() + row + 1);
    if (item.absent()) break;
    Graphics::setColor(item.muted() ? MUTED : BLACK);
    ListPage::drawRow(row, item.label(), item.right().value_or(""));
    const int y = ListPage::rowY(row);
    if (item.ball()) drawOwnedMark({PAGE_LABEL + Font::width(item.label()) + 11, y + 3.0});
    Graphics::setColor(BLACK);
    drawCursor(scroll() + row + 1, PAGE_CURSOR, y);
  }
  if (scroll() + rows() < items().length()) ListPage::drawMore(rows());
  if (is("dialogue"_n)) drawMoneyBox(BoxPen(game()), call(get("money"_n))[0].number());
  drawFooter();
}

void ListMenu::drawFooter() const {
  const std::string text = labelText(get("footer"_n));
  if (is("dialogue"_n) || (is("messageBox"_n) && is("footer"_n)))
    drawFooterBox(text);
  else if (!text.empty())
    ListPage::drawFooter(lastLines(text));
}

void ListMenu::drawItemBox() const {
  const TileBox box = BoxPlace::of(game(), face(), itemBoxFor(items()));
  const int left = box.x(2), right = box.x(box.tw - 1);
  box.draw();
  if (items().length() == 0) Font::draw(Strings::get("Nothing here."), left, box.y(2));
  bool goesOn = true;
  for (int row = 1; row <= rows(); row++) {
    const ListMenuItem item = items().at(scroll() + row);
    if (item.absent()) return;
    const int y = box.y(2 * row);
    const int taken = item.right() ? (1 + COUNT_COLUMNS) * TileBox::SIDE : 0;
    Font::draw(ListPage::fitted(item.label(), right - left - taken), left, y);
    drawCount(item.right().value_or(""), right, y);
    drawCursor(scroll() + row, box.x(1), y);
    if (item.cancel()) goesOn = false;
  }
  if (goesOn) Font::drawCode(Theme::moreArrow, box.x(box.tw - 2), box.y(box.th - 2) + ListPage::ARROW_DROP);
}

}  // namespace kirvane
