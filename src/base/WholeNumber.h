#pragma once
#include "base/Value.h"

namespace kirvane {

// What a stored number, or a text that spells one, stands for; nothing unless it is whole and within the bounds.
inline std::optional<int> wholeNumber(const Value& value, int lowest, int highest) {
  const auto number = value.numeric();
  if (!number || !(*number >= lowest && *number <= highest)) return std::nullopt;
  const int whole = static_cast<int>(*number);
  return whole == *number ? std::optional(whole) : std::nullopt;
}

}  // namespace kirvane
