#pragma once
#include <optional>
#include <string>

#include "base/Value.h"
#include "host/graphics/PixelData.h"

namespace kirvane {

// A picture on a second display, and the touches on it: Android's own, or a companion window on a desktop. Elsewhere
// everything answers no. Only mods switch it on and feed it; the end of a game switches it off. Main thread only.
class SecondScreen {
 public:
  static bool usable();
  static bool available();  // it takes frames now
  static bool detected();   // it is there, if not yet ours
  // The background is 0xRRGGBB. A preference is "auto", "handheld" or "secondary", the last two also with ":cover".
  static bool push(const PixelData& pixels, std::optional<uint32_t> background = std::nullopt,
                   const std::optional<std::string>& preference = std::nullopt);
  static std::optional<std::string> pollTouch();  // the oldest "action,x,y", in the pixels of the frame
  static void setEnabled(bool on);

  static Table face();  // `secondScreen` of "render.compose"
};

}  // namespace kirvane
