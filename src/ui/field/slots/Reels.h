#pragma once
#include <array>
#include <optional>

#include "base/Random.h"

namespace kirvane {

// The works of a slot machine, without its picture: three reels of six symbols, three rows of which are in view. One
// coin plays the middle row, two all rows, three the diagonals too, and the best line pays.
//
// Before each game the machine draws the most that it will pay. A reel that is told to stop may slip on by a few
// places: towards a prize within that, and past any above it. So aim helps, but only as far as luck lets it.
class Reels {
 public:
  static constexpr int COUNT = 3, ROWS = 3, LENGTH = 18, MOST_COINS = 3;
  static constexpr std::array<int, 6> PRIZES{300, 100, 15, 15, 8, 8};  // by symbol
  using Line = std::array<int, COUNT>;                                 // its row on each reel, from the top
  struct Win {
    int symbol;
    Line line;
    int coins() const { return PRIZES[symbol]; }
  };

  void begin(int coins, bool lucky, Random& random);
  // Stops the first reel that still turns, which is at this position now. Gives where it will come to rest.
  int stop(int position);
  int stopped() const { return stopped_; }
  std::optional<Win> win() const;  // once all have stopped

  // A reel turns downwards: with each position, a new symbol comes in at row 0.
  static int symbolAt(int reel, int position, int row);

 private:
  std::optional<Win> bestOf(int reels, int ceiling) const;

  int coins_ = 0, ceiling_ = 0, stopped_ = COUNT;
  std::array<int, COUNT> positions_{};
};

}  // namespace kirvane
