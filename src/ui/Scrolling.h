#pragma once

namespace kirvane {

// How cursors move through rows that count from 1.

// The rows scrolled off the top once the cursor's row is among the `visible` ones again.
constexpr int scrolledTo(int index, int scroll, int visible) {
  if (index - 0LL - scroll > visible) return index - visible;
  return index <= scroll ? index - 1 : scroll;
}

// Past either end it comes in at the other. Without rows it stays at 1.
constexpr int wrapped(long long index, int count) {
  return count < 1 ? 1 : static_cast<int>(((index - 1) % count + count) % count + 1);
}

}  // namespace kirvane
