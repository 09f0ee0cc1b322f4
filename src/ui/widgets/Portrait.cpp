/*
 * Loads, places and draws a picture, and marks the area it covers when it has its own colours, so
 * the marked area must match what was drawn.
 */
#include "ui/widgets/Portrait.h"

#include "core/Assets.h"
#include "render/color/PaletteFX.h"

namespace kirvane {

Portrait Portrait::load(const SpritePath& source) {
  const Image image = source.path ? Assets::optionalImage(*source.path) : Image();
  return {image, image && source.trueColor};
}

Point Portrait::standingIn(Point corner) const {
  if (!image) return corner;
  // Centred in steps of 8 pixels, with its foot 56 below the corner: a picture of 40 by 40 goes 8
  // right and 16 down.
  return {corner.x + std::floor((64 - image.width()) / 16.0) * 8, corner.y + 56 - image.height()};
}

void Portrait::draw(Point at, Facing facing) const {
  Graphics::setColor(WHITE);
  if (!image) return;
  // Mirrored, it is drawn leftwards from its right edge, so it covers the same area.
  Graphics::draw(image, facing == mirrored ? Placement{at.x + image.width(), at.y, -1} : Placement{at.x, at.y});
  if (trueColor) PaletteFX::markTrueColor(at.x, at.y, image.width(), image.height());
}

void Portrait::drawPart(const Rect& part, Point at, double scale) const {
  Graphics::setColor(WHITE);
  const Rect shown = image ? intersection(part, Rect::of(image.size())) : Rect{};
  if (shown.empty()) return;
  Graphics::draw(image, shown, {at.x, at.y, scale, scale});
  if (trueColor) PaletteFX::markTrueColor(at.x, at.y, shown.width * scale, shown.height * scale);
}

}  // namespace kirvane
