#pragma once
#include "base/Value.h"

namespace kirvane {

// What one of our functions raises when it refuses the mod code that called it: the message follows that code's file
// and line, as after a mod's own `error`.
Error errorAtCaller(const std::string& message);

}  // namespace kirvane
