#pragma once
#include <string>

namespace kirvane {

// A text for a TextBox whose lines may be too long for it. Lines that wrap push others out of the box, and this one
// waits for a press before they go unread.
std::string scrolledByHand(const std::string& text);

}  // namespace kirvane
