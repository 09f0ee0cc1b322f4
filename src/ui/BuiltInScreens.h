#pragma once
#include <span>

#include "ui/Screens.h"

namespace kirvane {

struct BuiltInScreen {
  const char* id;
  Screens::Constructor construct;
};

// The screens of this room that can be opened by their id.
std::span<const BuiltInScreen> builtInScreens();

}  // namespace kirvane
