// What a headset's layer does to the buttons.
#include "base/Tables.h"
#include "input/Input.h"

namespace kirvane {
namespace {

// The first four of `Button`, which are the directions. Reordering that enum would break this
// mask.
constexpr unsigned HEADSET_DIRECTIONS = 0x0F;

unsigned headsetBit(Button button) {
  // Button::a is number 4, so its bit is 16.
  return 1u << static_cast<int>(button);
}

std::string headsetSource(Button button) {
  return std::string("vr:") + buttonName(button);
}

}  // namespace

void Input::applyVRState(unsigned mask) {
  // Kept before anything is masked out, since `resetForTransition` needs what is physically held.
  headset_.rawMask = mask;
  if (!headset_.navigates) mask &= ~HEADSET_DIRECTIONS;
  // A suppressed bit clears once its button is up. With A suppressed, 16 does nothing, 0 lifts the
  // suppression, and the next 16 is a press.
  headset_.suppressed &= mask;
  for (const Button button : BUTTONS) {
    const std::string source = headsetSource(button);
    const bool held = mask & ~headset_.suppressed & headsetBit(button);
    // Only changes go on, so a mask repeated each frame makes no new presses.
    if (held == (sourcesOf(button) && sourcesOf(button)->contains(source))) continue;
    held ? sourcePress(button, source) : sourceRelease(button, source);
  }
}

void Input::unqueueUnlessHeld(Button button) {
  if (sourcesOf(button) && !sourcesOf(button)->empty()) return;
  while (removeFrom(face().table("pressQueue"_n), buttonName(button))) continue;
}

void Input::setVRNavigationEnabled(bool enabled) {
  // Only going from on to off has something to clean up.
  if (std::exchange(headset_.navigates, enabled) == enabled || enabled) return;
  for (const auto& [pad, stick] : std::exchange(sticks_, {}))
    if (stick.held) sourceRelease(*stick.held, sourceOf("stick", pad));
  showStick({}, 0);
  for (const Button button : {Button::up, Button::down, Button::left, Button::right}) {
    sourceRelease(button, headsetSource(button));
    unqueueUnlessHeld(button);
  }
}

void Input::consumeVRButton(Button button) {
  sourceRelease(button, headsetSource(button));
  // The press may already have been moved out of the queue into this step.
  pressed_[static_cast<int>(button)] = false;
  unqueueUnlessHeld(button);
}

void Input::suppressVRState(unsigned mask) {
  headset_.suppressed |= mask;
  for (const Button button : BUTTONS)
    if (mask & headsetBit(button)) consumeVRButton(button);
}

void Input::resetForTransition() {
  const unsigned held = headset_.rawMask;
  // This clears the headset's state, hence the copy above.
  reset();
  headset_.rawMask = headset_.suppressed = held;
}

}  // namespace kirvane
