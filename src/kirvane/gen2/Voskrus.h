#pragma once
#include "core/gen2/ClockStamp.h"
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Roles.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// A rare and harmless virus. Its byte holds the strain above and the days that are left below; a cure keeps the strain,
// and so the monster stays immune and goes on gaining double stat experience. Positions count from 1.
struct Voskrus {
  static constexpr int SPREAD_CHANCE = 85, BACKWARD_CHANCE = 128;  // of 256
  static constexpr int ENGINE_REACHED_MERRICK = roles::REACHED_BIG_CITY;

  static int byteOf(const Monster& monster);  // whatever is stored, folded into a byte
  static int strain(const Monster& monster) { return byteOf(monster) / 16; }
  static int days(const Monster& monster) { return byteOf(monster) % 16; }
  static bool isInfected(const Monster& monster) { return days(monster) != 0; }
  static bool isImmune(const Monster& monster) { return byteOf(monster) != 0 && days(monster) == 0; }
  static bool doublesStatExp(const Monster& monster) { return byteOf(monster) != 0; }
  static bool inParty(const Party& party);

  static std::vector<int> applyTick(const Party& party, int elapsedDays);  // gives those whom it has cured
  // Counts the days since it was last asked; true when there were any.
  static bool checkTick(Save save, const ClockStamp& now = ClockStamp::now());

  // After a won battle it spreads, or else may be caught. Both give the member that has got it.
  static std::optional<int> give(const Party& party, bool reachedMerrick, const Dice& dice = {});
  static std::optional<int> giveAfterBattle(const Save& save, const Party& party = {},
                                            const Dice& dice = {});  // the save's party, unless given
};

}  // namespace kirvane::gen2
