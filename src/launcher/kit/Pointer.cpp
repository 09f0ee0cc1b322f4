/*
 * Gathers events between frames into one click, a wheel amount and a position, which `take` hands
 * over. Drags don't wait for it: `follow` passes them to the kit at once. The mouse and each
 * finger have a `Press` of their own, which decides on release between click and drag.
 */
#include "launcher/kit/Pointer.h"

namespace kirvane::kit {

namespace {

constexpr double DRAG_SLOP = 16;
constexpr double ECHO_SECONDS = 0.35;  // systems make a press of the mouse of the same finger

}  // namespace

void Pointer::handle(const Event& event, double now) {
  if (const auto* moved = std::get_if<event::MouseMoved>(&event); moved && !moved->fromTouch) {
    position_ = {moved->x, moved->y};
    if (mouseAt_) follow(*mouseAt_, position_);
  } else if (const auto* pressed = std::get_if<event::MousePressed>(&event)) {
    if (pressed->button == 1 && !pressed->fromTouch) mousepressed({pressed->x, pressed->y}, now);
  } else if (const auto* released = std::get_if<event::MouseReleased>(&event); released && released->button == 1) {
    down_ = false;
    // The click lands where the press began, not where it was let go.
    if (const auto press = std::exchange(mouseAt_, std::nullopt); press && !press->dragged) click_ = press->at;
  } else if (const auto* wheel = std::get_if<event::WheelMoved>(&event)) {
    wheelmoved(wheel->y);
  } else if (const auto* landed = std::get_if<event::TouchPressed>(&event)) {
    touchAt_.insert_or_assign(landed->id, Press{{landed->x, landed->y}});
    kit_.dragBegin({landed->x, landed->y});
  } else if (const auto* slid = std::get_if<event::TouchMoved>(&event)) {
    if (const auto touch = touchAt_.find(slid->id); touch != touchAt_.end()) follow(touch->second, {slid->x, slid->y});
  } else if (const auto* lifted = std::get_if<event::TouchReleased>(&event)) {
    const auto touch = touchAt_.extract(lifted->id);
    // After a tap the mouse's presses are ignored for a while; after a drag `echoesDrag` holds
    // instead, which stops them too.
    const bool dragged = touch && touch.mapped().dragged;
    (dragged ? suppressClickUntil_ : suppressMouseUntil_) = now + ECHO_SECONDS;
    if (!dragged) click_ = {lifted->x, lifted->y};
  } else if (const auto* focus = std::get_if<event::FocusChanged>(&event); focus && !focus->focused) {
    mouseAt_.reset();  // its release may never come
    touchAt_.clear();
    if (!std::exchange(down_, false)) return;
    click_.reset();
    position_ = {-1, -1};  // what it held is let go from afar, which is no click
  }
}

void Pointer::mousepressed(Point at, double now) {
  if (!touchAt_.empty() || now < suppressMouseUntil_ || echoesDrag(now)) return;
  position_ = at;
  down_ = true;
  if (std::ranges::any_of(noDragRects_, [&](const Rect& rect) { return rect.contains(at); })) return clickAt(at);
  mouseAt_ = Press{at};
  kit_.dragBegin(at);
}

void Pointer::follow(Press& press, Point to) {
  // Once a drag, it stays one, even if it returns to its start.
  press.dragged |= std::hypot(to.x - press.at.x, to.y - press.at.y) > DRAG_SLOP;
  // `lastY` waits until the slop is passed, so nothing is lost: a press at 300 that moves to 280
  // adds all 20.
  if (press.dragged) kit_.dragAdd(std::exchange(press.lastY, to.y) - to.y);
}

void Pointer::markNoDrag(const Rect& rect) {
  if (!kit_.shielded()) noDragRects_.push_back(intersection(rect, Theme::clip()));
}

FrameInput Pointer::take(double now, std::optional<Point> inPlaceOfMouse) {
  // The marks served the events since the last frame; the coming frame has to make them again.
  noDragRects_.clear();
  const auto click = std::exchange(click_, std::nullopt);
  // A click overrules the position, so controls are tested where it happened.
  return {click.value_or(inPlaceOfMouse.value_or(position_)), down_, click.has_value(), std::exchange(wheel_, 0), now};
}

}  // namespace kirvane::kit
