#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;

// The palette picker's way to a game's settings: a record of palette, get(), set(id), modes, getMode() and setMode(id).
// Each choice takes effect and is written at once. A mode that bakes its colours into the pictures would hide any
// palette, so it gives way to "gbc" as soon as this is made.
Table livePaletteChoice(Game& game);

}  // namespace kirvane
