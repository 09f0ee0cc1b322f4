#pragma once
#include <optional>
#include <string>

namespace kirvane {

// What the game hands to the player's desktop, or takes from it. Main thread only.

bool openAddress(const std::string& url);        // in the browser; false when there is nothing to open it with
bool setClipboardText(const std::string& text);  // only while the window is open
std::optional<std::string> clipboardText();      // nothing when it holds no text

}  // namespace kirvane
