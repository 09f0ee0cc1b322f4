#pragma once
#include "core/Direction.h"

namespace kirvane {
class Input;
}

namespace kirvane::gen2::wire {

class AuthoritativeClient2;

// Tells the server what the player holds, for as long as the player walks freely: a change in the very step in which it
// happens, a held direction again every three steps, and else a sign of life each second.
class Steering {
 public:
  explicit Steering(AuthoritativeClient2& client) : client_(client) {}

  void captureInput(const Input* input);  // once a logic step; null while something else has the buttons
  // In which the player sees themselves walk, until the next step.
  std::optional<Direction> presentedDirection() const { return presented_; }

 private:
  AuthoritativeClient2& client_;
  std::optional<Direction> presented_, sentDirection_;
  bool sentAction_ = false;
  int64_t clientTick_ = 0, sinceInput_ = 0;
};

}  // namespace kirvane::gen2::wire
