/*
 * Builds the small pieces the launcher's panels and dialogs share: buttons in several
 * arrangements, text fields, notices, tagged names and paged lists. Layout goes through a Column,
 * from which each piece takes its height as it draws. A press does not act while drawing; it goes
 * through queue into the app's action queue. Widths and heights are measured by the same rules
 * that place the buttons, so callers can reserve space before drawing.
 */
#include "launcher/kit/Loader.h"
#include "launcher/view/View.h"

namespace kirvane::launcher {

// A press the pointer counts as the echo of a drag is dropped here, so code that queues an action
// directly would lose that check.
void View::queue(const std::string& key, Action action, bool aside) {
  if (!pointer.echoesDrag(app.pulse)) app.actions.queueAction(key, std::move(action), aside);
}

void View::btn(const Rect& rect, const Button& button, kit::ButtonLook look) {
  look.kind = button.kind;
  look.enabled = button.enabled;
  if (kit.button(rect, button.key, button.label, look)) queue(button.key, button.action, button.aside);
}

// Both labels count, so a button that swaps its label, as deleteButton does, keeps its width and
// does not push its neighbours. The result is at least tapMin.
double View::widthOf(const Button& button) {
  return std::max({kit.buttonWidth(button.label), kit.buttonWidth(button.otherLabel), m.tapMin});
}

// Widths of 50, 60 and 70 give 50 + 66 + 76 = 192 with a 6 pixel gap. The gap has to match the one
// in flow, or withButtons would reserve the wrong width.
double View::widthOf(const Buttons& buttons) {
  double width = 0;
  for (const Button& button : buttons) width += widthOf(button) + (width > 0 ? m.px(6) : 0);
  return width;
}

void View::stack(Column& column, const Buttons& buttons) {
  for (const Button& button : buttons) btn(column.take(m.btnH), button);
}

// All the buttons get equal shares. If one of them is wider than its share, the whole group is
// stacked instead.
void View::sideBySide(Column& column, const Buttons& buttons) {
  const int count = std::ssize(buttons);
  const double each = kit::shareOf({0, 0, column.w, 0}, 0, count, m.px(8)).width;
  if (std::ranges::any_of(buttons, [&](const Button& one) { return widthOf(one) > each; }))
    return stack(column, buttons);
  const Rect line = column.take(m.btnH);
  for (int index = 0; index < count; index++) btn(kit::shareOf(line, index, count, m.px(8)), buttons[index]);
}

// Fills each line greedily. In a column 200 wide with a gap of 6, buttons of 90, 90 and 60 make
// two lines: 186 fits, but 252 does not.
void View::flow(Column& column, const Buttons& buttons, Align align, double height) {
  const double gap = m.px(6);
  for (size_t first = 0, end = 0; first < buttons.size(); first = end) {
    // The first button of a line is taken without a test and cut to the column's width, so the
    // loop moves on even when a button is too wide.
    double width = std::min(widthOf(buttons[end++]), column.w);
    while (end < buttons.size() && width + gap + widthOf(buttons[end]) <= column.w)
      width += gap + widthOf(buttons[end++]);
    Rect at = column.take(height > 0 ? height : m.tapMin);
    if (align == Align::right) at.x += column.w - width;
    for (size_t index = first; index < end; index++, at.x += at.width + gap) {
      at.width = std::min(widthOf(buttons[index]), column.w);
      btn(at, buttons[index]);
    }
  }
}

// Places text with its buttons beside it, or below it when less than leastText would be left for
// the text. In both cases the text is measured first, because its line must be taken before
// anything is placed in it.
void View::withButtons(Column& column, const Column::Content& text, const Buttons& buttons, double leastText) {
  const double buttonsWidth = widthOf(buttons), beside = column.w - (buttons.empty() ? 0 : buttonsWidth + m.gap);
  const bool below = beside < m.px(leastText);
  const double textWidth = below ? column.w : beside;
  const auto tight = [&](Column& lines) {
    lines.gap = m.px(2);
    text(lines);
  };
  const double textHeight = Column(kit, column.x, 0, textWidth).measure(tight);
  const Rect line = column.take(below || buttons.empty() ? textHeight : std::max(textHeight, m.tapMin));
  Column left(kit, line.x, line.y + (line.height - textHeight) / 2, textWidth);
  // While measuring, the height taken above is enough, so the text is not laid out a second time.
  if (!kit.measuring()) tight(left);
  // The extra 1 is slack for rounding. Without it, flow could find the buttons a fraction too wide
  // and wrap them.
  Column right(kit, line.right() - buttonsWidth - 1, line.y + (line.height - m.tapMin) / 2, buttonsWidth + 1);
  flow(below ? column : right, buttons);
}

// The label and colour follow the armed state of this target, so the target must be the same from
// one frame to the next. The target and commit are copied into the action, which runs after this
// call has returned.
Button View::deleteButton(std::string key, const ActionQueue::Target& target, Action commit) {
  const bool armed = app.actions.deleteArmed(target);
  return {.key = std::move(key),
          .label = Strings::get(armed ? "Sure?" : "Delete"),
          .action = [&actions = app.actions, target, commit] { actions.pressDelete(target, commit); },
          .kind = armed ? Kind::warn : Kind::danger,
          .aside = true,
          .otherLabel = Strings::get(armed ? "Delete" : "Sure?")};
}

void View::textField(const Rect& rect, const TextField& field, bool toggles) {
  const kit::Kit::Touch touch = kit.control(rect, field.key);
  kit.fieldFace(rect, *field.text, field.title, app.text.typing(field.key), touch.hovered);
  // The ring's strength swings between 0.5 and 1 with the app's pulse.
  if (touch.focused)
    Theme::strokeRounded(kit::inset(rect, -m.px(3)), PAL::lineStrong, 0.75 + 0.25 * std::sin(5 * app.pulse), m.px(2),
                         Theme::controlRadius() + m.px(3));
  // Activation opens the keyboard, and so does a plain click on a handheld. Elsewhere a click only
  // toggles typing, and only if the caller asked for it.
  if (touch.activated || (touch.clicked && app.traits.handheld))
    openKeyboard(field);
  else if (touch.clicked && toggles)
    queue(field.key, [&text = app.text, field] { text.toggle(field); });
}

void View::notice(Column& column, const Notice& notice) {
  constexpr int MOST_LINES = 4;
  column.text(Font::small, notice.text, notice.ok ? PAL::green : PAL::red, MOST_LINES);
}

// The result tells the caller whether anything was shown, so that it can leave out its usual hint.
bool View::notices(Column& column, const std::string& place) {
  for (const Notice& told : app.notices.at(place)) notice(column, told);
  return !app.notices.at(place).empty();
}

void View::failures(Column& column, const std::string& place) {
  for (const Notice& told : app.notices.at(place))
    if (!told.ok) notice(column, told);
}

void View::tagged(const Rect& line, const Caption& name, const std::vector<Caption>& tags) {
  const double gap = m.px(6);
  double tagsWidth = 0;
  for (const Caption& tag : tags) tagsWidth += gap + kit.tagWidth(tag.text);
  // The name keeps at least 40% of the line. On a line of 200 with 150 of tags it gets 80, not 50,
  // and the tags share what is left.
  const Rect room{line.x, line.y, std::max(0.4 * line.width, line.width - tagsWidth), line.height};
  double x = line.x + kit.textIn(Font::button, name.text, room, name.color) + gap;
  for (const Caption& tag : tags) {
    // A tag is cut at the end of the line. After a cut, x lies beyond that end, so the tags that
    // follow get a negative width and are not drawn.
    const double width = std::min(kit.tagWidth(tag.text), line.right() - x);
    if (width >= m.px(32)) kit.tag({x, line.y + 1, width, line.height - 2}, tag.text, tag.color);
    x += width + gap;
  }
}

// The line is a copy that shrinks from the left as segments use it up, and drawing stops once
// nothing is left. A pending segment first gives up room for its loading dot.
void View::segLine(Rect line, Font font, const std::vector<Caption>& segments) {
  for (const Caption& segment : segments) {
    const double dot = m.px(12), indent = segment.pending ? m.px(10) + dot + m.px(4) : 0;
    if (segment.pending && indent < line.width)
      kit::Loader::dot(kit, line.x + m.px(10), line.y + (line.height - dot) / 2, dot);
    kit.textIn(font, segment.text, {line.x + indent, line.y, line.width - indent, line.height}, segment.color);
    const double width = indent + kit.textWidth(font, segment.text);
    line.x += width, line.width -= width;
    if (line.empty()) return;
  }
}

// The row callback must take its own height from the column, because the filler and the wheel area
// are worked out from how far the column has moved.
void View::paged(Column& column, const std::string& key, int items, int perPage, const std::function<void(int)>& row) {
  int& page = app.pages[key];
  const kit::PageBounds bounds = kit::Kit::pageBounds(page, items, perPage);
  const double top = column.next();
  for (int index = bounds.first; index < bounds.end; index++) row(index);
  // The last page is as high as the others, so that the pager stays under the pointer.
  const int shown = bounds.end - bounds.first;
  const double air = std::max(0.0, m.px(6) - column.gap);
  // With 5 rows to a page, a last page of 2 rows filling 80 gets 3 times 40 as filler. The extra
  // air brings a column gap below 6 up to 6 before the pager.
  if (bounds.pages > 1) column.space((column.next() - top) / shown * (perPage - shown) + air);
  int chosen = kit.wheelPage({column.x, top, column.w, column.next() - top}, bounds);
  if (bounds.pages > 1) chosen = kit.pager(column.take(m.tapMin), key, chosen, bounds.pages);
  // The stored page stays as it was while the kit is shielded, whatever the wheel and pager
  // returned.
  if (!kit.shielded()) page = chosen;
}

// The tapMin taken off is the height of the pager that paged adds. At least one row is asked for,
// however low the window is.
int View::rowsInDialog(double rowHeight, double taken, int most) const {
  return kit::Kit::rowsThatFit(std::min(m.h - 2 * m.pad, m.px(720)) - m.px(taken) - m.tapMin, rowHeight, m.px(8), 1,
                               most);
}

void View::sheet(const std::string& key, const std::string& title, const Buttons& buttons, Action close) {
  kit::dialog(kit, {.key = key,
                    .width = 380,
                    .head = kit::titled(title),
                    .body = [&](Column& column) { stack(column, buttons); },
                    .foot = [&](Column& column) { stack(column, {closeButton(key + "-close", close)}); }});
}

}  // namespace kirvane::launcher
