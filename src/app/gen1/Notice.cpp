/*
 * Keeps one text and a countdown in real seconds: show() starts it anew, update() runs it down and
 * draw() paints until it is at zero.
 */
#include "app/gen1/Notice.h"

#include "host/Graphics.h"
#include "render/Font.h"

namespace kirvane {

namespace {
constexpr double SECONDS_SHOWN = 2;
constexpr int TILE = 8, COLUMNS = 20, ROWS = 3;
}  // namespace

void Notice::show(std::string line) {
  line_ = std::move(line);
  secondsLeft_ = SECONDS_SHOWN;
}

void Notice::update(double realSeconds) {
  // Held at exactly 0, which draw() tests for: 0.01 left less 0.016 gives 0, not -0.006.
  secondsLeft_ = std::max(0.0, secondsLeft_ - realSeconds);
}

void Notice::draw() const {
  if (secondsLeft_ == 0) return;
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  Font::drawBox(0, 0, COLUMNS, ROWS);
  Graphics::setColor(BLACK);
  Font::draw(line_, TILE, TILE);
}

}  // namespace kirvane
