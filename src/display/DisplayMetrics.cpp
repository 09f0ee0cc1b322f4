/*
 * Measures what there is to draw on and converts between units and framebuffer pixels. Scales and
 * lifts are worked out in pixels, and the results go back to units for drawing.
 */
#include "display/DisplayMetrics.h"

#include "display/DisplayOptions.h"
#include "display/GameViewport.h"
#include "display/Playfield.h"

namespace kirvane {

Point pixelsPerUnit(Size units, Size pixels) {
  const auto ratio = [](double inPixels, int inUnits) { return inPixels > 0 && inUnits > 0 ? inPixels / inUnits : 1; };
  return {ratio(pixels.width, units.width), ratio(pixels.height, units.height)};
}

Rect roundedOutward(const Rect& units, Point dpi) {
  // An edge at 10.00000001 would otherwise round up to 11. HAIR pulls both edges inward first, so
  // it stays at 10.
  const double left = std::floor(units.x * dpi.x + HAIR), top = std::floor(units.y * dpi.y + HAIR);
  const double right = std::ceil(units.right() * dpi.x - HAIR), bottom = std::ceil(units.bottom() * dpi.y - HAIR);
  return DisplayMetrics{.dpi = dpi}.inUnits({left, top, right - left, bottom - top});
}

int wholeTimes(Size picture, Size room) {
  // A picture of 160x144 in 1920x1080 fits 12 times across and 7 times down, which gives 7. The
  // picture's sides must not be 0.
  return std::max(1, std::min(room.width / picture.width, room.height / picture.height));
}

DisplayMetrics DisplayMetrics::measure() {
  const Size window = GameViewport::dimensions(), pixels = GameViewport::pixelDimensions();
  // Taken from the whole viewport, before a skin cuts it.
  const Point dpi = pixelsPerUnit(window, pixels);
  const auto cutout = Playfield::cutout(pixels);
  if (!cutout) return {window, pixels, dpi};
  return {window, cutout->rect.size(), dpi, {cutout->rect.x, cutout->rect.y}, true};
}

int DisplayMetrics::fitScale(Size surface) const {
  const int fits = wholeTimes(surface, pixels);
  return std::min(fits, FaithfulRes::scaleCap().value_or(fits));
}

int DisplayMetrics::lift(int viewHeight, int pictureHeight) const {
  return cut ? 0 : ScreenPosition::lift(viewHeight, pictureHeight, ScreenPosition::safeTop() * dpi.y);
}

}  // namespace kirvane
