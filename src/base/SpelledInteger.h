#pragma once
#include "base/Value.h"

namespace kirvane {

// For what a file or a mod may hold as 7, 7.5 or "7". Rounded down; the other answer stands for all else.
inline int spelledInteger(const Value& value, int otherwise = 0) {
  return Value(value.numeric().value_or(otherwise)).integer(otherwise);
}

}  // namespace kirvane
