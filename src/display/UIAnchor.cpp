/*
 * Works out where a piece of the interface was drawn and where it is shown once moved to an edge
 * of the view, and cuts holes out of rectangles. The move is the distance between the interface's
 * edge and the same edge of the view.
 */
#include "display/UIAnchor.h"

#include <algorithm>

namespace kirvane {
namespace {

// In the order of Anchor, because both functions below turn a place in this list into a value of
// it and back.
constexpr std::string_view NAMES[] = {"", "bottom", "top", "topright"};

}  // namespace

Anchor anchorNamed(std::string_view name) {
  const auto* found = std::ranges::find(NAMES, name);
  return found == std::end(NAMES) ? Anchor::inPlace : static_cast<Anchor>(found - NAMES);
}

std::string_view nameOf(Anchor anchor) {
  return NAMES[static_cast<int>(anchor)];
}

Rect UIAnchor::drawnAt(const FrameRects& rects) const {
  const Point scale = rects.ui.unitsPerPixel;
  return {rects.ui.rect.x + region.x * scale.x, rects.ui.rect.y + region.y * scale.y, region.width * scale.x,
          region.height * scale.y};
}

// Each piece keeps its own gap to the edge, so those that were drawn above one another stay together.
Rect UIAnchor::shownAt(const FrameRects& rects) const {
  const Rect &view = rects.view, &ui = rects.ui.rect;
  Rect at = drawnAt(rects);
  if (anchor == Anchor::bottom) at.y += view.bottom() - ui.bottom();
  if (anchor == Anchor::top || anchor == Anchor::topRight) at.y += view.y - ui.y;
  if (anchor == Anchor::topRight) at.x += view.right() - ui.right();
  if (!windowClamped) return at;
  // The near edge is applied last, so a piece larger than the view starts at its left or top and
  // runs over at the other side.
  at.x = std::max(view.x, std::min(at.x, view.right() - at.width));
  at.y = std::max(view.y, std::min(at.y, view.bottom() - at.height));
  return at;
}

std::vector<Rect> subtract(const std::vector<Rect>& rects, const Rect& hole) {
  std::vector<Rect> left;
  for (const Rect& rect : rects) {
    const Rect cut = intersection(rect, hole);
    if (cut.empty()) {
      left.push_back(rect);
      continue;
    }
    // The pieces never overlap. A hole of 2 by 2 in the middle of 10 by 10 leaves two bands of 10
    // by 4 and two sides of 4 by 2.
    for (const Rect& piece : {Rect{rect.x, rect.y, rect.width, cut.y - rect.y},
                              Rect{rect.x, cut.bottom(), rect.width, rect.bottom() - cut.bottom()},
                              Rect{rect.x, cut.y, cut.x - rect.x, cut.height},
                              Rect{cut.right(), cut.y, rect.right() - cut.right(), cut.height}})
      if (std::min(piece.width, piece.height) > HAIR) left.push_back(piece);
  }
  return left;
}

}  // namespace kirvane
