#include "ui/field/slots/Reels.h"

#include <algorithm>

namespace kirvane {

namespace {

constexpr int STRIPS[Reels::COUNT][Reels::LENGTH] = {{0, 4, 2, 5, 3, 1, 4, 5, 2, 0, 3, 4, 5, 1, 2, 4, 3, 5},
                                                     {0, 5, 3, 4, 2, 5, 1, 4, 3, 5, 0, 2, 4, 1, 5, 3, 4, 2},
                                                     {0, 2, 4, 5, 3, 4, 1, 5, 2, 4, 3, 5, 4, 1, 2, 5, 3, 4}};
constexpr Reels::Line LINES[] = {{1, 1, 1}, {0, 0, 0}, {2, 2, 2}, {0, 1, 2}, {2, 1, 0}};
constexpr int MOST_SLIP = 4;

// In how many games of a thousand the machine will pay up to so much. An ordinary seat keeps a little of what is
// played for three coins, the lucky one gives a little more.
struct Mood {
  int ceiling, usually, atTheLuckySeat;
};
constexpr Mood MOODS[] = {{300, 4, 12}, {100, 10, 22}, {15, 110, 135}, {8, 180, 200}};

}  // namespace

int Reels::symbolAt(int reel, int position, int row) {
  return STRIPS[reel][((position - row) % LENGTH + LENGTH) % LENGTH];
}

void Reels::begin(int coins, bool lucky, Random& random) {
  coins_ = std::clamp(coins, 1, MOST_COINS);
  stopped_ = ceiling_ = 0;
  // A smaller stake has its share of the luck.
  int drawn = random.below(1000 * MOST_COINS);
  for (const Mood& mood : MOODS) {
    drawn -= coins_ * (lucky ? mood.atTheLuckySeat : mood.usually);
    if (drawn >= 0) continue;
    ceiling_ = mood.ceiling;
    break;
  }
}

// The best line on which the first so many reels agree, among those that pay no more than this.
std::optional<Reels::Win> Reels::bestOf(int reels, int ceiling) const {
  std::optional<Win> best;
  for (int at = 0; at < 2 * coins_ - 1; at++) {
    const Win line{symbolAt(0, positions_[0], LINES[at][0]), LINES[at]};
    bool agree = line.coins() <= ceiling;
    for (int reel = 1; reel < reels; reel++) agree &= symbolAt(reel, positions_[reel], line.line[reel]) == line.symbol;
    if (agree && (!best || line.coins() > best->coins())) best = line;
  }
  return best;
}

std::optional<Reels::Win> Reels::win() const {
  return stopped_ == COUNT ? bestOf(COUNT, PRIZES[0]) : std::nullopt;
}

int Reels::stop(int position) {
  if (stopped_ == COUNT) return position;
  int& rest = positions_[stopped_++];
  const auto coinsOf = [](const std::optional<Win>& line) { return line ? line->coins() : 0; };
  std::optional<int> chosen;
  int prospect = -1;
  // The first reel is the player's alone. Only to pass what it must not pay does the last one slip further.
  for (int slip = 0; slip < LENGTH && (!chosen || (stopped_ > 1 && slip <= MOST_SLIP)); slip++) {
    rest = position + slip;
    const int coins = coinsOf(bestOf(stopped_, ceiling_));
    if (coinsOf(win()) > ceiling_ || coins <= prospect) continue;
    chosen = rest;
    prospect = coins;
  }
  return rest = chosen.value_or(position);
}

}  // namespace kirvane
