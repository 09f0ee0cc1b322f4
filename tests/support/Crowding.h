#pragma once
#include <gtest/gtest.h>

#include "base/Value.h"
#include "support/TestWindow.h"

namespace kirvane {

// Gives every name that a player can read or give the longest that its cartridge may hold.
void lengthenNames(const Table& data);

// Whether all letters of a picture, those of frames too, have a place of their own. It is taken with letters that one
// can see through, which are darker where two lie over one another, and once without any.
testing::AssertionResult lettersKeepApart(const Table& data, const std::function<PixelData()>& taken);
// With some room around the console's screen, so that what runs off it counts as well.
testing::AssertionResult hasRoomForItsLetters(const Table& data, const TestWindow::Drawing& drawing);

}  // namespace kirvane
