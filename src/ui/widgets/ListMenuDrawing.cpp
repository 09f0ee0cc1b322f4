/*
 * Draws a ListMenu either as a full white page or as an item box over what lies beneath. Both walk
 * the visible rows from the scroll offset until the items run out, and share the cursor drawing.
 * Page rows fit their label into what the second column leaves free, while the item box puts the
 * count on a line below the label. Colours are set back as the drawing goes, and draw leaves white
 * for whatever comes next.
 */
#include <cmath>
#include <numbers>

#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "render/font/Characters.h"
#include "render/font/Font.h"
#include "ui/widgets/BoxPen.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/Theme.h"
#include "ui/widgets/VRPointerHooks.h"

namespace kirvane {

namespace {

// Pixels: a label has 152 - 16 = 136 to itself if there is no second column.
constexpr int ROW_HEIGHT = 16, ROW_LEFT = 16, ROW_RIGHT_MARGIN = 152, LABEL_GAP = 4;
constexpr Color MUTED{0.55f, 0.55f, 0.55f};
constexpr TileBox ITEM_BOX{4, 2, 16, 11};
constexpr int COUNT_LEFT = 112, COUNT_RIGHT = 136;

// A label that is too wide ends in a full stop.
std::string fitted(const std::string& label, double budget) {
  const std::vector<GlyphSpan> spans = Font::split(label);
  const size_t fitting = Font::spansFitting(spans, budget);
  if (fitting == spans.size()) return label;
  // The last glyph that would fit gives way to the full stop: if five fit, four remain before it.
  // If none fits, the stop stands alone.
  return label.substr(0, fitting == 0 ? 0 : spans[fitting - 1].from) + ".";
}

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
  // Kept so that the mark takes the row's colour, grey on a muted row, and hands it back after the
  // white parts.
  const Color ink = Graphics::color();
  fillDisc(centre, 3.5);
  Graphics::setColor(WHITE);
  Graphics::fill(Rect{centre.x - 3.5, centre.y - 0.5, 7, 1});
  fillDisc(centre, 1.2);
  Graphics::setColor(ink);
}

// The sign stands in one column, the digits end in another.
void drawCount(std::string_view count, int y) {
  if (count.empty()) return;
  // The sign may take several bytes. With "×12" the "×" starts at 112 and "12" ends at 136.
  const size_t sign = characterLength(count);
  Font::draw(count.substr(0, sign), COUNT_LEFT, y);
  drawEndingAt(count.substr(sign), COUNT_RIGHT, y);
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
  // The cursor's own row is tested first, so a row that is also swapIndex shows the cursor and not
  // the swap mark.
  if (position == index())
    Font::drawCode(get("hollowIndex"_n).is(position) ? Theme::cursorHollow : Theme::cursor, x, y);
  else if (get("swapIndex"_n).is(position))
    Font::drawCode(Theme::cursorHollow, x, y);
}

void ListMenu::drawPage() const {
  drawBlankPage();
  Font::draw(Strings::get(labelText(get("title"_n))), 8, 4);
  if (items().length() == 0) Font::draw(Strings::get("Nothing here."), ROW_LEFT, 64);
  for (int row = 1; row <= rows(); row++) {
    const ListMenuItem item = items().at(scroll() + row);
    // Row n stands for item scroll + n, so the first missing one means that the list has ended.
    if (item.absent()) break;
    const int y = 8 + row * ROW_HEIGHT;
    drawPageRow(item, y);
    drawCursor(scroll() + row, ROW_LEFT - TileBox::SIDE, y);
  }
  // `money` is called at each drawing, so the box follows the amount as it changes.
  if (is("dialogue"_n)) drawMoneyBox(BoxPen(game()), call(get("money"_n))[0].number());
  drawFooter();
}

void ListMenu::drawPageRow(const ListMenuItem& item, int y) const {
  const std::optional<std::string> right = item.right();
  // With a price 40 pixels wide, the label gets 136 - 44 = 92.
  const double budget = ROW_RIGHT_MARGIN - ROW_LEFT - (right ? Font::width(*right) + LABEL_GAP : 0);
  Graphics::setColor(item.muted() ? MUTED : BLACK);
  const std::string label = fitted(item.label(), budget);
  drawWithMarks(label, ROW_LEFT, y);
  // The centre lies 11 pixels after the label and the radius is 3.5, which leaves a gap of 7.5.
  if (item.ball()) drawOwnedMark({ROW_LEFT + Font::width(label) + 11, y + 3.0});
  if (right) drawEndingAt(*right, ROW_RIGHT_MARGIN, y);
  // The cursor is drawn next and must not take over the grey of a muted row.
  Graphics::setColor(BLACK);
}

void ListMenu::drawFooter() const {
  const std::string text = labelText(get("footer"_n));
  // A dialogue has its box even without a text; a message box appears only once there is a footer.
  if (is("dialogue"_n) || (is("messageBox"_n) && is("footer"_n))) return drawFooterBox(text);
  if (text.empty()) return;
  const std::vector<std::string> lines = lastLines(text);
  Font::draw(lines.back(), 8, 136);
  // The last line keeps its place at 136, and an earlier one goes above it at 120.
  if (lines.size() > 1) Font::draw(lines.front(), 8, 136 - ROW_HEIGHT);
}

void ListMenu::drawItemBox() const {
  ITEM_BOX.draw();
  if (items().length() == 0) Font::draw(Strings::get("Nothing here."), ITEM_BOX.x(2), ITEM_BOX.y(2));
  bool goesOn = true;
  for (int row = 1; row <= rows(); row++) {
    const ListMenuItem item = items().at(scroll() + row);
    // Returning here also skips the arrow, which therefore needs a full view without a cancel row
    // in it.
    if (item.absent()) return;
    // Each item takes two tile rows, the label on the upper and the count on the lower.
    const int y = ITEM_BOX.y(2 * row);
    Font::draw(item.label(), ITEM_BOX.x(2), y);
    drawCount(item.right().value_or(""), y + TileBox::SIDE);
    drawCursor(scroll() + row, ITEM_BOX.x(1), y);
    if (item.cancel()) goesOn = false;
  }
  if (goesOn) Font::drawCode(Theme::moreArrow, ITEM_BOX.x(ITEM_BOX.tw - 2), ITEM_BOX.y(ITEM_BOX.th - 2));
}

}  // namespace kirvane
