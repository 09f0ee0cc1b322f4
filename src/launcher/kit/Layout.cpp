/*
 * Derives the sizes of a frame from the window and its safe area: the scale comes first, since
 * `px` multiplies by it.
 */
#include "launcher/kit/Layout.h"

#include "display/SafeArea.h"
#include "host/Window.h"
#include "host/system/Platform.h"

namespace kirvane::kit {

Metrics Layout::metrics(double widestContent) {
  constexpr double FINGER = 44, NARROW = 500, SHORT = 500, TWO_COLUMNS = 720;
  const Rect safe = SafeArea::windowRect();
  // A narrow upright window is laid out for fingers on any platform.
  const bool byFinger = Platform::detect().mobile || (safe.width < NARROW && safe.height > safe.width);
  const bool low = safe.height < SHORT;
  // In steps, so that a window that is being dragged doesn't need new fonts for each frame.
  const double fitting = std::floor(std::min(safe.width / 1100, safe.height / 760) * 8) / 8;

  // A safe area of 1650 by 1000 allows 1.31, which becomes 1.25 in steps of an eighth.
  Metrics m{.s = low && !byFinger ? 0.875 : std::clamp(fitting, 1.0, 4.0)};
  m.W = Window::size().width, m.H = Window::size().height;
  m.x = safe.x, m.top = safe.y, m.w = safe.width, m.h = safe.height;
  m.pad = m.px(safe.width < TWO_COLUMNS ? 12 : 24);
  m.gap = m.px(12), m.colGap = m.px(24);
  m.contentW = std::clamp(m.w - 2 * m.pad, 0.0, m.px(widestContent));
  m.contentX = m.x + std::floor((m.w - m.contentW) / 2);
  // The finger's size isn't scaled, so it is a floor in window units.
  m.tapMin = std::max(m.px(32), byFinger ? FINGER : 0);
  m.btnH = std::max(m.tapMin, m.px(38));
  m.chip = std::max(m.tapMin, m.px(42));
  m.railH = std::max(3.0, m.px(3));
  m.logoH = std::max(m.chip, low ? 0 : m.px(48));
  m.twoCol = m.w >= m.px(TWO_COLUMNS);
  return m;
}

}  // namespace kirvane::kit
