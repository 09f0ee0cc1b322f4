#pragma once
#include "base/Value.h"

namespace kirvane {

class StateStack;

// What the stack and whoever opens screens agree on about those that a mod wrote.
struct ModScreen {
  // The screen that takes this one's place should it fail: a function that pushes it, and afterwards the screen itself.
  static constexpr Name STAND_IN{"_standIn"};
  static constexpr Name FAILED{"_failed"};    // it is closed before the stack does anything else
  static constexpr Name AWAITED{"_awaited"};  // what its opener waits for

  // For who has opened something above so many screens, and waits for `done`: if that is a mod's in place of ours, and
  // it goes without calling that, the stack does, with no answer.
  static void mayNotAnswer(const StateStack& stack, int others, const Function& done);
};

}  // namespace kirvane
