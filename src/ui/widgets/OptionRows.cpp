/*
 * Draws settings as boxes of a label and a value, and passes a row's calls on to the functions in
 * its record. Rows count from 1, while the scroll offset is the number of rows above the first
 * box. The screen works out the offset with clampScroll and hands it to draw, which keeps nothing
 * itself.
 */
#include "ui/widgets/OptionRows.h"

#include <algorithm>

#include "core/Game.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Marquee.h"
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr int BOX_HEIGHT = 4, LABEL_CHARACTERS = 17, VALUE_CHARACTERS = 16, BOTTOM_Y = 136;

void drawRow(const Game& game, const OptionRow& row, const TileBox& box, bool selected) {
  const std::string label = row.label(), value = row.value(game);
  // Label and value share one key, so they scroll in step, and a changed value starts the cycle
  // again. The zero character keeps "AB" with "C" apart from "A" with "BC".
  const std::string key = row.id().value_or(label) + '\0' + value;
  const auto fit = [&](const std::string& text, int room) {
    return selected ? Marquee::scroll(text, room, key) : Marquee::clip(text, room);
  };
  box.draw();
  Font::draw(fit(label, LABEL_CHARACTERS), box.x(2), box.y(1));
  Font::draw(fit(value, VALUE_CHARACTERS), box.x(3), box.y(2));
  if (selected) Font::drawCode(Theme::cursor, box.x(1), box.y(1));
}

}  // namespace

std::string OptionRow::label() const {
  return labelText(get("label"_n));
}

std::string OptionRow::value(const Game& game) const {
  const Function read(get("value"_n));
  return read.absent() ? "" : labelText(read({game.face()})[0]);
}

bool OptionRow::step(const Game& game, int direction) const {
  // A row without a `step` function reports no change and calls nothing.
  return steps() && Function(get("step"_n))({game.face(), direction})[0].truthy();
}

void OptionRow::activate(const Game& game) const {
  if (activates()) Function(get("activate"_n))({game.face()});
}

int OptionRows::clampScroll(int index, int scroll, int total, std::optional<int> bottomRow) {
  // On the bottom line the last rows stay in view: 7 rows give an offset of 3, and 2 rows give 0.
  if (bottomRow && index >= *bottomRow) return std::max(0, total - VISIBLE);
  return scrolledTo(index, scroll, VISIBLE);
}

void OptionRows::draw(const Game& game, const Table& rows, int index, int scroll,
                      const std::optional<std::string>& bottomLabel, std::optional<int> bottomRow) {
  drawBlankPage();
  for (int slot = 0; slot < VISIBLE; slot++) {
    const int position = scroll + slot + 1;
    const OptionRow row(rows.get(position));
    if (row.absent()) break;
    drawRow(game, row, {0, slot * BOX_HEIGHT, TileBox::COLUMNS, BOX_HEIGHT}, position == index);
  }
  if (scroll + VISIBLE < rows.length()) Font::drawCode(Theme::moreArrow, 144, 128);
  if (bottomLabel) {
    Font::draw(*bottomLabel, 16, BOTTOM_Y);
    // Without a `bottomRow` this is false for any index.
    if (bottomRow == index) Font::drawCode(Theme::cursor, 8, BOTTOM_Y);
  }
  Graphics::setColor(WHITE);
}

}  // namespace kirvane
