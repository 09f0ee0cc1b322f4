/*
 * Tests the card game's rules on a bare CardTable, then plays the slot machine, the card game and
 * the puzzle through their screens. The fixture supplies whole rounds and cursor walks, and the
 * coins in the save show what a round cost or paid. Puzzle tests read the cells table of the open
 * screen to find a piece before they carry it.
 */
#include <set>

#include "base/Tables.h"
#include "ui/gen2/games/CardTable.h"
#include "ui/gen2/shows/ShowsTest.h"

namespace kirvane::gen2 {
namespace {

using Bet = CardTable::Bet;

class Gen2Games : public ShowsTest {
 protected:
  int coins() { return save().player().coins(); }
  // Presses A now and then, until the next stake is asked for.
  std::string playRound() {
    std::string said = choose("A");
    for (int presses = 0; presses < 500 && game.stack().count() == 1; presses++) {
      // Waits of 0 to 6 steps vary the moment of the press, so the rounds do not all stop alike.
      game.step(presses % 7);
      // The wait itself may have brought up the question about the next stake; an A would then
      // answer it and begin another round.
      said += choose(game.stack().count() == 1 ? "A" : ".");
    }
    return said + choose(".");
  }
  // By way of the top row, which the caption is not in.
  void walkTo(int cell) {
    // From cell 15 (row 2, column 3) to cell 7 (row 1, column 1) this presses "uu", "ll" and "d".
    const int x = cursor_ % 6, toX = cell % 6;
    choose(std::string(cursor_ / 6, 'u') + std::string(std::abs(toX - x), toX > x ? 'r' : 'l') +
           std::string(cell / 6, 'd'));
    cursor_ = cell;
  }

