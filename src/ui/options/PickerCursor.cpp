/*
 * Works out which item a press leads to and then how far the view must scroll to show it. move
 * picks the next index by the rules of a list or a grid, and moveTo stores it before it adjusts
 * scroll, the number of items above the window.
 */
#include "ui/options/PickerCursor.h"

#include <algorithm>

namespace kirvane {

void PickerCursor::moveTo(int wanted) {
  index = wanted;
  if (index == BACK) return;
  const int perRow = isGrid ? COLUMNS : 1, rowStart = (index - 1) / perRow * perRow;
  if (onCancel())
    scroll = std::max(0, count - visible()) / perRow * perRow;
  else if (index <= scroll)
    scroll = rowStart;
  else if (index > scroll + visible())
    scroll = rowStart - visible() + perRow;
}

void PickerCursor::move(Button direction) {
  moveTo(isGrid ? nextInGrid(direction) : nextInList(direction));
}

int PickerCursor::nextInList(Button direction) const {
  if (index == BACK) return direction == Button::down || direction == Button::right ? 1 : BACK;
  if (direction == Button::left) return BACK;
  if (direction == Button::up) return index - 1;
  if (direction == Button::down) return onCancel() ? 1 : index + 1;
  return index;
}

int PickerCursor::nextInGrid(Button direction) const {
  if (index == BACK) {
    if (direction != Button::down && direction != Button::right) return BACK;
    return scroll < count ? scroll + 1 : 1;
  }
  if (onCancel()) return direction == Button::up ? count : direction == Button::down ? 1 : index;
  if (direction == Button::left) return (index - 1) % COLUMNS == 0 ? BACK : index - 1;
  // Wraps from the last item to the first; an empty grid never gets here, since index 1 is then
  // CANCEL.
  if (direction == Button::right) return index % count + 1;
  if (direction == Button::up) return std::max(index - COLUMNS, BACK);
  return std::min(index + COLUMNS, count + 1);
}

}  // namespace kirvane
