/*
 * Gives the game a rectangle of the window to draw in and lets it take that for its whole screen.
 * begin asks the hook for the rectangle, cuts it to the window, keeps it in `frame` and fits or
 * releases `surface`. Whether the surface has a canvas then decides the sizes and the target that
 * the rest of the frame works with. finish puts the canvas into the window, so it has to follow
 * begin and the game's drawing. reset forgets both.
 */
#include "display/GameViewport.h"

#include "base/Tables.h"
#include "core/Game.h"
#include "display/CanvasHandle.h"
#include "display/DisplayMetrics.h"
#include "display/Surface.h"
#include "hooks/Runtime.h"
#include "host/Window.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

struct Frame {
  Size window;
  Point dpi;
  int generation = 1;
  Rect rect;
};

std::optional<Frame> frame;
Surface surface(Surface::inWindowUnits, Filter::nearest);

Table rectRecord(const Rect& rect) {
  return Table::make({{"x"_n, rect.x}, {"y"_n, rect.y}, {"width"_n, rect.width}, {"height"_n, rect.height}});
}

// An empty table means no wish at all: insideWindow fills the missing fields with the whole
// window, and begin finds no capture in it.
Table requestOfMods(const Frame& full) {
  if (!Runtime::wantsHook("render.viewport"_n)) return {};
  const Size pixels = Window::pixelSize();
  const Table context = Table::make({{"width"_n, full.window.width},
                                     {"height"_n, full.window.height},
                                     {"pixelWidth"_n, pixels.width},
                                     {"pixelHeight"_n, pixels.height},
                                     {"dpiX"_n, full.dpi.x},
                                     {"dpiY"_n, full.dpi.y},
                                     {"generation"_n, full.generation}});
  const auto whole = [rect = Rect::of(full.window)](const Values&) { return Values{rectRecord(rect)}; };
  const Graphics::Scope scope;
  return Table(Runtime::call("render.viewport"_n, whole, {context})[0]);
}

Rect insideWindow(const Table& request, Size window) {
  const auto field = [&](const Name& name, double otherwise, double lowest, double highest) {
    return std::clamp(std::floor(request.get(name).finite(otherwise)), lowest, highest);
  };
  // x and y come first because they bound the size. In a window 320 wide, x = 300 with width = 100
  // keeps its x and has the width cut to 20; x = 400 becomes 319, which still leaves a width of 1.
  const double x = field("x"_n, 0, 0, window.width - 1), y = field("y"_n, 0, 0, window.height - 1);
  return {x, y, field("width"_n, window.width, 1, window.width - x),
          field("height"_n, window.height, 1, window.height - y)};
}

Values placeInWindow(const Values& given) {
  const Table context(given[1]);
  const Canvas shown = CanvasHandle::canvasOf(context.get("canvas"_n));
  Graphics::setColor(WHITE);
  if (shown) Graphics::draw(shown, {context.get("x"_n).number(), context.get("y"_n).number()});
  return {};
}

}  // namespace

Rect GameViewport::begin(int generation) {
  Frame next{Window::size(), pixelsPerUnit(Window::size(), Window::pixelSize()), generation};
  const Table request = requestOfMods(next);
  next.rect = insideWindow(request, next.window);
  frame = next;
  // A mod that asks for capture gets a canvas even when its rectangle is the whole window.
  if (request.get("capture"_n).isTrue() || next.rect != Rect::of(next.window))
    surface.fit(next.rect.size());
  else
    surface.release();
  return next.rect;
}

void GameViewport::finish(const Game& game) {
  if (!active()) return;
  // The window must be the target before the clear, or the finished canvas would be wiped instead.
  Graphics::setTarget({});
  const Graphics::Scope scope;
  Graphics::reset();
  Graphics::clear(BLACK);
  const Table context = with(rectRecord(frame->rect), {{"canvas"_n, surface.handle()},
                                                       {"windowWidth"_n, frame->window.width},
                                                       {"windowHeight"_n, frame->window.height},
                                                       {"dpiX"_n, frame->dpi.x},
                                                       {"dpiY"_n, frame->dpi.y},
                                                       {"generation"_n, frame->generation}});
  Runtime::call("render.window"_n, placeInWindow, {game.face(), context});
}

void GameViewport::reset() {
  frame.reset();
  surface.release();
}

bool GameViewport::active() {
  return static_cast<bool>(surface.canvas());
}

Size GameViewport::dimensions() {
  return active() ? surface.canvas().size() : Window::isOpen() ? Window::size() : Size{};
}

Size GameViewport::pixelDimensions() {
  return active() ? surface.canvas().pixelSize() : Window::isOpen() ? Window::pixelSize() : Size{};
}

Size GameViewport::fullDimensions() {
  return frame ? frame->window : dimensions();
}

Canvas GameViewport::target() {
  return active() ? surface.canvas() : Canvas();
}

void GameViewport::setTarget() {
  Graphics::setTarget(target());
}

// A point outside is shifted all the same and only marked: with the rectangle at (40, 20), (30,
// 25) becomes (-10, 5) with `inside` false.
GameViewport::LocalPoint GameViewport::toLocal(Point inWindow) {
  if (!frame) return {inWindow};
  return {{inWindow.x - frame->rect.x, inWindow.y - frame->rect.y}, frame->rect.contains(inWindow)};
}

// With a rectangle 200 wide at x = 100, an area from 0 to 250 overlaps it from 100 to 250 and
// comes out as 0 to 150. Without an overlap the answer is the whole canvas, not an empty area.
Rect GameViewport::localSafeRect(const Rect& inWindow) {
  if (!active()) return inWindow;
  const Rect both = intersection(inWindow, frame->rect);
  if (both.empty()) return Rect::of(dimensions());
  return {both.x - frame->rect.x, both.y - frame->rect.y, both.width, both.height};
}

}  // namespace kirvane
