#pragma once
#include "core/Game.h"

namespace kirvane {

// The professor's count of the species met and owned, and what he thinks of it.
void showDexRating(Game& game, const Function& onDone);

}  // namespace kirvane
