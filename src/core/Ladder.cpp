/*
 * Reads stored settings leniently, so that a missing or foreign value still gives a usable answer.
 * A ladder must have at least one name, as place 0 is the fallback.
 */
#include "core/Ladder.h"

#include <algorithm>
#include <cmath>

namespace kirvane {
namespace {

int placeOn(Ladder ladder, const Value& stored) {
  const auto found = std::ranges::find(ladder, stored.text());
  return found == ladder.end() ? 0 : static_cast<int>(found - ladder.begin());
}

}  // namespace

int stepAround(int index, int direction, int count) {
  // With count 3, one down from 0 gives -1, then 2 after adding 3.
  return ((index + direction % count) % count + count) % count;
}

int wholeNumber(const Value& stored, int otherwise) {
  static constexpr double FARTHEST = 1e6;
  const auto number = stored.numeric();
  // NaN would pass through the clamp, and casting it to int is undefined.
  if (!number || std::isnan(*number)) return otherwise;
  return static_cast<int>(std::floor(std::clamp(*number, -FARTHEST, FARTHEST)));
}

std::string_view nameOn(Ladder ladder, const Value& stored) {
  return ladder[placeOn(ladder, stored)];
}

std::string_view nextOn(Ladder ladder, const Value& stored, int direction) {
  return ladder[stepAround(placeOn(ladder, stored), direction, static_cast<int>(ladder.size()))];
}

}  // namespace kirvane
