#pragma once
#include "ui/field/ClerkLines.h"
#include "ui/widgets/Menu.h"

namespace kirvane {

class Dialogue;

// The counter of a shop: BUY, SELL and QUIT, with the player's money and the clerk's line, its `footer`. The stock is a
// list of item ids. `onQuit` is called when the clerk's goodbye has closed.
class ShopMenu : public Menu {
 public:
  ShopMenu(Game& game, const Table& stock, const Value& onQuit);
  void draw() override;

  // For its lists.
  void askForMore();
  void refuse(Dialogue& then, ClerkLine reason);

 private:
  void buy();
  void sell();
  void quit();
};

}  // namespace kirvane
