/*
 * Checks the slot machine first as bare reels and then as a screen with coins and phases. The reel
 * tests play thousands of games from a fixed seed to measure the return and to work out each prize
 * a second time. The screen tests set the purse, sit down, and play until a phase such as paying
 * or broke comes up.
 */
#include "support/PartyTest.h"
#include "ui/field/slots/Reels.h"

namespace kirvane {
namespace {

// What comes back of each coin, for someone who doesn't aim.
double yield(int coins, bool lucky) {
  constexpr int GAMES = 60000;
  Random random(7);
  double won = 0;
  for (int game = 0; game < GAMES; game++) {
    Reels reels;
    reels.begin(coins, lucky, random);
    // Each reel is asked to stop at a position drawn at random, as a player without timing would.
    for (int reel = 0; reel < Reels::COUNT; reel++) reels.stop(random.below(Reels::LENGTH));
    if (const auto win = reels.win()) won += win->coins();
  }
  // For example, 158400 coins won in 60000 games are 2.64 a game, and with 3 coins staked 0.88 for
  // each coin.
  return won / GAMES / coins;
}

TEST(Reels, OnlyTheLuckySeatPaysInTheLongRun) {
  EXPECT_NEAR(yield(3, false), 0.88, 0.1);
  EXPECT_NEAR(yield(3, true), 1.2, 0.15);
  EXPECT_LT(yield(2, false), 1);
  EXPECT_LT(yield(1, false), 1);
}

TEST(Reels, PayExactlyForTheLinesThatWerePlayed) {
  // Each entry gives the row on each reel and the coins needed: one coin plays the middle row, two
  // add the outer rows, and three add both diagonals.
  constexpr std::pair<Reels::Line, int> LINES[] = {
      {{1, 1, 1}, 1}, {{0, 0, 0}, 2}, {{2, 2, 2}, 2}, {{0, 1, 2}, 3}, {{2, 1, 0}, 3}};
  Random random(11);
  for (int game = 0; game < 6000; game++) {
    const int coins = 1 + game % 3;
    Reels reels;
    reels.begin(coins, true, random);
    std::array<int, 3> rest;
    // stop() returns where the reel came to rest, which need not be the position asked for.
    for (int& position : rest) position = reels.stop(random.below(Reels::LENGTH));
    int due = 0;
    for (const auto& [rows, stake] : LINES) {
      const auto shown = [&](int reel) { return Reels::symbolAt(reel, rest[reel], rows[reel]); };
      // Of several matching lines the best one pays; they are not added up.
      if (stake <= coins && shown(0) == shown(1) && shown(1) == shown(2)) due = std::max(due, Reels::PRIZES[shown(0)]);
    }
    ASSERT_EQ(reels.win() ? reels.win()->coins() : 0, due);
  }
}

class Slots : public PartyTest {
 protected:
  // A fixed seed makes the games of these tests come out the same on every run.
  Slots() { gameRandom() = Random(3); }
  int coins() { return Save(game.save()).coins(); }
  std::string phase() { return top().get("phase"_n).text(); }
  void sitDown(int coins) {
    Save(game.save()).coins(coins);
    open("SlotMachine", {Table::make({{"onDone"_n, teller("up")}})});
  }
  void play() {
    // The first A places the bet, and the later ones stop the reels, with a short wait before
    // each.
    for (press("A"); phase() == "spinning";) press("..A");
  }
  void playUntilAWin(int coins) {
    for (int games = 0; games < 200 && phase() != "paying"; games++) {
      // Fills the purse before each game, so that losses cannot end the run and the sum afterwards
      // shows one game alone.
      Save(game.save()).coins(coins);
      play();
    }
    ASSERT_EQ(phase(), "paying");
  }
};

TEST_F(Slots, TakesTheBetAndNoMoreThanThereIs) {
  // The bet starts at 3, cannot go above that or below 1, and is cut to 2 when just 2 coins are
  // held.
  for (const auto& [held, presses, left] : {std::tuple{10, "A", 7}, {10, "uA", 7}, {10, "ddddA", 9}, {2, "uA", 0}}) {
    sitDown(held);
    press(presses);
    EXPECT_EQ(coins(), left) << held << presses;
  }
  EXPECT_TRUE(flag(top(), "isMinigame"_n));
  // Once the bet is placed, B does not leave the machine.
  press("B");
  EXPECT_EQ(phase(), "spinning");
}

TEST_F(Slots, APrizeIsInTheCaseAtOnceAsFarAsItFits) {
  sitDown(50);
  playUntilAWin(50);
  // A bet of 3 out of 50 leaves 47, so whatever is above that is the prize, paid in full before it
  // has been counted out on the screen.
  EXPECT_THAT(Reels::PRIZES, testing::Contains(coins() - 47));
  sitDown(50);
  game.lua("game.data.constants.coinCap = 51");
  playUntilAWin(50);
  // 47 and the prize would go past the cap of 51, and the excess is lost.
  EXPECT_EQ(coins(), 51);
  press("BBB");
  EXPECT_THAT(told(), testing::EndsWith("up @0"));
}

TEST_F(Slots, WhoHasNoCoinLeftGetsUp) {
  sitDown(1);
  for (int games = 0; games < 50 && phase() != "broke"; games++) {
    // Sits down again with a single coin each time, because a win would otherwise pay for many
    // more games.
    sitDown(1);
    play();
  }
  press("A");
  EXPECT_THAT(told(), testing::EndsWith("up @0"));
  EXPECT_EQ(coins(), 0);
}

TEST_F(Slots, Looks) {
  sitDown(1234);
  press("d");
  std::vector<PixelData> pictures{frame()};
  press("uA.....A..........");
  pictures.push_back(frame());
  sitDown(50);
  playUntilAWin(50);
  pictures.push_back(frame());
  press(std::string(10, '.'));
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/slots"));
}

}  // namespace
}  // namespace kirvane
