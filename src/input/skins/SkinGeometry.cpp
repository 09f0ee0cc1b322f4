/*
 * Turns the fractions in which a skin describes a page into places on a surface. The page is first
 * fitted to the surface by its aspect, its own rectangle is taken within that, and controls and
 * the game's cutout are then placed within the result, so drawing and hit tests agree. Nothing is
 * stored: the answers are worked out anew from the page and surface passed in. Finding a picture's
 * clear hole stands apart and needs only its pixels.
 */
#include "input/skins/SkinGeometry.h"

#include <algorithm>

#include "host/graphics/PixelData.h"
#include "input/skins/SkinBinds.h"

namespace kirvane {

namespace {

constexpr int CLEAR_BELOW_ALPHA = 13, SMALLEST_HOLE = 8;

// Keeps the page's aspect by narrowing or lowering the box, and the anchor says where the spare
// room goes. With a surface of 1000 by 500 and an aspect of 1.5 the box is 750 wide and, without a
// side anchor, begins at 125.
Rect fittedBox(const SkinPage& page, const Rect& surface) {
  const bool fitted = !page.fullScreen || page.aspectFromCfg || page.aspectFromImage;
  if (!fitted || !(page.aspect > 0) || !(surface.height > 0)) return surface;
  Rect box = surface;
  if (surface.width / surface.height > page.aspect) {
    box.width = surface.height * page.aspect;
    box.x += (surface.width - box.width) * (page.anchor == "right" ? 1 : page.anchor == "left" ? 0 : 0.5);
  } else {
    // An upright page goes to the thumbs, and leaves the room above it to the game.
    const bool low = page.anchor == "bottom" || page.aspect < 1;
    box.height = surface.width / page.aspect;
    box.y += (surface.height - box.height) * (page.anchor == "top" ? 0 : low ? 1 : 0.5);
  }
  return box;
}

// A game that begins at the top of a page at the foot of the surface gets the room above that as well.
Rect withHeadroom(Rect game, const Rect& box, const Rect& surface) {
  const bool roomAbove = box.y > surface.y + 0.5 && box.bottom() >= surface.bottom() - 0.5;
  if (!roomAbove || game.y - box.y > std::max(2.0, box.height * 0.01)) return game;
  return {game.x, surface.y, game.width, game.bottom() - surface.y};
}

// A box that overhangs the surface gives strips of negative size, which the test for more than one
// unit drops. Of equal areas the first wins.
std::optional<Rect> largestStripBeside(const Rect& box, const Rect& surface) {
  const Rect strips[] = {{surface.x, surface.y, surface.width, box.y - surface.y},
                         {surface.x, box.bottom(), surface.width, surface.bottom() - box.bottom()},
                         {surface.x, surface.y, box.x - surface.x, surface.height},
                         {box.right(), surface.y, surface.right() - box.right(), surface.height}};
  std::optional<Rect> best;
  for (const Rect& strip : strips)
    if (strip.width > 1 && strip.height > 1 && (!best || strip.width * strip.height > best->width * best->height))
      best = strip;
  return best;
}

}  // namespace

Rect placedIn(const Rect& box, const Rect& fractions) {
  return {box.x + fractions.x * box.width, box.y + fractions.y * box.height, fractions.width * box.width,
          fractions.height * box.height};
}

Rect pageBox(const SkinPage& page, const Rect& surface) {
  return placedIn(fittedBox(page, surface), page.rect);
}

Rect controlGeometry(const SkinPage& page, const SkinControl& control, const Rect& surface) {
  return placedIn(pageBox(page, surface), control.bounds());
}

bool hits(const SkinPage& page, const SkinControl& control, const Rect& surface, Point point, bool held) {
  const Rect box = pageBox(page, surface);
  const double dx = point.x - (box.x + control.x * box.width), dy = point.y - (box.y + control.y * box.height);
  const double widened = held ? control.rangeMod : 1;
  // The offset's sign picks which side's reach counts, with y growing downwards, so a control may
  // reach further to one side than to the other.
  const double rx = control.rangeX * box.width * control.reach[dx < 0 ? Button::left : Button::right] * widened;
  const double ry = control.rangeY * box.height * control.reach[dy < 0 ? Button::up : Button::down] * widened;
  // A range of zero or less is never hit, and is turned away before the division below.
  if (rx <= 0 || ry <= 0 || (control.sector && !sectorHit(control.sector, dx, dy))) return false;
  if (control.shape == SkinControl::Shape::radial) return dx * dx / (rx * rx) + dy * dy / (ry * ry) <= 1;
  return std::abs(dx) <= rx && std::abs(dy) <= ry;
}

const SkinControl* controlAt(const SkinPage& page, const Rect& surface, Point point) {
  // Later controls are drawn over earlier ones, so the search runs from the back. The default
  // `held` applies, so `rangeMod` counts here too.
  for (auto control = page.controls.rbegin(); control != page.controls.rend(); ++control)
    if (hits(page, *control, surface, point)) return &*control;
  return nullptr;
}

std::optional<Playfield::Cutout> pageViewport(const SkinPage& page, const Rect& surface) {
  const Rect box = pageBox(page, surface);
  if (page.viewport) {
    const Rect game = placedIn(box, *page.viewport);
    if (game.empty()) return std::nullopt;
    return Playfield::Cutout{withHeadroom(game, box, surface), page.viewportFill};
  }
  const auto strip = page.fitsRemainder ? largestStripBeside(box, surface) : std::nullopt;
  return strip ? std::optional(Playfield::Cutout{*strip}) : std::nullopt;
}

std::optional<Rect> detectViewport(const PixelData& picture) {
  const int width = picture.width(), height = picture.height(), x = width / 2, y = height / 2;
  const auto clear = [&](int column, int row) {
    return column >= 0 && row >= 0 && column < width && row < height &&
           picture.at(column, row).alpha < CLEAR_BELOW_ALPHA;
  };
  if (!clear(x, y)) return std::nullopt;
  const auto run = [&](int right, int down) {
    double steps = 0;
    for (int column = x + right, row = y + down; clear(column, row); column += right, row += down) steps++;
    return steps;
  };
  // Only the row and the column through the middle are measured. With 20 clear pixels to the left
  // of column 50 and 19 to the right, the hole begins at 30 and is 40 wide, or 0.3 and 0.4 of a
  // picture 100 wide.
  const Rect hole{x - run(-1, 0), y - run(0, -1), run(-1, 0) + 1 + run(1, 0), run(0, -1) + 1 + run(0, 1)};
  if (hole.width < SMALLEST_HOLE || hole.height < SMALLEST_HOLE) return std::nullopt;
  return Rect{hole.x / width, hole.y / height, hole.width / width, hole.height / height};
}

}  // namespace kirvane
