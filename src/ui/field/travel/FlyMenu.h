#pragma once
#include "ui/widgets/ListMenu.h"

namespace kirvane {

// The towns that the player has been to as a plain list; choosing one flies there. FLY itself opens the town map.
class FlyMenu : public ListMenu {
 public:
  static std::vector<std::string> destinations(const Game& game);  // map ids, in the dataset's `flyOrder`

  explicit FlyMenu(Game& game);

 private:
  void fly(const ListMenuItem& row);
};

}  // namespace kirvane
