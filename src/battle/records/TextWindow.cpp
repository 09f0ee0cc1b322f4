/*
 * Feeds message lines into the window's rows glyph by glyph. Indexes count from 1, so the 0 that
 * load sets means no line yet; beginMsgLine must then open a line, storing its codes and adding an
 * empty row, before type can fill that row frame by frame.
 */
#include "battle/records/TextWindow.h"

#include <algorithm>

#include "base/Tables.h"

namespace kirvane {

void TextWindow::load(const ListOf<Line>& lines) {
  int total = 0;
  for (const Line line : lines) total += line.codes().length();
  with(*this, {{"lines"_n, lines}, {"total"_n, total}, {"shown"_n, make()}, {"lineIndex"_n, 0}, {"charIndex"_n, 0}});
  for (const Name& left : {"msgWaiting"_n, "msgPrompt"_n, "msgAutoWait"_n, "msgHold"_n, "scrollPx"_n}) set(left, {});
}

void TextWindow::beginMsgLine() {
  set("lineIndex"_n, lineIndex() + 1.0);
  set("codes"_n, lines().at(lineIndex()).codes());
  Table rows = ensure("shown"_n);
  if (rows.length() >= ROWS) {
    rows.remove(1);
    scrollPx(SCROLL_PIXELS);
  }
  rows.append(make());
}

// The timer is never reset: what one line leaves over hastens the next.
void TextWindow::type(int framesPerGlyph) {
  const Codes line = codes();
  Table rows = ensure("shown"_n), row = rows.ensure(std::max(1, rows.length()));
  double timer = get("charTimer"_n).integer() + 1.0;
  // At 3 frames per glyph a timer of 3 types one glyph and falls to 0. At 0 it never falls, so the
  // rest of the line appears in a single frame.
  for (int typed = row.length(); timer >= framesPerGlyph && typed < line.length(); timer -= framesPerGlyph) {
    row.append(line.get(++typed));
    set("charIndex"_n, get("charIndex"_n).integer() + 1.0);
  }
  set("charTimer"_n, timer);
}

void TextWindow::forget() {
  msgHold(false);
  set("shown"_n, {});
}

}  // namespace kirvane
