#pragma once
#include <optional>
#include <string_view>

namespace kirvane {

// The updating program that an installation may bring along, as a game's menus know it.
class QuenvikSelfUpdate {
 public:
  static bool request();  // true when there is one and it has started
  // Whether another client is ready to take a player over; nothing while that is being found out. This product has no
  // other client, so none is.
  static std::optional<bool> preflightRuntime(std::string_view /*runtime*/) { return false; }
};

}  // namespace kirvane
