#pragma once
#include <string>

namespace kirvane {

// The last thing a failed run shows. Comes back when the player has closed it.
void showErrorScreen(const std::string& message, const std::string& trace);

}  // namespace kirvane
