#pragma once
#include "base/Value.h"

namespace kirvane {

// A new list of the heap with what a C++ range holds.
template <class Range>
Table listFrom(const Range& values) {
  Table list = Table::make();
  for (const auto& value : values) list.append(value);
  return list;
}

template <class Range, class Convert>
Table listFrom(const Range& values, Convert convert) {
  Table list = Table::make();
  for (const auto& value : values) list.append(convert(value));
  return list;
}

}  // namespace kirvane
