#pragma once
#include "base/Value.h"

namespace kirvane {

// What the stack and whoever opens screens agree on, above all about those that a mod wrote.
struct ModScreen {
  // The screen that takes this one's place should it fail: a function that pushes it, and afterwards the screen itself.
  static constexpr Name STAND_IN{"_standIn"};
  static constexpr Name FAILED{"_failed"};  // it is closed before the stack does anything else

  // A table of whoever awaits the screen's answer, where `ENDED` is set once he has it. None takes its place then.
  static constexpr Name OPENED_BY{"openedBy"}, ENDED{"ended"};
};

}  // namespace kirvane
