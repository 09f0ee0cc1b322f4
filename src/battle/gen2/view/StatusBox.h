#pragma once
#include <string>
#include <vector>

#include "battle/gen2/records/BattleWords.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// What is told of a monster beside its picture. Like the figure it is only what shows.
struct StatusBox {
  std::string name{}, gender{};
  std::string status{};  // the label, which stands in the level's place
  int level = 1, hp = 0, maxHp = 1;
  double experience = 0;      // the player's bar, from 0 to 1
  bool caughtBefore = false;  // a wild one's mark

  void draw(const Table& data, Camp side) const;
};

// A ball for each member of a party, where the status box will stand.
struct BallRow {
  enum Ball { healthy, ailing, fainted, empty };  // as their tiles lie
  std::vector<Ball> balls{};
  static BallRow of(const Party& party);

  void draw(const Table& data, Camp side) const;
};

}  // namespace kirvane::gen2
