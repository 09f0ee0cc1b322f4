/*
 * Lays content out from the top down: take hands out a rectangle and moves the bottom, and the
 * drawing methods fill what it gives. card and dialog need their height before they can draw, so
 * measure first runs the content unseen in a trial column. dialog then centres a panel, keeps head
 * and foot in place and lets the body scroll in what is left.
 */
#include "launcher/kit/Column.h"

namespace kirvane::kit {

// With a gap of 8 and a top of 0, heights of 20 and 30 get rectangles at 0 and 28, and the column
// is 58 high. A height of zero leaves the bottom alone, so it costs no gap either.
Rect Column::take(double height) {
  const Rect taken{x, next(), w, height};
  if (height > 0) bottom_ = taken.bottom();
  return taken;
}

void Column::line(Font font, std::string_view text, Rgb color) {
  kit.textIn(font, text, take(kit.textHeight(font)), color);
}

void Column::text(Font font, std::string_view text, Rgb color, int mostLines, Align align) {
  // The text is drawn at next() before take moves the bottom, since its height is known only from
  // wrapping it.
  take(kit.textWrapped(font, text, x, next(), w, color, mostLines, align));
}

void Column::rule() {
  Theme::hairline(x, take(1).y, w);
}

double Column::measure(const Content& content) const {
  Column trial(kit, x, 0, w);
  if (content) kit.unseen([&] { content(trial); });
  return trial.height();
}

Rect Column::card(const Content& content, Card style, double padding) {
  const double margin = kit.m.px(padding);
  Column inner(kit, x + margin, next() + margin, w - 2 * margin);
  const Rect rect = take(inner.measure(content) + 2 * margin);
  // While something further out is being measured only the height counts. Running the content once
  // more would double the work with each level of nesting.
  if (kit.measuring()) return rect;
  kit.card(rect, style);
  content(inner);
  return rect;
}

Rect shareOf(const Rect& line, int index, int count, double gap) {
  const double step = (line.width + gap) / count;
  return {line.x + index * step, line.y, step - gap, line.height};
}

Column::Content titled(std::string title) {
  return [title = std::move(title)](Column& column) { column.line(Font::stat, title, PAL::heading); };
}

void dialog(Kit& kit, const Dialog& parts) {
  constexpr double SCRIM = 0.93;
  const Metrics& m = kit.m;
  const Rect room = inset(m.frame(), std::min(m.pad, m.h / 40));
  const double margin = m.px(m.twoCol ? 20 : 14), width = std::min(m.px(parts.width), room.width);
  const double left = std::floor(room.x + (room.width - width) / 2) + margin, inner = width - 2 * margin;
  const Column ruler(kit, left, 0, inner);
  const auto withGap = [&](double height) { return height > 0 ? height + m.gap : 0; };
  const double head = withGap(ruler.measure(parts.head)), foot = withGap(ruler.measure(parts.foot));
  // When the window or mostHeight sets the limit, only the body gives way. The added 1 makes up
  // for what floor takes off, or a body that just fits could come out a fraction short.
  const double height = std::floor(
      std::min({head + ruler.measure(parts.body) + foot + 2 * margin + 1, room.height, m.px(parts.mostHeight)}));
  const Rect panel{left - margin, std::floor(room.y + (room.height - height) / 2), width, height};

  Theme::fill({0, 0, m.W, m.H}, PAL::bg, SCRIM);
  kit.card(panel, Card::highlighted);
  kit.blockClicks = false;
  const auto draw = [&](const Column::Content& content, double top) {
    Column column(kit, left, top, inner);
    if (content) content(column);
    return column.height();
  };
  // The gutter is added beside the content, which keeps the width that it was measured at.
  const Rect body{left, panel.y + margin + head, inner + kit.scrollGutter(), height - 2 * margin - head - foot};
  // The body comes first, so that the ring starts on it, and not on what closes the dialog.
  Kit::Scroll& scroll = kit.scrollOf(parts.key);
  const double before = scroll.offset;
  kit.scrolled(body, scroll, [&](double top) { return draw(parts.body, top); });
  // Where the ring can go no further its keys scroll, or text that is far from any control could not be read by them.
  if (kit.ring.pushed() != 0 && !kit.shielded())
    scroll.take(before + kit.ring.pushed() * kit.scrollStep() - scroll.offset);
  // foot already includes this gap, so the foot ends one margin above the panel's lower edge.
  draw(parts.foot, body.bottom() + m.gap);
  draw(parts.head, panel.y + margin);
}

}  // namespace kirvane::kit
