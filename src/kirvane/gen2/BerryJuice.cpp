#include "kirvane/gen2/BerryJuice.h"

namespace kirvane::gen2 {

std::optional<int> BerryJuice::convert(const Party& party, bool reachedMerrick, const Dice& dice) {
  if (!reachedMerrick || dice.byte() >= ROLL_LIMIT) return std::nullopt;
  for (int position = 1; position <= party.length(); position++) {
    Monster member = party.at(position);
    if (member.species() != roles::SHELL_SPECIES || member.item() != roles::PLAIN_BERRY) continue;
    member.item(roles::BERRY_JUICE);
    return position;
  }
  return std::nullopt;
}

std::optional<int> BerryJuice::convertAfterBattle(const Save& save, const Party& party, const Dice& dice) {
  return convert(party.absent() ? save.party() : party, save.engineFlag(ENGINE_REACHED_MERRICK), dice);
}

}  // namespace kirvane::gen2
