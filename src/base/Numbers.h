#pragma once
#include <cmath>
#include <cstdint>

#include "base/Value.h"

// Numbers that files, messages and mods hold in some form, and counters that wrap.

namespace kirvane {

// A number, or a text that spells one. Nothing for what is no number, or is infinite.
inline std::optional<double> finiteNumber(const Value& value) {
  const auto number = value.numeric();
  return number && std::isfinite(*number) ? number : std::nullopt;
}

// What a number, or a text that spells one, stands for; nothing unless it is whole and within the bounds.
inline std::optional<int> wholeNumber(const Value& value, int lowest, int highest) {
  const auto number = value.numeric();
  if (!number || !(*number >= lowest && *number <= highest)) return std::nullopt;
  const int whole = static_cast<int>(*number);
  return whole == *number ? std::optional(whole) : std::nullopt;
}

// For what may be held as 7, 7.5 or "7". Rounded down; the other answer stands for all else.
inline int spelledInteger(const Value& value, int otherwise = 0) {
  return Value(value.numeric().value_or(otherwise)).integer(otherwise);
}

// The remainder from 0 to modulus - 1, as counters that wrap have it: one below 0 is the highest.
constexpr int flooredMod(int64_t value, int modulus) {
  return static_cast<int>((value % modulus + modulus) % modulus);
}

}  // namespace kirvane
