#pragma once
#include <optional>
#include <string>

#include "host/Environment.h"

namespace kirvane {

// Where the programs and files lie that the game may start or read beside its package. They are fixed once, before any
// mod can run, so that nothing can lead a hand-off with credentials elsewhere. Never shown to mods.
class ReleaseRuntime {
 public:
  // A packaged build takes none of them from the environment: on Windows they follow from where its executable lies.
  static void capture(bool packaged, const std::string& executable = executablePath());
  static bool isFused();

  // Each is an absolute path, or nothing. The files must be readable at the time of asking.
  static std::optional<std::string> installRoot();
  static std::optional<std::string> bootstrapPath();
  static std::optional<std::string> updaterPath();
  static std::optional<std::string> updateConfigPath();
  static std::optional<std::string> systemPowerShellPath();
};

}  // namespace kirvane
