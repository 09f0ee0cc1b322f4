#include "input/skins/TouchSkin.h"

#include <algorithm>

#include "host/Window.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

namespace {

// In its own shape, and cut off where it would stand out.
void coverWith(const SkinPicture& picture, const Rect& box, double opacity) {
  if (!picture || !*picture || box.empty() || !(opacity > 0)) return;
  const double scale = std::max(box.width / picture->width(), box.height / picture->height());
  const double width = box.width / scale, height = box.height / scale;
  Graphics::setColor({1, 1, 1, static_cast<float>(std::min(1.0, opacity))});
  Graphics::draw(*picture, {(picture->width() - width) / 2, (picture->height() - height) / 2, width, height},
                 {box.x, box.y, scale, scale});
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
  if (const auto lock = pageOrient(pages[pageIndex_ - 1]); !lock || lock == wanted) return;
  if (const auto found = std::ranges::find(pages, wanted, pageOrient); found != pages.end())
    pageIndex_ = static_cast<int>(found - pages.begin()) + 1;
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
  coverWith(shown->image, pageBox(*shown, surface), opacity);
  for (const SkinControl& control : shown->controls) {
    const bool down = pressed && pressed(control), swapped = down && control.pressedImage;
    coverWith(swapped ? control.pressedImage : control.image, controlGeometry(*shown, control, surface),
              down && !swapped ? opacity * control.alphaMod : opacity);
  }
  return true;
}

}  // namespace kirvane
