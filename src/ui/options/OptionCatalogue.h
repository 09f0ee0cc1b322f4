#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;

// The built-in rows of a generation's options, with those of mods' render pipelines, as one flat list. Each shows the
// live options and makes a change take effect at once; writing the file is left to the menu.
Table buildOptionRows(const Game& game, int generation);

}  // namespace kirvane
