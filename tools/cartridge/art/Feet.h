#pragma once
#include "Picture.h"

namespace kirvane::cartridge {

// In battle the player's monster has its name right below the feet of whoever stands on the other side, so the lowest
// rows of a figure stay free. One that fills its picture is made smaller by the rows that differ least from the one
// above them. Its poses are squares, one below the other, and all lose the same rows.
void liftFeet(Picture& poses);

}  // namespace kirvane::cartridge
