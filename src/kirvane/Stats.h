#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

// Gives a whole number between two, both included. An empty one stands for the game's generator.
using Dice = std::function<int(int lowest, int highest)>;

// How the first generation works out a monster's stats.
struct Stats {
  static constexpr std::array<Stat, 5> ORDER{Stat::hp, Stat::attack, Stat::defense, Stat::speed, Stat::special};
  static constexpr int HIGHEST_DV = 15, MOST_STAT_EXP = 65535;

  static StatBlock randomDVs(const Dice& dice = {});
  static StatBlock calc(const Species& species, int level, const StatBlock& dvs, const StatBlock& statExp = {});
  // Works out all stats anew when any is missing, and keeps the HP within them. Without base stats it does nothing.
  static void ensure(const Species& species, Monster monster);
  static int applyStage(int value, int stage);  // a stage from -6 to 6; the answer from 1 to 999
  static bool isShiny(const StatBlock& dvs);

  static Table face();  // the same under the same names, for mods
};

}  // namespace kirvane
