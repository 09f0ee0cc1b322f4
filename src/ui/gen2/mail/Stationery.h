#pragma once
#include "core/PaletteZone.h"

namespace kirvane::gen2 {

// The paper that each kind of letter is written on, by Mail::indexOf.
struct Stationery {
  static ShadePalette colors(int index);  // the paper, the two of its pattern, and the ink
  static void draw(int index);            // over the whole screen
};

}  // namespace kirvane::gen2
