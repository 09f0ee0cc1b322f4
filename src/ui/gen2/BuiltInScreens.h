#pragma once
#include "ui/BuiltInScreens.h"

namespace kirvane::gen2 {

// The second generation's screens of this room. Their ids begin with "Gen2".
std::span<const BuiltInScreen> builtInScreens();

}  // namespace kirvane::gen2
