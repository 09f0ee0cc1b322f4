#pragma once
#include <functional>
#include <optional>

#include "host/Geometry.h"

namespace kirvane {

// The rectangle that a controller skin leaves for the game's picture. Without a skin it is the whole screen.
class Playfield {
 public:
  struct Cutout {
    Rect rect;
    bool fill = false, expand = false;
  };
  // The touch controls tell here what their skin reserves in a screen of some size; none takes that back.
  using SkinViewport = std::function<std::optional<Cutout>(Size screen)>;
  static void setSkinViewport(SkinViewport query);
  static std::optional<Cutout> skinViewport(Size screen);  // as the skin has it; none when it fails

  // On whole numbers inside the screen. None while the playfield is entered: there it is the whole screen.
  static std::optional<Cutout> cutout(Size screen);
  static Rect rect(Size screen);
  static Size dimensions();  // of the playfield that is entered, else of the game viewport

  // Until `pop`, drawing starts at the playfield's corner and stays inside. Gives its rectangle.
  static Rect push(Size screen);
  static void pop();
  // The same for whoever asks, without touching the drawing state.
  static void enter(const Rect& box);
  static void leave();
};

}  // namespace kirvane
