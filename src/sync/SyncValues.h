#pragma once
#include <cmath>

#include "base/Value.h"

namespace kirvane {

// Between the plain structs of this room and the records of files and messages.

inline std::optional<double> finiteNumber(const Value& value) {
  const auto number = value.numeric();
  return number && std::isfinite(*number) ? number : std::nullopt;
}

inline Value orAbsent(const std::optional<double>& number) {
  return number ? Value(*number) : Value();
}

inline Value orAbsent(const std::string& text) {
  return text.empty() ? Value() : Value(text);
}

}  // namespace kirvane
