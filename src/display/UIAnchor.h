#pragma once
#include <string_view>
#include <vector>

#include "display/FrameRects.h"
#include "host/graphics/Image.h"

namespace kirvane {

// The edge of the view that a piece of the interface keeps its distance to.
enum class Anchor { inPlace, bottom, top, topRight };
Anchor anchorNamed(std::string_view name);  // "bottom", "top", "topright"; any other leaves it in place
std::string_view nameOf(Anchor anchor);

// A piece of the interface that is shown against an edge of the view instead of inside the letterbox.
struct UIAnchor {
  Rect region;  // as it was drawn
  Anchor anchor = Anchor::inPlace;
  Canvas canvas;
  bool windowClamped = false;  // pushed back into the view
  bool extract = true;         // no longer shown where it was drawn

  Rect drawnAt(const FrameRects& rects) const;  // both in window units
  Rect shownAt(const FrameRects& rects) const;
};

// What is left of rectangles when one is taken out: of each that it meets, the bands above and below it, then the
// pieces to its left and right.
std::vector<Rect> subtract(const std::vector<Rect>& rects, const Rect& hole);

}  // namespace kirvane
