#pragma once
#include "input/Input.h"

namespace kirvane::gen2 {

// Up and down, which go on by themselves while they are held.
class Repeat {
 public:
  // Once in a step: 1 for down, -1 for up.
  int way(const Input& input) {
    constexpr int REPEAT_AFTER = 18, REPEAT_EVERY = 5;
    const int held = input.isDown(Button::down) - input.isDown(Button::up);
    const int pressed = input.wasPressed(Button::down) - input.wasPressed(Button::up);
    heldFor_ = held && !pressed ? heldFor_ + 1 : 0;
    if (heldFor_ < REPEAT_AFTER) return pressed;
    heldFor_ -= REPEAT_EVERY;
    return held;
  }

 private:
  int heldFor_ = 0;
};

}  // namespace kirvane::gen2
