/*
 * Draws a full-screen list from pieces that keep nothing between calls, so the screen using them
 * passes rows and texts each time. The footer is measured upwards from the foot of the page by its
 * number of lines, and the rows get what is left between it and the title. drawFooter paints its
 * area white, so it would cover rows drawn earlier beyond the count from rowsAbove.
 */
#include "ui/widgets/ListPage.h"

#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr TileBox PAGE = ListPage::FRAME;
constexpr int LABEL_LEFT = 2 * TileBox::SIDE, RIGHT = (PAGE.tw - 1) * TileBox::SIDE, BESIDE_MARK = 4;

}  // namespace

TileBox ListPage::footerBox(const std::vector<std::string>& lines) {
  // Two lines make 5 tile rows: the rule at 0, the texts at 1 and 3, and the page's bottom border
  // at 4.
  const int height = 2 * lines.size() + 1;
  return {0, PAGE.th - height, PAGE.tw, height};
}

int ListPage::rowsAbove(const std::string& footer) {
  const int end = footer.empty() ? PAGE.y(PAGE.th - 1) : footerBox(lastLines(footer)).y(0);
  return (end - FIRST_ROW) / ROW_HEIGHT;
}

std::string ListPage::fitted(const std::string& label, double room) {
  const std::vector<GlyphSpan> spans = Font::split(label);
  const size_t fitting = Font::spansFitting(spans, room);
  // The stop replaces the last glyph that fitted: where 5 of 8 fit, 4 are kept. If none fits, the
  // stop stands alone.
  if (fitting == spans.size()) return label;
  return label.substr(0, fitting == 0 ? 0 : spans[fitting - 1].from) + ".";
}

void ListPage::drawFrame(std::string_view title) {
  PAGE.draw();
  drawWithMarks(fitted(std::string(title), COLUMNS * TileBox::SIDE), PAGE.x(1), PAGE.y(1));
}

void ListPage::drawRow(int row, const std::string& label, const std::string& right) {
  const double taken = right.empty() ? 0 : Font::width(right) + BESIDE_MARK;
  drawWithMarks(fitted(label, RIGHT - LABEL_LEFT - taken), LABEL_LEFT, rowY(row));
  drawEndingAt(right, RIGHT, rowY(row));
}

void ListPage::drawCursor(int row) {
  Font::drawCode(Theme::cursor, PAGE.x(1), rowY(row));
}

void ListPage::drawMore(int rows) {
  Font::drawCode(Theme::moreArrow, PAGE.x(PAGE.tw - 2), rowY(rows) - TileBox::SIDE + ARROW_DROP);
}

// A rule parts them from the rows. A second frame over the foot of the first would leave gaps in it where a style's
// corners begin lower in their tile than its sides.
void ListPage::drawFooter(const std::vector<std::string>& lines) {
  // The fill leaves out the last tile row, so the page's bottom border survives.
  const TileBox box = footerBox(lines), inside{box.tx + 1, box.ty, COLUMNS, box.th - 1};
  Graphics::fill(inside.pixels(), WHITE);
  Graphics::setColor(BLACK);
  for (int column = 0; column < inside.tw; column++)
    Font::drawCode(Font::BORDER.horizontal, inside.x(column), inside.y(0));
  int row = -1;
  for (const std::string& line : lines) drawWithMarks(line, box.x(1), box.y(row += 2));
}

}  // namespace kirvane
