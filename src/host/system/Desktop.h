#pragma once
#include <optional>
#include <string>

#include "host/Geometry.h"

namespace kirvane {

// What the game hands to the player's desktop, or takes from it. Main thread only.

bool openAddress(const std::string& url);        // in the browser; false when there is nothing to open it with
bool setClipboardText(const std::string& text);  // only while the window is open
std::optional<std::string> clipboardText();      // nothing when it holds no text
// On a phone it raises the keyboard, beside what is typed there, and only then is there typed text.
void setTextInput(bool on, const Rect& beside = {});
void movePointer(Point to);  // in the window

}  // namespace kirvane
