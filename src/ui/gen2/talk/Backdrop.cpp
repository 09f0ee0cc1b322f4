/*
 * Draws a page's ground from one grey picture, woven at its first use and coloured afresh at each
 * draw, and the windows on it.
 */
#include "ui/gen2/talk/Backdrop.h"

#include "render/PictureCache.h"

namespace kirvane::gen2 {

void Backdrop::draw(const ShadePalette& colors) {
  static PictureCache pictures;
  const Rect screen = Chrome::SCREEN.pixels();
  const Image weave = pictures.get("weave", [&] {
    PixelData pixels(screen.width, screen.height);
    for (int y = 0; y < pixels.height(); y++)
      for (int x = 0; x < pixels.width(); x++) {
        // Squares of 4 by 4 pixels take turns between level and upright threads: at (1, 0) the
        // even y gives ground, at (5, 0) the odd x gives thread.
        const bool thread = ((x / 4 + y / 4) % 2 ? x : y) % 2;
        const uint8_t grey = Chrome::DEFAULT_BOX_PALETTE[thread ? 2 : 1].red;
        pixels.set(x, y, {grey, grey, grey});
      }
    return Image(pixels);
  });
  const Chrome::Colors colored(colors);
  Graphics::draw(weave);
}

void Backdrop::drawWindow(const Rect& inside) {
  constexpr int INK = 3;
  // Two crossing bars, each a pixel longer at both its ends, leave the four corner pixels bare.
  Chrome::fill({inside.x, inside.y - 1, inside.width, inside.height + 2}, Chrome::DEFAULT_BOX_PALETTE, INK);
  Chrome::fill({inside.x - 1, inside.y, inside.width + 2, inside.height}, Chrome::DEFAULT_BOX_PALETTE, INK);
  Chrome::fill(inside);
}

}  // namespace kirvane::gen2
