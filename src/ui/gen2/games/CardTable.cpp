/*
 * Keeps the deck and the arithmetic of the bets. A card is one number, suit * 6 + number, so 17 is
 * suit 2 and number 5. shuffle() has to come before the first turn(), and again after twelve of
 * them; what turn() marks as seen then decides which bets can win.
 */
#include "ui/gen2/games/CardTable.h"

#include <numeric>

namespace kirvane::gen2 {

CardTable::Bet CardTable::Bet::moved(int right, int down) const {
  // A pair is left in one step, from either of its halves.
  Bet next{column + right, row + down};
  // From column 3 in the row of pairs, a step right goes to 2 + 0 + 2 = 4.
  if (right != 0 && row == 0) next.column = HEADS + firstSuit() + 2 * right;
  if (down != 0 && column == 0) next.row = HEADS + firstNumber() + 2 * down;
  const bool onTable = next.column >= 0 && next.column < HEADS + SUITS && next.row >= 0 && next.row < HEADS + NUMBERS;
  // A step off the table or into the empty corner leaves the bet where it was.
  return onTable && (next.column >= HEADS || next.row >= HEADS) ? next : *this;
}

int CardTable::Bet::firstSuit() const {
  // Whole division finds the start of a pair: column 5 in row 0 gives 3 / 2 * 2 = 2.
  return column < HEADS ? 0 : (column - HEADS) / suits() * suits();
}

int CardTable::Bet::firstNumber() const {
  return row < HEADS ? 0 : (row - HEADS) / numbers() * numbers();
}

bool CardTable::Bet::covers(Card card) const {
  return card.suit >= firstSuit() && card.suit < firstSuit() + suits() && card.number >= firstNumber() &&
         card.number < firstNumber() + numbers();
}

// On a fresh deck each gives back less than its stake. Whoever minds the seen cards comes close to even.
int CardTable::Bet::prize() const {
  constexpr int ON_ONE_CARD = 52;
  const int covered = suits() * numbers();
  // Rounded up: one card pays 52, a number 13, a suit 9, a pair of numbers 7 and a pair of suits
  // 5.
  return (ON_ONE_CARD + covered - 1) / covered;
}

bool CardTable::canWin(const Bet& bet) const {
  for (int card = 0; card < CARDS; card++)
    if (!seen_[card] && bet.covers({card / NUMBERS, card % NUMBERS})) return true;
  return false;
}

CardTable::Bet CardTable::firstThatCanWin() const {
  int card = 0;
  while (card < CARDS - 1 && seen_[card]) card++;
  return {Bet::HEADS + card / NUMBERS, Bet::HEADS + card % NUMBERS};
}

void CardTable::shuffle(const Dice& dice) {
  std::iota(deck_.begin(), deck_.end(), 0);
  for (int last = CARDS - 1; last > 0; last--) std::swap(deck_[last], deck_[dice.below(last + 1)]);
  seen_.reset();
  round_ = 0;
}

CardTable::Card CardTable::turn(int which) {
  // which is 0 or 1: with three rounds played, 1 takes place 7. at() throws once the deck is used
  // up.
  const int card = deck_.at(2 * round_++ + which);
  seen_.set(card);
  return {card / NUMBERS, card % NUMBERS};
}

}  // namespace kirvane::gen2
