/*
 * Shows six headings in two columns of three and turns the player's choice into a number. The
 * cursor is kept as `col` and `row` on the widget's face, both from 1, and clamped at each read,
 * so a value set from outside can't point off the board. Input moves the cursor or calls one of
 * the two callbacks from answerTo, which must be set first.
 */
#include "ui/field/StatusBoard.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Strings.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr TileBox BOARD_BOX{0, 0, 12, 8};
constexpr int BOARD_COL_X[] = {1, 6}, BOARD_ROW_Y = 2, BOARD_ROWS = 3, BOARD_QUIT = 6;

}  // namespace

const ObjectClass& StatusBoard::type() {
  static thread_local const ObjectClass shown({{"selection"_n, method(&StatusBoard::selection)}}, &Screen::type());
  return shown;
}

StatusBoard::StatusBoard(Game& game) : Widget(game, type()) {
  const Table labels = Table::list({" SLP", " PSN", " PAR", " BRN", " FRZ", " " + Strings::get("QUIT")});
  with(face(), {{"col"_n, 1}, {"row"_n, 1}, {"labels"_n, labels}});
}

void StatusBoard::answerTo(const Value& onPick, const Value& onQuit) {
  with(face(), {{"onPick"_n, onPick}, {"onQuit"_n, onQuit}});
}

int StatusBoard::column() const {
  return std::clamp(get("col"_n).integer(), 1, 2);
}

int StatusBoard::row() const {
  return std::clamp(get("row"_n).integer(), 1, BOARD_ROWS);
}

// Counts down the first column, then the second: column 2, row 1 gives 1 * 3 + 1 = 4, and QUIT is
// 6.
int StatusBoard::selection() const {
  return (column() - 1) * BOARD_ROWS + row();
}

void StatusBoard::update(double) {
  if (pressed(Button::up)) return set("row"_n, std::max(row() - 1, 1));
  if (pressed(Button::down)) return set("row"_n, std::min(row() + 1, BOARD_ROWS));
  if (pressed(Button::left)) return set("col"_n, 1);
  if (pressed(Button::right)) return set("col"_n, 2);
  if (!pressedAOrB()) return;
  beep();
  // B quits from any heading, so onPick gets only 1 to 5.
  pressed(Button::b) || selection() == BOARD_QUIT ? call(get("onQuit"_n)) : call(get("onPick"_n), {selection()});
}

void StatusBoard::draw() {
  BOARD_BOX.draw();
  for (int at = 0; at < BOARD_QUIT; at++) {
    Font::draw(Table(get("labels"_n)).get(at + 1).text(), BOARD_BOX.x(BOARD_COL_X[at / BOARD_ROWS]),
               BOARD_BOX.y(BOARD_ROW_Y + at % BOARD_ROWS));
  }
  Font::drawCode(Theme::cursor, BOARD_BOX.x(BOARD_COL_X[column() - 1]), BOARD_BOX.y(BOARD_ROW_Y + row() - 1));
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
