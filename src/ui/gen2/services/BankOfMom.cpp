/*
 * Keeps an amount as separate decimal digits, which the arrows change one at a time, and reports
 * the whole number once A or B is pressed.
 */
#include "ui/gen2/services/BankOfMom.h"

#include <numeric>

#include "base/Numbers.h"
#include "core/Strings.h"
#include "ui/gen2/Chrome.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

void BankOfMom::update(double) {
  clock_++;
  // The cursor stops at either end, while a digit goes round: down from 0 gives -1, which
  // flooredMod turns into 9.
  place_ = std::clamp(place_ + pressed(Button::right) - pressed(Button::left), 0, DIGITS - 1);
  digits_[place_] = flooredMod(digits_[place_] + pressed(Button::up) - pressed(Button::down), 10);
  if (!pressedAOrB()) return;
  beep();
  // The first digit weighs most: 0, 0, 1, 2, 5, 0 add up to 1250.
  const int amount =
      std::accumulate(digits_.begin(), digits_.end(), 0, [](int sum, int digit) { return 10 * sum + digit; });
  tell("onDone"_n, {pressed(Button::a) ? amount : 0});
}

void BankOfMom::draw() {
  constexpr int FIRST_COLUMN = 13, BLINK = 16;
  Chrome::box(0, 0, 20, 10);
  Chrome::print(Strings::get("SAVED"), 1, 1.5);
  Chrome::printRight(moneyText(get("savings"_n).integer()), 19, 1.5);
  Chrome::print(Strings::get("HELD"), 1, 3.25);
  Chrome::printRight(moneyText(get("wallet"_n).integer()), 19, 3.25);
  Chrome::fill({8, 39, 144, 1}, Chrome::DEFAULT_BOX_PALETTE, 2);
  Chrome::print(get("kind"_n).is("withdraw") ? Strings::get("WITHDRAW") : Strings::get("DEPOSIT"), 1, 6.5);
  Chrome::print("¥", FIRST_COLUMN - 1, 6.5);
  for (int place = 0; place < DIGITS; place++) Chrome::print(std::to_string(digits_[place]), FIRST_COLUMN + place, 6.5);
  // Whole-number division comes first, so the arrows shift by 0 or 0.125 of a tile, changing every
  // 16 updates.
  const double bob = clock_ / BLINK % 2 / 8.0;
  Chrome::glyph(Chrome::UP_ARROW, FIRST_COLUMN + place_, 5.375 - bob);
  Chrome::glyph(Chrome::DOWN_ARROW, FIRST_COLUMN + place_, 7.5 + bob);
}

}  // namespace kirvane::gen2
