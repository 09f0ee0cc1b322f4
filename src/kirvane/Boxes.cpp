/*
 * Brings a save's boxes into a fixed shape on construction, which the other methods rely on: all
 * twelve exist and the current number is among them.
 */
#include "kirvane/Boxes.h"

#include <algorithm>

namespace kirvane {

ListOf<Boxes::Box> Boxes::ensure(Table save) {
  ListOf<Box> boxes(save.ensure("boxes"_n));
  for (int number = 1; number <= COUNT; number++) boxes.ensure(number);
  if (const Box old(save.get("box"_n)); !old.absent()) {
    for (const Monster& monster : old) boxes.at(1).append(monster);
    // Cleared once its monsters are in box 1, or the next call would add them again.
    save.set("box"_n, {});
    save.set("currentBox"_n, 1);
  }
  save.set("currentBox"_n, std::clamp(save.get("currentBox"_n).integer(1), 1, COUNT));
  return boxes;
}

void Boxes::current(int number) {
  save_.set("currentBox"_n, std::clamp(number, 1, COUNT));
}

std::optional<int> Boxes::deposit(const Monster& monster) {
  for (int tried = 0; tried < COUNT; tried++) {
    // Starts at the current box and wraps around: from 12 the next is (11 + 1) % 12 + 1 = 1. The
    // current box itself stays chosen.
    const int number = (current() - 1 + tried) % COUNT + 1;
    if (box(number).length() >= CAPACITY) continue;
    box(number).append(monster);
    return number;
  }
  return std::nullopt;
}

}  // namespace kirvane
