#pragma once
#include <gmock/gmock.h>

#include "display/Renderer.h"
#include "support/TestGame.h"
#include "support/TestWindow.h"

namespace kirvane {

constexpr Pixel SEEN_BLACK{0, 0, 0}, SEEN_WHITE{255, 255, 255}, SEEN_RED{255, 0, 0}, SEEN_GREEN{0, 255, 0},
    SEEN_BLUE{0, 0, 255};

// A game with a renderer, and every display setting as the process starts with it.
class DisplayTest : public testing::Test {
 protected:
  explicit DisplayTest(const Surface::Maker& make = Surface::inPixels);
  ~DisplayTest() override;

  struct Frame {
    Size window{480, 288};  // the interface stands at (80, 0), twice as large
    std::function<void()> world, ui;
    std::optional<PaletteZones> zones, worldZones;
  };
  // As the game draws one: the world if there is any, the interface, then the screens of the stack.
  PixelData compose(const Frame& frame);
  void wrap(const char* hook, const std::string& function);
  static void pretendPhone();  // 1080 by 2400 pixels in 393 by 873 units
  static void tiltTo(int level);
  static void paint(const Rect& rect, const Color& color);
  // A zone that shows the lightest shade in this colour, and the darkest in blue.
  static PaletteZone zone(Pixel lightest, const Rect& rect);

  TestGame game;
  Renderer renderer;
  FrameGeometry geometry;  // of the last frame
};

inline void PrintTo(const Rect& rect, std::ostream* out) {
  *out << "{" << rect.x << ", " << rect.y << ", " << rect.width << ", " << rect.height << "}";
}
inline void PrintTo(const Size& size, std::ostream* out) {
  *out << size.width << " by " << size.height;
}

// The smallest rectangle round all pixels of this colour, and their number.
Rect boundsOf(const PixelData& picture, Pixel color);
int countOf(const PixelData& picture, Pixel color);

}  // namespace kirvane
