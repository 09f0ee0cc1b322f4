/*
 * Turns what the touch controls' skin reserves into the whole-number rectangle that the game's
 * picture is drawn in. `push` measures it, clips to a cutout, moves the origin to its corner and
 * records it in `entered`; `pop` undoes both the record and the drawing state. While that record
 * stands, `cutout` gives none, so nested drawing isn't shifted or clipped a second time.
 */
#include "display/Playfield.h"

#include "base/Logger.h"
#include "display/GameViewport.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

Playfield::SkinViewport skin;
bool skinHasFailed = false;
std::optional<Rect> entered;

// An endless or NaN corner becomes 0; flooring takes -0.5 to -1.
double wholeOrZero(double number) {
  return std::isfinite(number) ? std::floor(number) : 0;
}

}  // namespace

void Playfield::setSkinViewport(SkinViewport query) {
  skin = std::move(query);
  skinHasFailed = false;
}

std::optional<Playfield::Cutout> Playfield::skinViewport(Size screen) {
  if (!skin) return std::nullopt;
  try {
    return skin(screen);
  } catch (const std::exception& raised) {
    // The flag lets a query that raises in every frame log once; a new query rearms it.
    if (!std::exchange(skinHasFailed, true)) Logger::warn("the skin cannot place the picture: %s", raised.what());
    return std::nullopt;
  }
}

std::optional<Playfield::Cutout> Playfield::cutout(Size screen) {
  if (entered || screen.width < 1 || screen.height < 1) return std::nullopt;
  auto reserved = skinViewport(screen);
  if (!reserved) return std::nullopt;
  Rect& rect = reserved->rect;
  rect = {wholeOrZero(rect.x), wholeOrZero(rect.y), std::floor(rect.width), std::floor(rect.height)};
  if (!rect.empty()) rect = intersection(rect, Rect::of(screen));
  return rect.empty() ? std::nullopt : reserved;
}

Rect Playfield::rect(Size screen) {
  const auto reserved = cutout(screen);
  return reserved ? reserved->rect : Rect::of(screen);
}

Size Playfield::dimensions() {
  return entered ? entered->size() : GameViewport::dimensions();
}

Rect Playfield::push(Size screen) {
  // Measured before `enter`, after which `cutout` would answer none.
  const auto reserved = cutout(screen);
  const Rect box = reserved ? reserved->rect : Rect::of(screen);
  Graphics::push();
  if (reserved) Graphics::setScissor(box);
  Graphics::translate(box.x, box.y);
  enter(box);
  return box;
}

void Playfield::pop() {
  leave();
  Graphics::pop();
}

void Playfield::enter(const Rect& box) {
  entered = box;
}

void Playfield::leave() {
  entered.reset();
}

}  // namespace kirvane
