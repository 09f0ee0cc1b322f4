#pragma once
#include <string>

#include "base/Result.h"
#include "host/Geometry.h"

namespace kirvane {

struct WindowOptions {
  std::string title;
  Size size{1024, 768};
  Size smallest{1, 1};
  bool resizable = true;
  bool fullscreen = false;
  bool dense = false;  // use all pixels of a dense display, instead of one for each unit
  bool verticalSync = true;
};

// The game's one window. Sizes and positions are in window units. On most displays a unit is a pixel; on dense ones it
// is more than one, not always a whole number, and not always the same across and down. Without a display the window
// is invisible and draws all the same.
class Window {
 public:
  // Opens the window and makes it ready for drawing. Fails with a message for the player.
  static Result<void> open(const WindowOptions& options);
  static void close();  // pictures, canvases and shaders are lost with it
  static bool isOpen();
  static bool headless();  // there is no display to show it on

  // Makes a window without a display behave as one on a dense display, with this many pixels in a unit.
  static void pretendDensity(Point pixelsPerUnit);

  static Size size();
  static Size pixelSize();
  static Size displaySize();
  static bool focused();
  static bool visible();  // neither hidden nor minimised

  static void setTitle(const std::string& title);
  static void resize(Size size);  // leaves fullscreen
  static void setResizable(bool resizable);
  static bool resizable();
  static void setSmallestSize(Size size);
  // The whole display at its own resolution.
  static void setFullscreen(bool fullscreen);
  static bool fullscreen();
  static void setVerticalSync(bool on);
  enum class Cursor { arrow, hand, hidden };
  static void setCursor(Cursor cursor);
};

}  // namespace kirvane
