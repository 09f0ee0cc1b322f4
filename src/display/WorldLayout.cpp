/*
 * Works out the world canvas's size and scale from the room in the window. It starts at the zoom's
 * scale and moves closer until the canvas fits the size limit, or else falls back to the plain
 * layout.
 */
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
  // 5 becomes 6, and 0 becomes 2.
  return std::max(length + length % 2, 2);
}

int grown(int length) {
  return static_cast<int>(std::ceil(length * Tilt::viewGrowth()));
}

WorldLayout layoutAt(const WorldLayout::Room& room, double scale, bool tilted) {
  const Size pixels = pixelsToFill(room.metrics, room.surface), filling = Zoom::fillViewSize(scale, pixels);
  // In framebuffer pixels, so it is divided by the scale below. Adding it twice keeps the height
  // even: a lift of 10 at scale 3 adds 8.
  const int lift = room.metrics.lift(pixels.height, room.surface.height * room.fitScale);
  // A world that is lifted must still reach the bottom.
  const Size flat{even(filling.width), even(filling.height) + 2 * static_cast<int>(std::ceil(lift / scale))};
  return {tilted ? Size{grown(flat.width), grown(flat.height)} : flat, scale, tilted};
}

}  // namespace

WorldLayout WorldLayout::wanted(const Room& room, int largestSide) {
  const int longestWindowSide = std::max(room.metrics.pixels.width, room.metrics.pixels.height);
  // Below 1 the scale doubles, from there it grows by one: 0.25, 0.5, 1, 2, 3.
  for (double scale = Zoom::scale(room.fitScale);; scale = scale < 1 ? scale * 2 : scale + 1) {
    const WorldLayout layout = layoutAt(room, scale, Tilt::active());
    // A tilted world also needs the upright canvas, which is larger by its margins.
    const Size largest = layout.tilted ? layout.uprightSize() : layout.size;
    if (std::max(largest.width, largest.height) <= std::min(largestSide, LARGEST_SIDE)) return layout;
    // Ends the search when no scale helps.
    if (scale > longestWindowSide) return plain(room);
  }
}

WorldLayout WorldLayout::plain(const Room& room) {
  return layoutAt(room, room.fitScale, false);
}

}  // namespace kirvane
