#pragma once
#include <algorithm>
#include <cstdlib>

#include "base/Value.h"
#include "core/Direction.h"

namespace kirvane {

// A place on a map where one person fits, counted from 0 at the top left. A block is 2 by 2 of them.
struct Cell {
  static constexpr int PIXELS = 16;
  int x = 0, y = 0;

  // As scripts and mods write it. One far beyond every map is brought in to where sums of cells and pixels still fit.
  static Cell from(const Value& x, const Value& y) {
    constexpr int FARTHEST = 1 << 20;
    return {std::clamp(x.integer(), -FARTHEST, FARTHEST), std::clamp(y.integer(), -FARTHEST, FARTHEST)};
  }
  // Of a record with the fields x and y: a warp, a sign, an object.
  static Cell of(const Table& record) { return from(record.get("x"_n), record.get("y"_n)); }
  bool operator==(const Cell&) const = default;

  constexpr Cell toward(Direction direction, int cells = 1) const {
    switch (direction) {
      case Direction::down:
        return {x, y + cells};
      case Direction::up:
        return {x, y - cells};
      case Direction::left:
        return {x - cells, y};
      default:
        return {x + cells, y};
    }
  }

  int stepsTo(Cell other) const { return std::abs(other.x - x) + std::abs(other.y - y); }

  // Where to look for that one; up or down when it is as far across as along.
  Direction directionTo(Cell other) const {
    if (std::abs(other.x - x) > std::abs(other.y - y)) return other.x > x ? Direction::right : Direction::left;
    return other.y > y ? Direction::down : Direction::up;
  }
};

constexpr std::array<int, 2> forMods(Cell cell) {
  return {cell.x, cell.y};
}

inline constexpr Direction DIRECTIONS[] = {Direction::down, Direction::up, Direction::left, Direction::right};

}  // namespace kirvane
