#pragma once
#include <cmath>

#include "base/Value.h"

namespace kirvane {

// A number of a file or a message, or a text that spells one. Nothing for what is no number, or is infinite.
inline std::optional<double> finiteNumber(const Value& value) {
  const auto number = value.numeric();
  return number && std::isfinite(*number) ? number : std::nullopt;
}

}  // namespace kirvane
