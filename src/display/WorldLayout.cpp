#include "display/WorldLayout.h"

#include "display/DisplayOptions.h"
#include "display/Tilt.h"

namespace kirvane {
namespace {

// A locked picture is all that the world has to fill.
Size pixelsToFill(const DisplayMetrics& metrics, Size surface) {
  const auto cap = FaithfulRes::scaleCap();
  if (!cap) return metrics.pixels;
  const Size locked{surface.width * *cap, surface.height * *cap};
  if (!metrics.cut) return locked;
  return {std::min(locked.width, metrics.pixels.width), std::min(locked.height, metrics.pixels.height)};
}

// So that the camera's middle is a whole pixel.
int even(int length) {
  return std::max(length + length % 2, 2);
}

int grown(int length) {
  return static_cast<int>(std::ceil(length * Tilt::viewGrowth()));
}

WorldLayout layoutAt(const DisplayMetrics& metrics, Size surface, double scale, bool tilted) {
  const Size room = pixelsToFill(metrics, surface), filling = Zoom::fillViewSize(scale, room);
  const int lift = metrics.lift(room.height, surface.height * metrics.fitScale(surface));
  // A world that is lifted must still reach the bottom.
  const Size flat{even(filling.width), even(filling.height) + 2 * static_cast<int>(std::ceil(lift / scale))};
  return {tilted ? Size{grown(flat.width), grown(flat.height)} : flat, scale, tilted};
}

}  // namespace

WorldLayout WorldLayout::wanted(const DisplayMetrics& metrics, Size surface, int largestSide) {
  const int longestWindowSide = std::max(metrics.pixels.width, metrics.pixels.height);
  for (double scale = Zoom::scale(metrics.fitScale(surface));; scale = scale < 1 ? scale * 2 : scale + 1) {
    const WorldLayout layout = layoutAt(metrics, surface, scale, Tilt::active());
    const Size largest = layout.tilted ? layout.uprightSize() : layout.size;
    if (std::max(largest.width, largest.height) <= std::min(largestSide, LARGEST_SIDE)) return layout;
    if (scale > longestWindowSide) return plain(metrics, surface);
  }
}

WorldLayout WorldLayout::plain(const DisplayMetrics& metrics, Size surface) {
  return layoutAt(metrics, surface, metrics.fitScale(surface), false);
}

}  // namespace kirvane
