/*
 * Paints the surroundings of the maps and remembers the border last drawn, so that it can fade out
 * after a seam is crossed.
 */
#include "world/gen2/picture/BorderFill.h"

#include "render/color/GbcPalette.h"
#include "render/tiles/BorderFill.h"

namespace kirvane::gen2 {

void BorderFill::mapChanged(bool overSeam, int64_t frame) {
  // shown_ still holds the old border, as draw has not yet run for the new map. Without a seam the
  // empty image ends any dissolve.
  dissolving_ = overSeam ? shown_ : Image();
  dissolvingSince_ = frame;
}

void BorderFill::draw(Ground* ground, std::string_view voidFill, Point camera, Size view, int64_t frame) {
  shown_ = ground ? ground->border(voidFill) : Image();
  if (shown_)
    drawRepeated(shown_, camera, view);
  else
    Graphics::fill(Rect::of(view), drawColor(GbcPalette::color(GbcPalette::DMG_SHADES, 3)));

  // After 15 of 30 frames 1 - 15 / 30 = 0.5 is left; from frame 30 on nothing is.
  const float left = 1 - 1.f * (frame - dissolvingSince_) / DISSOLVE_FRAMES;
  if (!dissolving_ || voidFill != "fade" || left <= 0) return;
  Graphics::setColor({1, 1, 1, left});
  drawRepeated(dissolving_, camera, view);
  Graphics::setColor(WHITE);
}

}  // namespace kirvane::gen2
