#pragma once
#include <span>

#include "base/Value.h"

namespace kirvane {

// While the stack draws one of its screens: those that it will draw over that one, from below. Otherwise none.
std::span<const Table> screensAbove();

}  // namespace kirvane
