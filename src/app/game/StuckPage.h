#pragma once
#include "core/Game.h"

namespace kirvane {

// After a step that nobody has taken: B closes a mod's page that lacks `update`, and so would never close itself.
void leaveStuckPage(const Game& game);

}  // namespace kirvane
