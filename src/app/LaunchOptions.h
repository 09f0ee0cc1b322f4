#pragma once
#include "app/Configuration.h"
#include "core/GameVersion.h"

namespace kirvane {

// What a shortcut or a frontend asks for: "--game=", "--slot=" and "--launcher", or the same through the environment.
// What names nothing is as if it were not there.
struct LaunchOptions {
  static LaunchOptions resolve(const Arguments& arguments);
  static bool forceLauncher(const Arguments& arguments);
  // By its position in the list or by its id. Gives the id; without such a slot the active one stays.
  static std::optional<std::string> selectSlot(const EditionRecord& edition, const std::string& slot);
  static std::string commandFor(const std::string& edition, const std::optional<std::string>& slot = std::nullopt);

  const EditionRecord* edition = nullptr;
  std::optional<std::string> slot;
};

}  // namespace kirvane
