#include "ui/gen2/talk/ScrollList.h"

#include "core/Strings.h"
#include "input/Input.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2 {

void ScrollList::moveTo(int row, int count) {
  index_ = std::clamp(row, 1, count + 1);
  scroll_ = std::clamp(scrolledTo(index_, scroll_, visible_), 0, std::max(0, count + 1 - visible_));
}

ScrollList::Press ScrollList::steer(const Input& input, int count) {
  constexpr int REPEAT_AFTER = 18, REPEAT_EVERY = 5;
  const int held = input.isDown(Button::down) - input.isDown(Button::up);
  int way = input.wasPressed(Button::down) - input.wasPressed(Button::up);
  heldFor_ = held && !way ? heldFor_ + 1 : 0;
  if (heldFor_ == REPEAT_AFTER) {
    heldFor_ -= REPEAT_EVERY;
    way = held;
  }
  moveTo(index_ + way, count);
  if (input.wasPressed(Button::a)) return index_ > count ? Press::cancel : Press::row;
  return input.wasPressed(Button::b) ? Press::cancel : Press::none;
}

void ScrollList::draw(const std::vector<ListRow>& rows, const Look& look) const {
  const int count = rows.size(), right = look.tx + look.tw;
  ScrollList shown = *this;  // rows may have gone since the last step
  shown.keepWithin(count);
  const int last = std::min(shown.scroll_ + visible_, count + 1);
  for (int at = shown.scroll_ + 1, ty = look.ty; at <= last; at++, ty += 2) {
    const ListRow row = at <= count ? rows[at - 1] : ListRow{Strings::get("CANCEL")};
    Chrome::print(cutToColumns(row.label, look.tw - 1), look.tx + 1, ty);
    Chrome::printRight(row.detail, right - 1, ty + 1);
    Chrome::printRight(row.prefix, look.tx, ty);
    if (at == shown.index_ && look.focused)
      Chrome::cursor(look.tx, ty, look.cursor);
    else if (at == shown.index_ || at == look.marked)
      Chrome::hollowCursor(look.tx, ty, look.cursor);
  }
  if (shown.scroll_ > 0) Chrome::glyph(Chrome::UP_ARROW, right - 1, look.ty - 1, look.cursor);
  if (last <= count) Chrome::glyph(Chrome::DOWN_ARROW, right - 1, look.ty + 2 * visible_ - 1, look.cursor);
}

}  // namespace kirvane::gen2
