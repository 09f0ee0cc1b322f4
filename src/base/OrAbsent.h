/*
 * Makes an absent Value of an empty optional or an empty text, and otherwise wraps what is there.
 */
#pragma once
#include "base/Value.h"

namespace kirvane {

template <class T>
Value orAbsent(const std::optional<T>& value) {
  return value ? Value(*value) : Value();
}

inline Value orAbsent(std::string_view text) {
  return text.empty() ? Value() : Value(text);
}

}  // namespace kirvane
