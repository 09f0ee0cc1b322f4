#pragma once
#include <string>

#include "ui/widgets/TileBox.h"

namespace kirvane {

// What the trainer card and the diploma are decorated with. Both leave black as the colour.

void drawCardFrame(const TileBox& box);                   // white inside
void drawCardHeading(const std::string& text, Point at);  // between two rosettes

}  // namespace kirvane
