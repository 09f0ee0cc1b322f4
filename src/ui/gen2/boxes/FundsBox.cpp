/*
 * Frames the chosen balances and reads them from the save afresh at every draw, so no total is
 * kept here.
 */
#include "ui/gen2/boxes/FundsBox.h"

#include "core/Strings.h"
#include "ui/gen2/Chrome.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

FundsBox::FundsBox(Game& game, bool money, bool coins)
    : Overlay(game, Table::make({{"money"_n, money}, {"coins"_n, coins}})) {}

void FundsBox::draw() {
  constexpr int END = TileBox::COLUMNS - 1;
  const std::string money = moneyText(save().player().money()), coins = std::to_string(save().player().coins());
  if (is("money"_n) && is("coins"_n)) {
    Chrome::box(5, 0, 15, 5);
    Chrome::print(Strings::get("MONEY"), 6, 1);
    Chrome::printRight(money, END, 1);
    Chrome::print(Strings::get("COIN"), 6, 3);
    Chrome::printRight(coins, END, 3);
  } else if (is("money"_n)) {
    // All three boxes end at column 20 (5 + 15, 11 + 9, 9 + 11), which keeps the right edge and
    // the amounts in place whichever is shown.
    Chrome::box(11, 0, 9, 3);
    Chrome::printRight(money, END, 1);
  } else {
    Chrome::box(9, 0, 11, 3);
    Chrome::print(Strings::get("COIN"), 10, 1);
    Chrome::printRight(coins, END, 1);
  }
}

}  // namespace kirvane::gen2
