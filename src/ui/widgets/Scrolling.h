#pragma once
#include <algorithm>

#include "base/Value.h"

namespace kirvane {

// How cursors move through rows that count from 1.

// A row or a count of rows as a field holds it: whatever a mod has written there, sums of these don't overflow.
inline int rowNumber(const Value& field, int otherwise) {
  constexpr int LIMIT = 1 << 24;
  return std::clamp(field.integer(otherwise), -LIMIT, LIMIT);
}

// The rows scrolled off the top once the cursor's row is among the `visible` ones again.
constexpr int scrolledTo(int index, int scroll, int visible) {
  if (index - scroll > visible) return index - visible;
  return index <= scroll ? index - 1 : scroll;
}

// Past either end it comes in at the other. Without rows it stays at 1.
constexpr int wrapped(int index, int count) {
  return count < 1 ? 1 : ((index - 1) % count + count) % count + 1;
}

}  // namespace kirvane
