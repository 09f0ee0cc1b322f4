#pragma once
#include <optional>
#include <string>

namespace kirvane {

// The updating program that an installation may bring along, as a game's menus know it.
class QuenvikSelfUpdate {
 public:
  static bool request();  // true when there is one and it has started
  // Whether the client of this name can be started as it is; nothing while that is still being looked into.
  static std::optional<bool> preflightRuntime(const std::string& runtime);
};

}  // namespace kirvane
