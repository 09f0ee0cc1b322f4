#pragma once
#include <SDL.h>

#include <memory>
#include <string>

#include "host/Joystick.h"

namespace kirvane {

// What the handles of a game controller share. For the host's own files only.
struct JoystickDevice {
  std::string name;
  int id = 0;
  SDL_Joystick* joystick = nullptr;  // none once it is unplugged
  SDL_GameController* gamepad = nullptr;
  bool wasGamepad = false;
  bool pulled[2] = {};  // the left and the right trigger

  // Takes a trigger's new position; true when that presses or releases it.
  bool moveTrigger(SDL_GameControllerAxis trigger, double value);
};

// Devices are heard from the opening of the window to its closing.
void openDevices();
void closeDevices();

// Forgets all that waits and was pressed, typed or touched: while a dialog of the system's was open, it was meant for
// that. What was dropped or closed stays.
void forgetPresses();

// None when it is known already or cannot be opened.
std::shared_ptr<JoystickDevice> plugIn(int index);
std::shared_ptr<JoystickDevice> findDevice(SDL_JoystickID id);
std::shared_ptr<JoystickDevice> unplug(SDL_JoystickID id);
void unplugAll();

double axisValue(Sint16 position);
const char* hatDirection(Uint8 position);

}  // namespace kirvane
