#pragma once
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Roles.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// After a won battle the berry that one of the shell species holds has now and then become juice. Nobody is told.
struct BerryJuice {
  static constexpr int ENGINE_REACHED_MERRICK = roles::REACHED_BIG_CITY;
  static constexpr int ROLL_LIMIT = 16;  // of 256

  // Both give the position of the member whose berry it was.
  static std::optional<int> convert(const Party& party, bool reachedMerrick, const Dice& dice = {});
  static std::optional<int> convertAfterBattle(const Save& save, const Party& party = {},
                                               const Dice& dice = {});  // the save's party, unless given
};

}  // namespace kirvane::gen2
