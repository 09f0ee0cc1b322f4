/*
 * Keeps which page of the active skin is shown, and draws it. Drawing and the game's viewport both
 * get the page through `page()`, which first swaps it for one that suits the surface, so a page
 * set by hand may give way at the next call. Places on the surface come from the functions in
 * SkinGeometry. A skin must be set first; without one nothing is drawn.
 */
#include "input/skins/TouchSkin.h"

#include <algorithm>

#include "host/Window.h"
#include "host/graphics/Graphics.h"
#include "input/skins/SkinBinds.h"

namespace kirvane {

namespace {

// In its own shape, and cut off where it would stand out. Only what of it lies in `part` is drawn.
void coverWith(const SkinPicture& picture, const Rect& box, const Rect& part, double opacity) {
  if (!picture || !*picture || box.empty() || part.empty() || !(opacity > 0)) return;
  // The larger scale fills the box, and the surplus is cut evenly from both sides. A picture of
  // 200 by 100 in a box of 100 by 100 keeps scale 1 and loses 50 on the left and right.
  const double scale = std::max(box.width / picture->width(), box.height / picture->height());
  const Point cut{(picture->width() - box.width / scale) / 2, (picture->height() - box.height / scale) / 2};
  Graphics::setColor({1, 1, 1, static_cast<float>(std::min(1.0, opacity))});
  Graphics::draw(
      *picture,
      {cut.x + (part.x - box.x) / scale, cut.y + (part.y - box.y) / scale, part.width / scale, part.height / scale},
      {part.x, part.y, scale, scale});
}

// What is left of a box around a hole in it.
std::array<Rect, 4> around(const Rect& hole, const Rect& box) {
  // Clamping keeps the strips in the box when the hole lies partly or wholly outside it, and they
  // don't overlap, so translucent artwork isn't drawn twice in one place.
  const double left = std::clamp(hole.x, box.x, box.right()), right = std::clamp(hole.right(), box.x, box.right()),
               top = std::clamp(hole.y, box.y, box.bottom()), bottom = std::clamp(hole.bottom(), box.y, box.bottom());
  return {{{box.x, box.y, box.width, top - box.y},
           {box.x, bottom, box.width, box.bottom() - bottom},
           {box.x, top, left - box.x, bottom - top},
           {right, top, box.right() - right, bottom - top}}};
}

}  // namespace

void TouchSkin::setActive(std::shared_ptr<const SkinRecord> skin) {
  active_ = std::move(skin);
  pageIndex_ = 1;
}

void TouchSkin::setSurface(const Rect& surface) {
  surface_ = surface;
}

Rect TouchSkin::surfaceRect() const {
  return !surface_.empty() ? surface_ : Window::isOpen() ? Rect::of(Window::size()) : Rect{};
}

void TouchSkin::syncOrientation() {
  const Rect surface = surfaceRect();
  if (!autoOrient || surface.empty()) return;
  const std::optional wanted = orientOf(surface.width, surface.height);
  const auto& pages = active_->pages;
  // A bare page serves nobody beside others.
  const bool allBare = std::ranges::all_of(pages, isBare);
  const auto serves = [&](const SkinPage& page) { return allBare || !isBare(page); };
  const SkinPage& now = pages[pageIndex_ - 1];
  // A page without a lock suits either way of holding, and the current one stays if it will do.
  // Otherwise the first page locked to this way is taken.
  if (const auto lock = pageOrient(now); serves(now) && (!lock || lock == wanted)) return;
  auto better =
      std::ranges::find_if(pages, [&](const auto& each) { return pageOrient(each) == wanted && serves(each); });
  if (better == pages.end() && !serves(now)) better = std::ranges::find_if(pages, serves);
  if (better != pages.end()) pageIndex_ = static_cast<int>(better - pages.begin()) + 1;
}

const SkinPage* TouchSkin::page() {
  if (!active_ || active_->pages.empty()) return nullptr;
  if (pageIndex_ > std::ssize(active_->pages)) pageIndex_ = 1;
  syncOrientation();
  return &active_->pages[pageIndex_ - 1];
}

void TouchSkin::setPage(const SkinControl::Target& target) {
  if (!active_ || active_->pages.empty()) return;
  const auto& pages = active_->pages;
  if (const double* position = std::get_if<double>(&target)) {
    // Wraps either way. Of 3 pages, position 4 gives rest 0 and page 1, while position 0 gives
    // rest -1, which becomes 2 and so page 3.
    const double count = static_cast<double>(pages.size()), rest = std::fmod(std::floor(*position) - 1, count);
    pageIndex_ = static_cast<int>(rest < 0 ? rest + count : rest) + 1;
    return syncOrientation();
  }
  if (const auto found = std::ranges::find(pages, std::get<std::string>(target), &SkinPage::name); found != pages.end())
    pageIndex_ = static_cast<int>(found - pages.begin()) + 1;
}

void TouchSkin::nextPage(const std::optional<SkinControl::Target>& target) {
  setPage(target && *target != SkinControl::Target("") ? *target : pageIndex_ + 1.0);
}

std::optional<Playfield::Cutout> TouchSkin::viewport(Size screen) {
  const SkinPage* shown = page();
  return shown ? pageViewport(*shown, Rect::of(screen)) : std::nullopt;
}

bool TouchSkin::draw(double opacity, const std::function<bool(const SkinControl&)>& pressed) {
  const SkinPage* shown = page();
  if (!shown) return false;
  const Graphics::Scope scope;
  const Rect surface = surfaceRect();
  const Rect box = pageBox(*shown, surface);
  // Artwork through which nothing shows would hide the game.
  const auto game = shown->image && shown->image->opaque ? pageViewport(*shown, surface) : std::nullopt;
  // Without a game to spare, the hole is a point at the box's corner, and the strip below it is
  // the whole box.
  for (const Rect& part : around(game ? game->rect : Rect{box.x, box.y, 0, 0}, box))
    coverWith(shown->image, box, part, opacity);
  for (const SkinControl& control : shown->controls) {
    // Without a pressed picture the usual one is drawn at a changed opacity: 0.5 with an
    // `alphaMod` of 1.5 gives 0.75, and `coverWith` stops at 1.
    const bool down = pressed && pressed(control), swapped = down && control.pressedImage;
    const Rect place = controlGeometry(*shown, control, surface);
    coverWith(swapped ? control.pressedImage : control.image, place, place,
              down && !swapped ? opacity * control.alphaMod : opacity);
  }
  return true;
}

}  // namespace kirvane
