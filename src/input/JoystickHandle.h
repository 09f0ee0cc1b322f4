#pragma once
#include "base/HostObject.h"
#include "host/Joystick.h"

namespace kirvane {

// A controller as the game's operations, and the mods that wrap them, are given it.
class JoystickHandle : public HostObject {
 public:
  explicit JoystickHandle(Joystick joystick);
  static Table of(const Joystick& joystick);     // a device keeps its handle for as long as anybody holds that
  static const Joystick* in(const Value& face);  // null for anything else

  const Joystick device;
};

}  // namespace kirvane
