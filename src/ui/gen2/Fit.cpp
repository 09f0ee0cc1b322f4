/*
 * Finds where a picture of fixed size lies in an area, and sets the graphics up so that draws land
 * inside it.
 */
#include "ui/gen2/Fit.h"

#include <algorithm>

#include "display/DisplayOptions.h"

namespace kirvane::gen2 {

// At least 1, even where the area is too small. 800 by 600 gives min(5, 4.17), so scale 4, with x
// at 80 and y at 12 before any lift.
Fit Fit::of(double width, double height) {
  return of(width, height, std::max(1.0, std::floor(std::min(width / WIDTH, height / HEIGHT))));
}

Fit Fit::of(double width, double height, double scale) {
  const int lift =
      ScreenPosition::skinActive() ? 0 : ScreenPosition::lift(height, HEIGHT * scale, ScreenPosition::safeTop());
  return {scale, std::floor((width - WIDTH * scale) / 2), std::floor((height - HEIGHT * scale) / 2) - lift};
}

Fit::Entered::Entered(const Fit& fit) {
  Graphics::translate(fit.x, fit.y);
  Graphics::scale(fit.scale, fit.scale);
  // The scissor is set in outer units, so both corners go through the transform first; a scissor
  // already in force can only shrink the result.
  const Point from = Graphics::transform()({0, 0}), to = Graphics::transform()({WIDTH, HEIGHT});
  const Rect picture{from.x, from.y, to.x - from.x, to.y - from.y};
  Graphics::setScissor(intersection(picture, Graphics::scissor().value_or(picture)));
}

}  // namespace kirvane::gen2
