#pragma once
#include "base/Value.h"

namespace kirvane {

// A battle's text area and the boxes above it are one layer, which mods hide with "battle.bottom_ui_visible".
struct UIVisibility {
  // Whether this screen may draw: it follows the battle that it stands on, and with `queryState` is asked about itself.
  static bool bottomVisible(const Table& state, bool queryState);
};

}  // namespace kirvane
