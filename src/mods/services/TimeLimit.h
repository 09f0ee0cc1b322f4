#pragma once
#include <algorithm>
#include <cmath>

#include "base/Value.h"

namespace kirvane {

// The `maxSeconds` of a job's or a request's options, from 1 to 30.
inline double timeLimitIn(const Table& options, double otherwise) {
  constexpr double MIN_SECONDS = 1, MAX_SECONDS = 30;
  const double asked = options.get("maxSeconds"_n).numeric().value_or(otherwise);
  return std::isnan(asked) ? otherwise : std::clamp(asked, MIN_SECONDS, MAX_SECONDS);
}

}  // namespace kirvane
