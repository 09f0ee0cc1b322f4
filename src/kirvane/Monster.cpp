/*
 * The parts of Monster that take more than reading one field: bounded HP changes, a search through
 * its moves, and lookups in the dataset.
 */
#include "kirvane/Monster.h"

#include <cmath>

#include "core/Data.h"

namespace kirvane {

// Fractions are cut off after the bounds are applied: 20 HP changed by -7.5 leaves 12.
void Monster::changeHp(double by) {
  hp(static_cast<int>(std::fmax(0, std::fmin(hp() + by, maxHp()))));
}

bool Monster::knows(std::string_view move) const {
  for (const MoveSlot& slot : moves())
    if (slot.id() == move) return true;
  return false;
}

Species Monster::speciesIn(const Table& data) const {
  return Species(Data(data).species().get(get("species"_n)));
}

std::string Monster::displayName(const Table& data) const {
  return nickname().value_or(speciesIn(data).get("name"_n).text(species()));
}

}  // namespace kirvane
