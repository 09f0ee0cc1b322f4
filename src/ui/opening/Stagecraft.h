#pragma once
#include <string_view>

#include "base/Value.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// What the scenes before the game have in common. Any of their pictures may be missing, and is then left out.

// The picture at a record's `path`, or else at the other one. Mods cannot shadow it: they change the record.
Image moviePicture(const Table& record, const std::string& otherwise = "");

void show(const Image& picture, Point at);
void writeCentred(std::string_view text, double y);

// These leave the draw colour white.
void whiten(float alpha = 1);  // the whole screen; pictures are then drawn in their own colours
void drawMovieBars();

}  // namespace kirvane
