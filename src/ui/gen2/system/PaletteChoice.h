#pragma once
#include "base/Value.h"

namespace kirvane {

class Game;

namespace gen2 {

// The same way into a running game as the first generation's, for the one palette picker.
Table livePaletteChoice(Game& game);

}  // namespace gen2
}  // namespace kirvane
