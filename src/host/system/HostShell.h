#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Result.h"

namespace kirvane {

// The game among the machine's other programs. Main thread only.
class HostShell {
 public:
  // On Windows, gives the process an unseen console, so that no child opens a window for one. True when it did.
  static bool hideHostConsole();

  // A dialog that opens inside a click gets no mouse until we have seen the release. Waits a second at most.
  static void releasePointerGrab();
  // Runs a program that asks the player something, and waits. What it printed, trimmed; nothing when the player has
  // chosen nothing. Fails where it can't show a dialog.
  static Result<std::optional<std::string>> askDialog(const std::vector<std::string>& command);

  static bool spawnSelfDetached(const std::vector<std::string>& arguments);

  // Ends the run, to begin again where the system lets us.
  static void restart();
  // The last step of that, once all is closed. It comes back only when it fails.
  static Failure startOver(const std::string& executable, const std::vector<std::string>& arguments);
};

}  // namespace kirvane
