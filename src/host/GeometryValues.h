#pragma once
#include "base/Value.h"
#include "host/Geometry.h"

// Points and rectangles as mods write them: numbers in a row among arguments, or a record {x, y, w, h}. What is no
// finite number reads as the other answer.

namespace kirvane {

inline Point pointAt(const Values& given, size_t first, double otherwise = 0) {
  return {given[first].finite(otherwise), given[first + 1].finite(otherwise)};
}

inline Rect rectAt(const Values& given, size_t first) {
  return {given[first].finite(), given[first + 1].finite(), given[first + 2].finite(), given[first + 3].finite()};
}

inline std::optional<Rect> readRect(const Table& record) {
  if (record.absent()) return std::nullopt;
  return rectAt({record.get("x"_n), record.get("y"_n), record.get("w"_n), record.get("h"_n)}, 0);
}

inline Table rectRecord(const Rect& rect) {
  return Table::make({{"x"_n, rect.x}, {"y"_n, rect.y}, {"w"_n, rect.width}, {"h"_n, rect.height}});
}

}  // namespace kirvane
