#pragma once
#include "ui/widgets/Menu.h"

namespace kirvane {

// The player's item storage: withdraws, deposits and tosses what lies in the save's `pcItems`. The option `direct`
// marks the computer at home, which is switched off when this menu closes.
class PlayerPC : public Menu {
 public:
  PlayerPC(Game& game, const Table& options);

 private:
  void withdrawItems();
  void depositItems();
  void tossItems();
  void logOff();
};

}  // namespace kirvane
