/*
 * Leaves out letters that would lie under a box, either the one in `own_` or that of a screen
 * above. `drawLetters` tests the whole text first and goes letter by letter only if it meets a
 * box.
 */
#include "ui/gen2/Covered.h"

#include <algorithm>

#include "base/text/Ascii.h"
#include "core/ScreensAbove.h"
#include "core/StateStack.h"
#include "render/font/Font.h"
#include "ui/gen2/Chrome.h"
#include "ui/widgets/Widget.h"

namespace kirvane::gen2 {

TileBox Covered::own_;

namespace {

// None for a screen that is no single box.
TileBox boxOf(const Table& screen) {
  if (!objectOf<Widget>(screen)) return {};
  return flag(screen, "isTextBox"_n) ? Chrome::DIALOGUE : TileBox{}.changedBy(screen);
}

}  // namespace

Covered::Covered(const TileBox& own) : before_(std::exchange(own_, own)) {}

bool Covered::touches(const Rect& pixels) {
  const auto meets = [&](const TileBox& box) { return !intersection(box.pixels(), pixels).empty(); };
  return meets(own_) || std::ranges::any_of(screensAbove(), meets, boxOf);
}

void Covered::drawLetters(std::string_view text, Point at) {
  const auto [x, y] = at;
  if (!touches({x, y, Font::width(text), TileBox::SIDE})) return static_cast<void>(Font::draw(text, x, y));
  // A text with a digit is dropped whole, because what was left could read as another number:
  // "120" as "12".
  if (std::ranges::any_of(text, isDigit)) return;
  for (const GlyphSpan& letter : Font::split(text)) {
    if (letter.code && !touches({at.x, y, letter.advance, TileBox::SIDE})) Font::drawCode(*letter.code, at.x, y);
    at.x += letter.advance;
  }
}

}  // namespace kirvane::gen2
