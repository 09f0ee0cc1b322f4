/*
 * Brings the platform's reported area into window units, keeps it inside the window and maps it to
 * the game viewport; without a usable report the whole window counts.
 */
#include "display/SafeArea.h"

#include "display/DisplayMetrics.h"
#include "display/GameViewport.h"
#include "host/Window.h"

namespace kirvane {
namespace {

std::function<Rect()> platform;

// Some phones answer in pixels when they are held upright.
Rect inUnits(const Rect& area, Size window) {
  const bool fits = area.width <= window.width + 0.5 && area.height <= window.height + 0.5;
  if (fits || !Window::isOpen()) return area;
  const DisplayMetrics metrics{.dpi = pixelsPerUnit(window, Window::pixelSize())};
  // In a window of 400 by 800 at 2 pixels a unit, a reported 800 by 1500 becomes 400 by 750.
  return metrics.dpi.x > 1.01 || metrics.dpi.y > 1.01 ? metrics.inUnits(area) : area;
}

}  // namespace

void SafeArea::setQuery(std::function<Rect()> query) {
  platform = std::move(query);
}

Rect SafeArea::windowRect() {
  const Size full = GameViewport::fullDimensions();
  const Rect whole = Rect::of({std::max(full.width, 1), std::max(full.height, 1)});
  const Rect reported = platform ? platform() : whole;
  if (reported.empty() || std::isnan(reported.x + reported.y)) return whole;
  const Rect area = inUnits(reported, whole.size());
  const double x = std::clamp(area.x, 0.0, whole.width), y = std::clamp(area.y, 0.0, whole.height);
  // An x of 390 in a width of 400 leaves 10 of a reported 50; the minimum of 1 holds when nothing
  // is left.
  return {x, y, std::max(1.0, std::min(area.width, whole.width - x)),
          std::max(1.0, std::min(area.height, whole.height - y))};
}

Rect SafeArea::rect() {
  return GameViewport::localSafeRect(windowRect());
}

}  // namespace kirvane
