/*
 * Keeps a cursor and a scroll position over rows whose number the caller passes in at each call.
 * `index_` runs from 1 to count + 1, the last being CANCEL, and `scroll_` is the number of rows
 * hidden above. `steer` and `keepWithin` both go through `moveTo`, which holds the two in range.
 */
#include "ui/gen2/talk/ScrollList.h"

#include "core/Strings.h"
#include "render/font/Font.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

void ScrollList::moveTo(int row, int count) {
  index_ = std::clamp(row, 1, count + 1);
  // The window stays full to the end: 10 rows with 4 visible scroll by 7 at most, which shows 8 to
  // 10 and CANCEL.
  scroll_ = std::clamp(scrolledTo(index_, scroll_, visible_), 0, std::max(0, count + 1 - visible_));
}

ScrollList::Press ScrollList::steer(const Input& input, int count) {
  // The move comes first, so A pressed in the same step picks the row just reached.
  moveTo(index_ + repeat_.way(input), count);
  if (input.wasPressed(Button::a)) return index_ > count ? Press::cancel : Press::row;
  return input.wasPressed(Button::b) ? Press::cancel : Press::none;
}

void ScrollList::draw(const std::vector<ListRow>& rows, const Look& look) const {
  const int count = rows.size();
  const double arrows = look.tx + look.tw - 1;
  ScrollList shown = *this;  // rows may have gone since the last step
  shown.keepWithin(count);
  const int last = std::min(shown.scroll_ + visible_, count + 1);
  double ty = look.ty;
  for (int at = shown.scroll_ + 1; at <= last; at++, ty += look.rowStep) {
    const ListRow row = at <= count ? rows[at - 1] : ListRow{Strings::get("CANCEL")};
    const double detail = Font::width(row.detail) / TileBox::SIDE;
    // With `tw` 10 and a detail 4 wide, a label of 5 shares its line, while one of 6 sends the
    // detail a tile lower.
    const bool sharesLine =
        !row.detail.empty() && (!look.twoLines || Font::width(row.label) / TileBox::SIDE + detail <= look.tw - 1);
    const double room = look.tw - 1 - (sharesLine ? detail : 0);
    const std::string label = look.twoLines || row.prefix.empty() ? row.label : row.prefix + " " + row.label;
    Chrome::print(cutToColumns(label, room), look.tx + 1, ty);
    Chrome::printRight(row.detail, sharesLine ? arrows + 1 : arrows - 0.5, ty + !sharesLine);
    if (look.twoLines) Chrome::printRight(row.prefix, look.tx + 0.125, ty);
    if (at == shown.index_ && look.focused)
      Chrome::cursor(look.tx, ty, look.cursor);
    else if (at == shown.index_ || at == look.marked)
      Chrome::hollowCursor(look.tx, ty, look.cursor);
  }
  if (shown.scroll_ > 0) Chrome::glyph(Chrome::UP_ARROW, arrows, look.ty - 1, look.cursor);
  // The loop leaves `ty` a step beyond the last row drawn, so this is one tile below that row.
  if (last <= count) Chrome::glyph(Chrome::DOWN_ARROW, arrows, ty - look.rowStep + 1, look.cursor);
}

}  // namespace kirvane::gen2
