#pragma once
#include "ui/widgets/Menu.h"

namespace kirvane {

// The menu that START opens on the map. Its rows come from `ITEMS` of its class, {id, label, screen}, of which those
// show whose screen exists; mods then edit them through "ui.start_menu.items". The cursor is kept in the save's
// `startMenuIndex`, so each game has its own; the class's `lastIndex` tells where it stood last.
class StartMenu : public Menu {
 public:
  static void closeIn(Game& game);  // when it is the top screen: for what it has opened, and that ends on the map

  explicit StartMenu(Game& game);
  void update(double step) override;

  static const ObjectClass& type();

 private:
  void rememberCursor() const;
};

}  // namespace kirvane
