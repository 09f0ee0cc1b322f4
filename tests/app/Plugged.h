#pragma once
#include <SDL.h>

namespace kirvane {

// A controller that the platform takes for a real one.
struct Plugged {
  explicit Plugged(SDL_JoystickType type) : index(SDL_JoystickAttachVirtual(type, SDL_CONTROLLER_AXIS_MAX, 15, 1)) {}
  ~Plugged() { SDL_JoystickDetachVirtual(index); }
  void set(int button, bool down) const {
    SDL_JoystickSetVirtualButton(SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index)), button, down);
  }
  int index;
};

}  // namespace kirvane
