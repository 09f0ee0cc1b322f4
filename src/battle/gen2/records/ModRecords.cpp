/*
 * Tests what mods answer, hands them dice as a plain function, and makes dice of a function of
 * theirs, holding each roll within its range.
 */
#include "battle/gen2/records/ModRecords.h"

#include <algorithm>

#include "base/Arguments.h"

namespace kirvane::gen2 {

bool isFiniteNumber(const Values& answer) {
  return fitsAs<double>(answer[0]);
}

bool isNumberOrNothing(const Values& answer) {
  return !answer[0].truthy() || isFiniteNumber(answer);
}

Function functionOf(const Dice& dice) {
  return Function([dice](const Values& given) { return Values{dice.below(std::max(given[0].integer(), 1))}; });
}

Dice diceOf(const Value& random) {
  if (random.kind() != Kind::function) return {};
  // For a count of 6, a mod's roll of 9 becomes 5.
  return Dice([roll = Function(random)](int count) { return std::clamp(roll({count})[0].integer(), 0, count - 1); });
}

}  // namespace kirvane::gen2
