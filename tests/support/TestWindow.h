#pragma once
#include <gtest/gtest.h>

#include <functional>
#include <ostream>
#include <string>

#include "host/graphics/Graphics.h"

namespace kirvane {

// Real pixels for tests: one window without a display for the whole test program, opened by the first who asks.
//
//   const PixelData picture = TestWindow::draw([&] { menu.draw(); });
//   EXPECT_EQ(picture.at(8, 8), (Pixel{0, 0, 0}));
//   EXPECT_TRUE(looksLike(picture, "ui/start-menu"));
class TestWindow {
 public:
  using Drawing = std::function<void()>;
  // For tests that make pictures or shaders before they draw. Each test finds the drawing state as a frame starts.
  static void open();
  // What is drawn into a fresh canvas.
  static PixelData draw(const Drawing& drawing, Size size = {160, 144}, const Color& background = TRANSPARENT);
  // Gives the window this size, which it keeps.
  static void resize(Size size);
  // What a window of this size shows after a frame that starts black.
  static PixelData frame(Size size, const Drawing& drawing);
};

// Compares with tests/pictures/NAME.png; no part of a pixel may be further off than the tolerance. With
// KIRVANE_WRITE_PICTURES=1 in the environment a reference that is missing or differs is written instead: look at it
// before it is committed. With KIRVANE_SHOW_PICTURES=folder, what a failing comparison got goes there.
testing::AssertionResult looksLike(const PixelData& picture, const std::string& name, int tolerance = 0);
testing::AssertionResult samePixels(const PixelData& picture, const PixelData& expected, int tolerance = 0);
// To look at while working; folders are made as needed.
void writePicture(const PixelData& picture, const std::string& path);

inline void PrintTo(const Pixel& pixel, std::ostream* out) {
  *out << "{" << +pixel.red << ", " << +pixel.green << ", " << +pixel.blue << ", " << +pixel.alpha << "}";
}

}  // namespace kirvane
