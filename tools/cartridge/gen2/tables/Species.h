#pragma once
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {

// HP, attack, defence, speed, special attack and special defence.
std::array<int, 6> baseStats(const Section& species);
// The experience at a level, by the curves of gen2/data/rules.txt.
int experienceAt(const std::vector<Section>& rules, const Section& species, int level);
// The move of each machine, then those of the tutor.
std::vector<std::string> taughtMoves(const Build& build);
// The first picture of a species' front, or of the letters' common body.
Picture frontOf(Build& build, const Section& species);

}  // namespace kirvane::cartridge::gen2
