#include <SDL.h>
#include <gtest/gtest.h>

#include "host/Event.h"
#include "input/Input.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

// A device of the platform's whose first button is held, and whose first axis is pushed to the left.
class HeldDevice {
 public:
  explicit HeldDevice(SDL_JoystickType type) {
    TestWindow::open();
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    index_ = SDL_JoystickAttachVirtual(type, SDL_CONTROLLER_AXIS_MAX, 15, 1);
    drain();
    SDL_Joystick* device = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index_));
    SDL_JoystickSetVirtualButton(device, 0, 1);
    SDL_JoystickSetVirtualAxis(device, 0, SDL_JOYSTICK_AXIS_MIN);
    drain();
  }
  ~HeldDevice() {
    SDL_JoystickDetachVirtual(index_);
    drain();
  }

 private:
  static void drain() {
    while (nextEvent()) continue;
  }
  int index_;
};

TEST(InputDevices, WhatIsStillHeldAfterAResetIsPressedAgainUnderItsOwnSource) {
  for (const bool gamepad : {true, false}) {
    const HeldDevice device(gamepad ? SDL_JOYSTICK_TYPE_GAMECONTROLLER : SDL_JOYSTICK_TYPE_FLIGHT_STICK);
    const Joystick joystick = Joystick::connected().back();
    EXPECT_EQ(joystick.id(), 1) << "the only one is the first, also after another has gone";
    Input input;
    input.reconcile();
    input.step();
    EXPECT_TRUE(input.isDown(Button::a) && input.isDown(Button::left));
    EXPECT_TRUE(input.wasPressed(Button::a) && input.wasPressed(Button::left));
    // Only a device without names for its buttons is heard by number.
    input.joystickreleased(joystick, 1);
    input.joystickpressed(joystick, 2);
    EXPECT_EQ(input.isDown(Button::a), gamepad);
    EXPECT_EQ(input.isDown(Button::b), !gamepad);
  }
}

}  // namespace
}  // namespace kirvane
