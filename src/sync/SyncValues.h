#pragma once
#include <cmath>

#include "base/OrAbsent.h"

namespace kirvane {

// Between the plain structs of this room and the records of files and messages.

inline std::optional<double> finiteNumber(const Value& value) {
  const auto number = value.numeric();
  return number && std::isfinite(*number) ? number : std::nullopt;
}

}  // namespace kirvane
