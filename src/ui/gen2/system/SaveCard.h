#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// The box that tells whose game a save is, and how far it has come. It is 14 tiles wide and 10 high.
void drawSaveCard(const Save& save, int tx, int ty);

}  // namespace kirvane::gen2
