#pragma once
#include "host/graphics/Image.h"

namespace kirvane {

class Game;

// The part of the window that the game takes for the whole. A layout mod may reserve any rectangle through
// "render.viewport": the frame is then drawn into a canvas of that size, which "render.window" places. Without such a
// mod it is the window itself.
class GameViewport {
 public:
  static Rect begin(int generation);     // first in a game's frame
  static void finish(const Game& game);  // last, before what belongs to the window itself
  static void reset();                   // in each frame that is no game's

  // Between frames these answer as in the last one. Without a window there is no size.
  static bool active();
  static Size dimensions();
  static Size pixelDimensions();
  static Size fullDimensions();  // of the real window
  static Canvas target();        // none is the window
  static void setTarget();

  struct LocalPoint : Point {
    bool inside = true;
  };
  static LocalPoint toLocal(Point inWindow);
  static Rect localSafeRect(const Rect& inWindow);
};

}  // namespace kirvane
