/*
 * Turns whatever a setting holds into a level that may be chosen. One list, shared by the whole
 * process, decides which those are: setAllowed fills it anew, and while it is empty the standard
 * levels hold. Both clamp and cycle go by it.
 */
#include "core/GameSpeed.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/Tables.h"
#include "core/Strings.h"

namespace kirvane {

namespace {
// A cart's own levels; empty without one.
std::vector<int> narrowed;
}  // namespace

std::string GameSpeed::optionKey(std::string category) {
  if (!category.empty() && category[0] >= 'a' && category[0] <= 'z') category[0] -= 'a' - 'A';
  return "speed" + category;
}

std::string GameSpeed::levelLabel(const Value& value) {
  const double level = value.numeric().value_or(DEFAULT);
  return level == 1 ? Strings::get("NORMAL") : Value(level).shown() + "X";
}

int GameSpeed::clamp(const Value& value) {
  const double wanted = value.numeric().value_or(allowed()[0]);
  int best = allowed()[0];
  // Only a strictly nearer level replaces the best so far: 15 stays at 10, though 20 is as near.
  for (int level : allowed())
    if (std::abs(level - wanted) < std::abs(best - wanted)) best = level;
  return best;
}

int GameSpeed::cycle(const Value& value, int direction) {
  const auto levels = allowed();
  const int count = static_cast<int>(levels.size());
  const int at = static_cast<int>(std::find(levels.begin(), levels.end(), clamp(value)) - levels.begin());
  // The added count keeps the index from going negative: from 0 down, with 11 levels, (0 - 1 + 11)
  // % 11 is 10.
  return levels[(at + direction % count + count) % count];
}

void GameSpeed::setAllowed(const Table& speeds) {
  narrowed.clear();
  for (int level : LEVELS)
    if (isListed(speeds, level)) narrowed.push_back(level);
}

std::span<const int> GameSpeed::allowed() {
  if (narrowed.empty()) return LEVELS;
  return narrowed;
}

bool GameSpeed::isLocked() {
  return narrowed.size() == 1;
}

}  // namespace kirvane
