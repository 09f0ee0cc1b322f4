#pragma once
#include "base/Object.h"

namespace kirvane {

// A thing of the platform that mods hold: a picture, a sound, a device. Its face is a table only because all faces are.
// It has no fields, and mods may not look at its class.
class HostObject : public Object {
 protected:
  using Object::Object;
};

}  // namespace kirvane
