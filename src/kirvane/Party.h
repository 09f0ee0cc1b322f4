#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

// The monsters that the player has along, in the order in which they are sent out.
class Party : public ListOf<Monster> {
 public:
  using ListOf::ListOf;
  static constexpr int MAX = 6;

  bool full() const { return length() >= MAX; }
  bool add(const Monster& monster) {
    if (full()) return false;
    append(monster);
    return true;
  }
  // The position of the first one that can fight.
  std::optional<int> firstHealthy() const {
    for (int position = 1; position <= length(); position++)
      if (!at(position).isFainted()) return position;
    return std::nullopt;
  }
};

}  // namespace kirvane
