#pragma once
#include <array>
#include <bitset>

#include "core/gen2/Dice.h"

namespace kirvane::gen2 {

// The rules of the card game, without its picture. Of a deck of four suits and six numbers, two cards are laid down in
// each round. The player picks one, bets on what it is, and sees it; the other goes unseen.
class CardTable {
 public:
  static constexpr int SUITS = 4, NUMBERS = 6, CARDS = SUITS * NUMBERS, ROUNDS = CARDS / 2, STAKE = 3;
  struct Card {
    int suit = 0, number = 0;  // from 0
  };

  // A field of the table. Its first two columns are for pairs of numbers and for numbers, its first two rows for pairs
  // of suits and for suits; where those meet there is none.
  struct Bet {
    static constexpr int HEADS = 2;
    int column = HEADS, row = HEADS;

    Bet moved(int right, int down) const;  // to the next field that way, if there is one
    int firstSuit() const;
    int suits() const { return column < HEADS ? SUITS : row == 0 ? 2 : 1; }
    int firstNumber() const;
    int numbers() const { return row < HEADS ? NUMBERS : column == 0 ? 2 : 1; }
    bool covers(Card card) const;
    int prize() const;
  };

  void shuffle(const Dice& dice);
  int round() const { return round_; }  // how many have been played of this deck
  Card turn(int which);                 // the first or the second of this round's two, which ends it
  bool wasSeen(Card card) const { return seen_[card.suit * NUMBERS + card.number]; }
  bool canWin(const Bet& bet) const;  // not once all that it covers was seen
  Bet firstThatCanWin() const;        // of those on one card

 private:
  std::array<int, CARDS> deck_{};
  std::bitset<CARDS> seen_;
  int round_ = 0;
};

}  // namespace kirvane::gen2
