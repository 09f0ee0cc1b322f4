#pragma once
#include <optional>

#include "host/Geometry.h"

namespace kirvane {

// Keeps the console's window at the size of its screen, in the hand or on a television.
class NxDisplay {
 public:
  static constexpr Size HANDHELD{1280, 720}, DOCKED{1920, 1080};
  static std::optional<int> operationMode();
  static std::optional<Size> desiredSize(std::optional<int> mode = operationMode());
  static bool sync();  // once a frame; true when it has resized the window
};

// On the console, mounting a cache over the generated folders cannot be relied on. With this, whatever is read below
// them is the active edition's own copy, when it has one.
class NxAssetOverlay {
 public:
  static void install();
  static void uninstall();
};

}  // namespace kirvane
