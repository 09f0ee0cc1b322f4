#pragma once
#include "input/Button.h"

namespace kirvane {

// Where the palette picker's cursor stands in a list or a grid of items, and how far that is scrolled. Items count from
// 1; before them lies the back arrow, behind them CANCEL.
struct PickerCursor {
  static constexpr int BACK = 0;
  static constexpr int LIST_ROWS = 12, COLUMNS = 5, PER_PAGE = 20;

  bool isGrid = false;
  int count = 0;
  int index = 1, scroll = 0;

  bool onItem() const { return index > BACK && index <= count; }
  bool onCancel() const { return index > count; }
  int visible() const { return isGrid ? PER_PAGE : LIST_ROWS; }
  void moveTo(int wanted);
  void move(Button direction);

 private:
  int nextInList(Button direction) const;
  int nextInGrid(Button direction) const;
};

}  // namespace kirvane
