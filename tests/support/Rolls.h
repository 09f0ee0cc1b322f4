#pragma once
#include <gtest/gtest.h>

#include <deque>

#include "core/gen2/Dice.h"

namespace kirvane {

// Dice that fall as a test has laid them out. A draw too many or too few fails it, and so does one that no such die
// can show. Pass it where dice are asked for: grassSlot(map, Daytime::day, Rolls{99}).
class Rolls {
 public:
  Rolls(std::initializer_list<int> rolls = {}) : left_(rolls) {}
  explicit Rolls(const std::vector<int>& rolls) : left_(rolls.begin(), rolls.end()) {}
  Rolls(const Rolls&) = delete;
  ~Rolls() { EXPECT_EQ(left_.size(), 0u) << "rolls were not drawn"; }

  operator gen2::Dice() const {
    return gen2::Dice([this](int count) {
      if (left_.empty()) throw std::runtime_error("one draw too many");
      const int roll = left_.front();
      left_.pop_front();
      EXPECT_LT(roll, count);
      return roll;
    });
  }

 private:
  mutable std::deque<int> left_;
};

}  // namespace kirvane
