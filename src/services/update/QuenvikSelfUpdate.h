#pragma once

namespace kirvane {

// The updating program that an installation may bring along, as a game's menus know it.
class QuenvikSelfUpdate {
 public:
  static bool request();  // true when there is one and it has started
};

}  // namespace kirvane