 private:
  // The test's own idea of where the cursor is. It holds only while all moves go through walkTo.
  int cursor_ = 0;
};

TEST(Gen2CardTable, EveryFieldCanBeReachedAndNonePaysMoreThanItsOddsOnAFreshDeck) {
  // A search over the betting fields: it starts at the default bet, tries all four directions and
  // appends each new position until none is left.
  std::vector<Bet> reached{{}};
  std::set<std::set<int>> coverings;
  for (size_t at = 0; at < reached.size(); at++) {
    // A copy, because push_back below may move the vector's contents.
    const Bet bet = reached[at];
    std::set<int> cards;
    for (int card = 0; card < CardTable::CARDS; card++)
      if (bet.covers({card / CardTable::NUMBERS, card % CardTable::NUMBERS})) cards.insert(card);
    EXPECT_GT(bet.prize(), CardTable::STAKE);
    // Over a fresh deck the prize times the winning cards stays below the stake times all cards,
    // so a bet loses on average.
    EXPECT_LT(bet.prize() * cards.size(), 1u * CardTable::STAKE * CardTable::CARDS);
    coverings.insert(cards);
    for (const auto& [right, down] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
      const Bet next = bet.moved(right, down);
      if (std::ranges::none_of(reached, [&](Bet one) { return one.column == next.column && one.row == next.row; }))
        reached.push_back(next);
    }
  }
  // Sets, not positions, are counted: two positions that cover the same cards would count once,
  // and 39 different sets must remain.
  EXPECT_EQ(coverings.size(), 24u + 6 + 4 + 3 + 2);
}

TEST(Gen2CardTable, NoCardComesTwiceBeforeTheNextShuffle) {
  CardTable table;
  for (int deck = 0; deck < 2; deck++) {
    table.shuffle(Dice());
    for (int round = 0; round < CardTable::ROUNDS; round++) {
      // The table as it was before the turn, to show that this very card was still open and
      // winnable until then.
      const CardTable before = table;
      const CardTable::Card card = table.turn(round % 2);
      EXPECT_FALSE(before.wasSeen(card));
      EXPECT_TRUE(table.wasSeen(card));
      const Bet onIt{Bet::HEADS + card.suit, Bet::HEADS + card.number};
      EXPECT_TRUE(before.canWin(onIt) && before.canWin(before.firstThatCanWin()));
      EXPECT_FALSE(table.canWin(onIt));
    }
  }
}

TEST_F(Gen2Games, EachRoundCostsItsStakeAndPaysAPrizeOfTheTable) {
  const std::pair<const char*, std::set<int>> GAMES[] = {{"Gen2SlotMachine", {8, 15, 100, 300}},
                                                         {"Gen2CardFlip", {52}}};
  for (const auto& [id, prizes] : GAMES) {
    save().player().coins(500);
    visit(id);
    int wins = 0;
    // At least 14 rounds, and more only while nothing was won. Even 100 losses at 3 coins take 300
    // of the 500.
    for (int round = 0; round < 14 || (wins == 0 && round < 100); round++) {
      const int before = coins();
      playRound();
      // Adds the stake back: 500 coins that become 505 mean a prize of 8, and 497 mean none.
      const int won = coins() - before + 3;
      EXPECT_TRUE(won == 0 || prizes.contains(won)) << id << " " << won;
      wins += won > 0;
    }
    EXPECT_GT(wins, 0) << id;
    choose("B");
    awaitChoice();
    EXPECT_EQ(game.stack().count(), 0) << id;
  }
}

TEST_F(Gen2Games, NobodyPlaysWithCoinsThatTheyLack) {
  for (const char* id : {"Gen2SlotMachine", "Gen2CardFlip"}) {
    save().player().coins(2);
    visit(id);
    EXPECT_THAT(choose("A"), testing::HasSubstr("Not enough")) << id;
    EXPECT_EQ(coins(), 2);
    game.stack().clear();
  }
}

TEST_F(Gen2Games, ThePuzzleIsSolvedOnlyWithEveryPieceInItsPlace) {
  const Table cells = visit("Gen2GlyphidPuzzle", record("picture = 1")).table("cells"_n);
  // The sixteen pieces belong in the inner four by four of a board six cells wide: piece 1 in cell
  // 7, piece 5 in cell 13, piece 16 in cell 28.
  const auto homeOf = [](int piece) { return 7 + (piece - 1) / 4 * 6 + (piece - 1) % 4; };
  const auto carry = [&](int piece, int to) {
    // The Lua table counts from 1, the cells here from 0.
    walkTo(positionIn(cells, piece) - 1);
    choose("A");
    walkTo(to);
    choose("A");
  };
  shoot();
  for (int piece = 3; piece <= 16; piece++) carry(piece, homeOf(piece));
  carry(1, homeOf(2));
  // Cell 8 already holds piece 1, so piece 2 stays in hand and is laid on cell 7 further down.
  // That fills the square with two pieces swapped, which must not count as solved.
  carry(2, homeOf(2));
  EXPECT_EQ(cells.get(homeOf(2) + 1).integer(), 1) << "no piece is laid on another";
  shoot();
  walkTo(homeOf(1));
  choose("A");
  game.step(100);
  // Parks piece 1 in the corner to free cell 8 for piece 2, then brings it home as the last piece.
  carry(1, 0);
  carry(2, homeOf(2));
  carry(1, homeOf(1));
  EXPECT_EQ(endings, 0);
  game.step(100);
  shoot();
  choose("S");
  EXPECT_TRUE(answer.isTrue());
  visit("Gen2GlyphidPuzzle", record("picture = 3"));
  shoot();
  choose("A S");
  EXPECT_TRUE(answer.isFalse());
  EXPECT_TRUE(shotsLookLike("puzzle"));
}

TEST_F(Gen2Games, Pictures) {
  save().player().coins(500);
  visit("Gen2SlotMachine");
  shoot();
  choose("dA");
  game.step(21);
  shoot();
  // Stakes only lower the coins, so the loop ends at the first press after which they have risen,
  // which is a payout.
  for (int before = coins(), presses = 0; presses < 5000 && coins() <= before; presses++) {
    before = coins();
    choose("A");
  }
  shoot();
  game.stack().clear();
  visit("Gen2CardFlip");
  playRound();
  for (const char* buttons : {"Ar", "A dll", "rr uuu r"}) {
    choose(buttons);
    shoot();
  }
  choose("A");
  game.step(30);
  shoot();
  EXPECT_TRUE(shotsLookLike("games"));
}

}  // namespace
}  // namespace kirvane::gen2
