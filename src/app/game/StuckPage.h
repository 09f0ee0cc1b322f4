#pragma once
#include "core/Game.h"

namespace kirvane {

// On each step: B closes a mod's page that lacks `update`, and so would never close itself.
void leaveStuckPage(const Game& game);

}  // namespace kirvane
