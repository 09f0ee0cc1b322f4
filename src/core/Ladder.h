#pragma once
#include <span>
#include <string_view>

#include "base/Value.h"

namespace kirvane {

// Settings that step through a list of values and wrap at both ends.

int stepAround(int index, int direction, int count);
// A stored number, rounded down and far from the ends of an int; the other answer stands for what is no number.
int wholeNumber(const Value& stored, int otherwise = 0);

// Of a list of names, whose first one stands for whatever is not in it.
using Ladder = std::span<const std::string_view>;
std::string_view nameOn(Ladder ladder, const Value& stored);
std::string_view nextOn(Ladder ladder, const Value& stored, int direction);

}  // namespace kirvane
