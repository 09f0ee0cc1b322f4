#pragma once
#include "ui/widgets/Menu.h"

namespace kirvane {

// The player's item storage: withdraws, deposits and tosses what lies in the save's `pcItems`. The option `direct`
// marks the computer at home, which is switched off when this menu closes.
class PlayerPC : public Menu {
 public:
  static Held<PlayerPC> make(Game& game, const Table& options = {});

  PlayerPC(Game& game, const Table& options);

 private:
  template <class List>
  void open();
  void logOff();
};

}  // namespace kirvane
