// How the manager's pages look.
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"
#include "input/Input.h"
#include "mods/manager/ManagerState.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/ListPage.h"
#include "ui/widgets/Marquee.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

void ManagerState::draw() {
  game().input().hand.show(face());
  if (place_.page == Page::options)
    optionsPage_.draw(game());
  else
    drawPage();
  prompts_.draw();
  Graphics::setColor(WHITE);
}

void ManagerState::drawPage() const {
  constexpr TileBox PAGE = ListPage::FRAME;
  constexpr int BANNER_COLUMNS = 13;
  ListPage::drawFrame(Runtime::safeMode ? Marquee::scroll("SAFE MODE - ALL MODS OFF", BANNER_COLUMNS, ID)
                                        : shown_.title);
  if (place_.page == Page::list) {
    drawEndingAt(formatText("%d/%d", static_cast<int>(tab_) + 1, TABS), PAGE.x(PAGE.tw - 2), PAGE.y(1));
    Font::drawCode(Theme::cursor, PAGE.x(PAGE.tw - 2), PAGE.y(1));
  }
  for (int row = 0; row < ROWS && place_.scroll + row < std::ssize(rows()); row++) {
    const ManagerRow& shown = rows()[place_.scroll + row];
    if (shown.header)
      drawWithMarks(ListPage::fitted(shown.label, ListPage::COLUMNS * TileBox::SIDE), PAGE.x(1), ListPage::rowY(row));
    else
      ListPage::drawRow(row, shown.label, shown.mark);
    if (place_.scroll + row + 1 == place_.cursor && !isText()) ListPage::drawCursor(row);
  }
  if (place_.scroll + ROWS < std::ssize(rows())) ListPage::drawMore(ROWS);

  auto hints = prompts_.notice().empty() ? shown_.hints : wrapToColumns(prompts_.notice(), ListPage::COLUMNS);
  hints.resize(HINTS);
  ListPage::drawFooter(hints);
}

}  // namespace kirvane
