#pragma once
#include "battle/SeenBattle.h"

namespace kirvane::gen2 {

// For BattleAPI. It reads the screen "Gen2BattleState" by its fields `battle`, `phase` ("menu", "moves"), `message`,
// `messageTimer`, `menuIndex`, `moveIndex`, `moveSwapIndex` and `tutorial`, and chooses through its operations
// `chooseMenu`, `chooseMove` and `cancelMove`, as a button would. `catchChance` tells what a ball may hope for.
std::unique_ptr<SeenBattle> battleSeenByMods(Game& game);

}  // namespace kirvane::gen2
